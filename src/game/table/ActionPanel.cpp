/*
 * Measures and places the turn buttons, the top bar and the room icon, and passes events of the
 * models on to them. follow() has to come before onArt(), which reads the rack, and drawArt()
 * before it too, as it sets the place and rows that the nodes are built with. A column for each
 * table size exists at the same time and both are kept up to date, so a change of size only has to
 * swap and slide them.
 */
#include "game/table/ActionPanel.h"

#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "game/board/Board.h"
#include "game/layers/GameManager.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/TableModelEvent.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

namespace {
constexpr double NARROW = 1.52;                        // of the screen's width to its height
constexpr double SIDE = 7, ROW_GAP = 15, TOP_GAP = 4;  // in the design
constexpr double INSET = 2;                            // pixels
}  // namespace

ActionPanel::ActionPanel() : Single("ActionPanel") {}

void ActionPanel::follow(Rack& rack) {
    _rack = &rack;
    rack.listen(TURN_BUTTONS, this, &ActionPanel::onButtons);
}

// --- Its art

void ActionPanel::drawArt() {
    SizeManager& sizes = SizeManager::i();
    const double k = sizes.designScale();
    const Rect& area = sizes.gameButtonsArea;
    _home = {area.x + SIDE * k + INSET, area.y};
    // The area may end a little outside the screen.
    const double right = std::min(area.right() - 2 * SIDE * k - INSET, sizes.top.x + sizes.gameWidth - TOP_GAP * k);
    // Four rows and two gaps fill the area, since the first button takes two rows: a height of 430
    // with gaps of 15 gives rows of 100. A screen of 4:3 (1.33) counts as narrow, one of 16:9
    // (1.78) does not.
    _rows = {.width = right - _home.x,
             .height = (area.height - 2 * ROW_GAP * k) / 4,
             .gap = ROW_GAP * k,
             .isNarrow = sizes.aspectRatio() < NARROW};
    ActionButtons::drawArt(art, _rows);
    TopBar::drawArt(art);
    RoomIcon::drawArt(art);
    // Can be read only after the buttons are drawn; placeOfButtons() needs it for the big table.
    sizes.bigTableButtonsWidth = ActionButtons::bigWidth(art);
}

void ActionPanel::onArt(bool isReady) {
    if (!isReady) return;
    const double k = SizeManager::i().designScale();
    _column = std::make_shared<Node>();
    // The flag is also the index: 0 holds the normal column, 1 the big one.
    for (const bool isBig : {false, true}) _buttons[isBig] = std::make_shared<ActionButtons>(art, _rows, *_rack, isBig);
    // Only the column in use gets a parent; the other waits outside until the size changes.
    _column->add(buttons());
    _column->setPosition(placeOfButtons());
    _topBar = std::make_shared<TopBar>(art, _home.x + _rows.width - 6 * TOP_GAP * k,
                                       Callback<TopBar::Opener>(this, &ActionPanel::onOpener));
    _roomIcon = std::make_shared<RoomIcon>(art);
    GameManager& game = GameManager::i();
    game.actionButtonsHolder->add(_column);
    game.actionButtonsHolder->add(_topBar);
    game.backHolder->add(_roomIcon);

    Board::i().bigTable.listen(BigTable::CHANGED, this, &ActionPanel::onTableSize);
    AssetsManager::instance().theme.listen(RoomTheme::ROOM_INFO, this, &ActionPanel::updateRoom);
    models().game.listen(GameModelEvent::UPDATE_ALL, this, &ActionPanel::updateRoom);
    models().game.listen(GameModelEvent::START_GAME, this, &ActionPanel::updateRoom);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE, this, &ActionPanel::updateRoom);
    TableModel& table = models().table;
    table.listen(TableModelEvent::GAME_START, this, &ActionPanel::updatePool);
    table.listen(TableModelEvent::UPDATE_ALL, this, &ActionPanel::updatePool);
    table.listen(TableModelEvent::UPDATE_PASS_TURN, this, &ActionPanel::updatePool);
    table.listen(TableModelEvent::GAME_END, this, &ActionPanel::updatePool);
    // Events tell of later changes only, so the present state is fetched once. It needs a variable
    // because onButtons() takes a reference that is not const.
    TurnButtons now = _rack->buttons();
    onButtons(now);
    updatePool();
    updateRoom();
}

void ActionPanel::release() {
    // The column out of use has no parent, so it is destroyed by itself. Empty pointers are
    // skipped, which allows a call before the art came.
    for (const NodePtr& node :
         {_column, NodePtr(_buttons[0]), NodePtr(_buttons[1]), NodePtr(_topBar), NodePtr(_roomIcon)}) {
        if (node) node->destroy();
    }
    _column.reset();
    _buttons = {};
    _topBar.reset();
    _roomIcon.reset();
    art.release();
}

// --- What it shows

const std::shared_ptr<ActionButtons>& ActionPanel::buttons() const {
    return _buttons[SizeManager::i().isBigTableMode()];
}

void ActionPanel::onButtons(TurnButtons& buttons) {
    for (const auto& column : _buttons) {
        if (column) column->show(buttons);
    }
}

void ActionPanel::updatePool() {
    // Outside a running game the count is replaced by -1, which differs from a pool that is empty.
    const int tiles = models().game.isGameProgressStatus() ? models().table.poolCount() : -1;
    for (const auto& column : _buttons) {
        if (column) column->showPool(tiles);
    }
}

void ActionPanel::updateRoom() {
    // Events can still arrive after release() has emptied the pointers.
    if (!_topBar) return;
    const RoomContext& room = AssetsManager::instance().room;
    TopBar::Facts facts{.turnTime = models().game.turnTime,
                        .hasGifts = RoomTypesManager::instance().isBonusCountdownActiveInRoom(room.roomCatID)};
    // Without a room type the jokers keep their default.
    if (room.roomType) facts.jokers = RoomTypesManager::jokersOf(*room.roomType);
    _topBar->show(facts);
    _roomIcon->update();
}

// --- The table's size

Point ActionPanel::placeOfButtons() const {
    const SizeManager& sizes = SizeManager::i();
    if (!sizes.isBigTableMode()) return _home;
    // Counted from the right edge: a stage of 1000 with a band of 20 and buttons of 120 gives 860.
    // The height stays that of the normal column.
    return {sizes.stageWidth - sizes.bandWidth - sizes.bigTableButtonsWidth, _home.y};
}

void ActionPanel::onTableSize(BigTable::Changed& table) {
    if (!_column) return;
    // One comes from SizeManager and the other from the event, so the mode must have been switched
    // before the event is sent; otherwise both would be the same column.
    const auto &shown = buttons(), &gone = _buttons[!table.isBig];
    _column->add(shown, 0);
    shown->setTouchable(true);
    shown->setAlpha(0);
    // It stays in place while it fades, but must not take presses meant for the new one. Its 0.3
    // seconds are over before the slide of 0.5 ends and it is detached.
    gone->setTouchable(false);
    tween(shown, 0.4).delay(0.1).to({.alpha = 1});
    tween(gone, 0.3).to({.alpha = 0});
    tween(_column, 0.5).to({.x = placeOfButtons().x}).then(this, &ActionPanel::onTableSizeEnd);
    _topBar->setShown(!table.isBig);
    _roomIcon->follow(table.isBig ? 0.5 : 0.35);
}

void ActionPanel::onTableSizeEnd() {
    // The mode is read again here, so if the size changed back during the slide, the column now in
    // use stays.
    _buttons[!SizeManager::i().isBigTableMode()]->detach();
}

// --- The top bar

void ActionPanel::onOpener(TopBar::Opener opener) {
    // The bar's facts are brought up to date before listeners hear of the opening.
    if (opener == TopBar::Settings) updateRoom();
    send(OPENING, {opener});
}

}  // namespace tilvora
