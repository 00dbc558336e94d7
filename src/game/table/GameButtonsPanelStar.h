#pragma once

#include <array>
#include <memory>

#include "base/Single.h"
#include "game/board/BigTable.h"
#include "game/table/ActionButtons.h"
#include "game/table/RoomIcon.h"
#include "game/table/TopBar.h"

namespace tilvora {

/// The action panel: the buttons of the turn beside the table, the top bar, and the room's emblem. It shows what the
/// rack says the player can do, and what the models say of the room.
class GameButtonsPanelStar : public Owner, public EventSource, public Single<GameButtonsPanelStar> {
public:
    GameButtonsPanelStar();
    static GameButtonsPanelStar& i() { return instance(); }

    /// The rack does what the buttons ask. Once, before the art is made.
    void follow(Rack& rack);

    ArtPiece art{"the action panel", this, &GameButtonsPanelStar::drawArt, &GameButtonsPanelStar::onArt};
    void release();

    /// An opener of the top bar was pressed.
    struct Opening {
        TopBar::Opener opener;
    };
    static constexpr EventType<Opening> OPENING{"topBarOpening"};

    // None before the art is ready.
    const std::shared_ptr<TopBar>& topBar() const { return _topBar; }
    /// The column beside the table as it is now.
    const std::shared_ptr<ActionButtons>& buttons() const;

private:
    void drawArt();
    void onArt(bool isReady);
    Point placeOfButtons() const;

    void onButtons(TurnButtons& buttons);
    void updatePool();
    void updateRoom();
    void onTableSize(BigTable::Changed& table);
    void onTableSizeEnd();
    void onOpener(TopBar::Opener opener);

    Rack* _rack = nullptr;
    ActionButtons::Rows _rows;
    Point _home;                                             // of the buttons beside the normal table
    NodePtr _column;                                         // one of these stands in it
    std::array<std::shared_ptr<ActionButtons>, 2> _buttons;  // beside the normal and the big table
    std::shared_ptr<TopBar> _topBar;
    std::shared_ptr<RoomIcon> _roomIcon;
    bool _isTurn = false;  // the player can act
};

}  // namespace tilvora
