#pragma once

#include <array>
#include <memory>

#include "base/Events.h"
#include "base/Single.h"
#include "game/board/BigTable.h"
#include "game/chat/Chat.h"
#include "game/seats/Player.h"
#include "game/seats/SeatNotices.h"
#include "logic/model/PlayerModelEvent.h"

namespace tilvora {

/// The players round the table, in a row above it. It shows what the models say, each time they say something.
class Seats : public Owner, public Single<Seats> {
public:
    Seats();
    static Seats& i() { return instance(); }

    ArtPiece art{"the seats", this, &Seats::drawArt, &Seats::onArt};
    void release();
    Chat chat{art};

    /// None while the player is not here, or before the art is ready.
    std::shared_ptr<Player> getPlayerByID(const std::string& playerID) const;
    /// The player's own, with a seat or without: coins fly there.
    const std::shared_ptr<Player>& selfPlayer() const { return _panels.front(); }
    /// The one of a seat, 1 to 4; none when it is not shown.
    std::shared_ptr<Player> ofSeat(int seat) const;

    void changePlayerTheme(std::optional<uint32_t> colour);
    /// Shows in each place who sits there now, and all that is known of them.
    void locatePlayers();

    /// The player's balance rises by the coins that are in the air, as they land: for `seconds`, after a while.
    void landCoins(double after, double seconds);

private:
    void drawArt();
    void onArt(bool isReady);
    void listenTo(PlayerModel& player);
    void onTableView();
    void offerChairs();
    void onGone();
    void updateTurn();
    /// Its time goes on where its player is shown now.
    void showTurn();
    void onBalance();
    void receiveCoins(int coins);
    void keepFlying(double coins);
    void onTableSize(BigTable::Changed& table);
    void findTurn(Rect& seat) const;
    void onChat(PlayerModelEvent::Chat& line);
    void onProfile(PlayerModelEvent::Info& player);
    void onTalk(int place, bool isTalking);
    void onPress(int place);
    void onBuy();

    std::array<std::shared_ptr<Player>, PLACES> _panels;
    struct Chair : EventSource {};
    std::array<Chair, PLACES> _chairs;  // what is wished of each seat
    SeatNotices _notices;
    std::optional<uint32_t> _colour;
    double _turnEnd = 0;  // by the clock
    bool _isBuying = false;
    bool _offersChairs = false;  // a player without a seat can choose one
};

}  // namespace tilvora
