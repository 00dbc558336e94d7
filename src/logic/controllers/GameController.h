#pragma once

#include <map>
#include <string>
#include <vector>

#include "logic/controllers/GameViewEvent.h"
#include "logic/store/CoinPurchases.h"

namespace tilvora {

/// What the player does on the game screen: leaving, staying, changing the room, and using what costs coins.
class GameController : public Owner {
public:
    GameController();

    /// Carries out the wishes of this view from now on.
    void setView(EventSource& view);

    /// Home. After a running game the skill is watched for a while, since leaving may lower it.
    void backToLobbyClicked();

    /// Buys a product, then uses it; what costs nothing is used at once. Without enough coins the store is offered.
    void tryProduct(ProductUse use);

    /// Seats a robot that is not at the table yet, if there is one.
    void autoChooseRobot(int seat);

private:
    void abortQuitGame();
    void stayInRoom();
    void playNow();
    void reloadClicked();
    void settingsClicked();
    void onJoinFriendRoomClicked(GameViewEvent::Friend& wish);
    void onGiftSelected(GameViewEvent::Gift& gift);
    void roomAccessPermChanged(GameViewEvent::Access& access);
    void settingsChanged(GameViewEvent::RoomChange& change);

    void stillInGameResult(GameViewEvent::Answer& answer);
    void leaveAsAway();
    void leaveTable();
    void leaveGame();
    void joinNextGame();

    /// The community service's answer to a purchase.
    void onBought(CoinPurchases::Bought& bought);
    void useProduct(const ProductUse& use);
    void seatRobot(const ProductUse& use);
    void checkRobots();
    void keepRobot(const ProductUse& use);
    void help(const ProductUse& use);
    void refuse(const ProductUse& use);
    void reshuffle();
    void forgetRobot(const std::string& robot);
    /// Robots on their way to a seat there do not come any more.
    void forgetRoom();

    std::map<std::string, int> _calledRobots;  // by membership, the seat to which each is on its way
    struct PaidRobot {
        ProductUse use;
        double due = 0;  // on the game's clock; it sits by then
    };
    std::vector<PaidRobot> _paidRobots;  // that have not played yet
};

}  // namespace tilvora
