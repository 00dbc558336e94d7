#pragma once

#include <string>
#include <vector>

#include "game/board/TilesContainer.h"
#include "game/table/MeldWarning.h"
#include "game/table/RackPurchase.h"
#include "game/table/TurnButtons.h"
#include "logic/model/RackModelEvent.h"
#include "logic/rules/LaidSets.h"
#include "ui/views/RackView.h"

namespace tilvora {

/// The player's own rack and turn: it has the board draw the tiles, knows what the buttons can do, and ends the
/// turn. The server alone decides.
class Rack final : public RackView {
public:
    Rack();

    /// The player's turn has begun, goes on, or (0, 0) is over.
    struct Turn {
        int turnTime = 0, timeLeft = 0;  // seconds
    };
    static constexpr EventType<Turn> TURN{"rackTurn"};
    /// The sets that the player has laid in the turn that has ended are framed now, one after the other.
    struct Celebrated {
        double seconds = 0;  // until all have been seen
    };
    static constexpr EventType<Celebrated> CELEBRATED{"rackCelebrated"};

    // The buttons.
    const TurnButtons& buttons() const { return _buttons; }
    void submitClicked();  // "Get tile" or "Done", whichever is offered
    void undoButtonClicked();
    void putTilesClicked();
    void sortRackByNumber();
    void sortRackByColor();
    void onReshuffleClicked() { _purchase.start(); }

    /// The player is new to the game and takes part in one.
    bool isAssistMode() const;
    /// The player has laid a first meld that counts.
    static bool wasInitialMeld();
    /// What the rack held when the turn began.
    const std::vector<Tile>& startingTurnTilesArr() const { return _startingTiles; }

protected:
    void setMVC() override;
    void updateGameStart() override;
    void updateGameEnd() override;
    void updateAllProperties(RackModelEvent::Updated& update) override;
    void updateGameButtons(RackModelEvent::Buttons& buttons) override;
    void updatePassTurn(RackModelEvent::TurnPassed& turn) override;
    void setTiles(RackModelEvent::TilesSet& tiles) override;
    void updateTilesAdded(RackModelEvent::TilesAdded& tiles) override;
    void updateTilesMove(Move& move) override { _board.drawTilesMove(move); }
    void reshuffleBuyingResult(RackModelEvent::Bought& result) override { _purchase.onResult(result); }
    void startAutoMode(RackModelEvent::AutoMode& mode) override;
    void endAutoMode() override;

private:
    void setTurn();
    void onTile(const Touch& touch);
    void onReleased();
    void onRefused(TilesContainer::Refused& refused);
    void onDrawn(TilesContainer::Drawn& drawn);
    /// What the rack held when the turn began; true when that is another turn than the last one known.
    bool saveCurrTiles();
    void onTurnUnseen();
    void offerNewTiles();
    void playLater(const std::string& sound);
    /// What the player has laid in the turn that ended is framed, one set after the other.
    void celebrate(bool hasWon);
    void celebrateSet(const LaidSet& set, bool hasWon);

    void getTileButtonClicked();
    void meldButtonClicked();
    void submit();

    void buyRack();
    void onReloaded();

    /// The player can act from now on, or no longer.
    void allow(bool canAct);
    void updateButtons();

    TilesContainer& _board;
    TurnButtons _buttons;
    RackPurchase _purchase{{{this, &Rack::buyRack}, {this, &Rack::updateButtons}}};
    PutTilesLimit _limit;
    std::vector<Tile> _startingTiles;
    MeldWarning _warning{_board, _startingTiles};
    int _gameID = 0;
    bool _hasLaidSet = false;  // a whole one in this game: the first are celebrated most
    bool _canAct = false;      // until the player has ended the turn
};

}  // namespace tilvora
