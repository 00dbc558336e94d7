#pragma once

#include "base/Events.h"
#include "base/Single.h"
#include "game/layers/ScreenGrounds.h"

namespace tilvora {

/// The game screen: a stack of layers into which all its pieces draw. They stand as long as the program runs; what is
/// in them comes with a room and goes with the way home.
class GameManager : public EventSource, public Single<GameManager> {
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

    ScreenGrounds grounds;
    /// The ground of table and home; 0 is the usual blue.
    void changeBackground(uint32_t rgb);
    static constexpr EventType<> BACKGROUND_CHANGED{"backgroundChanged"};
    std::shared_ptr<Image> makeBackground();

    /// The table has got another size: its grounds and the windows over it follow.
    void onTableSize();

    /// Puts the rack above the action panel again, and the tiles above the rack: menus and tiles that fly in change
    /// that.
    void verifyTilesHolderOnTop();

private:
    NodePtr _holder;
    uint32_t _background = 0;  // its colour
};

}  // namespace tilvora
