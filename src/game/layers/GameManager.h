#pragma once

#include <string>

#include "base/Single.h"
#include "device/Gestures.h"
#include "device/Node.h"
#include "logic/interface/AppEvents.h"
#include "ui/pieces/ArtChain.h"

namespace tilvora {

/// The game screen: a stack of layers into which all its pieces draw. They stand as long as the program runs; what is
/// in them comes with a room and goes with the way home.
class GameManager : public Owner, public Single<GameManager> {
public:
    GameManager();
    static GameManager& i() { return instance(); }

    /// The screen manager's node for the game screen. The layers are built in it, once.
    void setHolder(const NodePtr& holder);
    const NodePtr& holder() const { return _holder; }

    // The layers, from the back to the front.
    const NodePtr backHolder;           // background, ornament, room icon; gestures of the table begin here
    const NodePtr playersHolder;        // the seats and the chat's icon
    const NodePtr sizesHolder;          // the grounds of table and rack
    const NodePtr actionButtonsHolder;  // the action panel and its menus
    const NodePtr rackHolder;           // the rack's art
    const NodePtr tilesHolder;          // the tiles, with the frames and effects of the board
    const NodePtr windowsHolder;        // windows of the game, chat, tips
    const NodePtr effectsHolder;        // what covers even windows

    /// Makes the art of all pieces, one after the other, then sends the player on their way into the room. When it
    /// fails or takes too long, a message says so and the player stays.
    void initGameDMT(const GeneralViewEvent::Navigation& request);
    /// The player does not enter that room any more.
    void breakOff();
    /// The art that a room cannot do without stands.
    bool isGameDMTReady() const;
    void removeGameDMT();

    /// The ground of the table; 0 is the usual blue.
    void changeBackground(uint32_t rgb);

    /// Where a player sits, by their id on the game server: tiles that they lay come from there.
    Rect seatBox(const std::string& playerID) const;

    /// Puts the rack above the action panel again, and the tiles above the rack: menus and tiles that fly in change
    /// that.
    void verifyTilesHolderOnTop();

private:
    void onTableSize();
    void prepareArt(void (GameManager::*then)(bool isReady));
    void onGameArt(bool isReady);
    void navigate();
    void onActivate();
    void onRepaired(bool isReady);
    void onDoubleTap();

    NodePtr _holder;
    ArtChain _chain;
    GeneralViewEvent::Navigation _navigateInfo;
    Gesture _doubleTap{backHolder, Gesture::DoubleTap, this, &GameManager::onDoubleTap};
};

}  // namespace tilvora
