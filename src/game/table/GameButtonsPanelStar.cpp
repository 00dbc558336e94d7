/*
 * Builds the action panel from its art and keeps it in step with the rack, the models and the
 * table's size. Two columns of buttons exist side by side, one for the normal and one for the big
 * table, and both are fed all the time so that either can be brought in without catching up.
 * follow() must have run before the art is ready, because onArt() hands the rack to the columns.
 * From then on events drive onButtons(), updatePool() and updateRoom(), while onTableSize() fades
 * one column into the other.
 */
#include "game/table/GameButtonsPanelStar.h"

#include "device/Tween.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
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

GameButtonsPanelStar::GameButtonsPanelStar() : Single("GameButtonsPanelStar") {}

// Events may arrive before the columns exist; onButtons() then only remembers whether it is the
// player's turn, and onArt() asks the rack for its state again.
void GameButtonsPanelStar::follow(Rack& rack) {
    _rack = &rack;
    rack.listen(TURN_BUTTONS, this, &GameButtonsPanelStar::onButtons);
}

// --- Its art

void GameButtonsPanelStar::drawArt() {
    SizeManager& sizes = SizeManager::i();
    const double k = sizes.design_appScale();
    const Rect& area = sizes.gameButtonsArea;
    _home = {area.x + SIDE * k + INSET, area.y};
    // The area may end a little outside the screen.
    const double right = std::min(area.right() - 2 * SIDE * k - INSET, sizes.top.x + sizes.stageWidth_G - TOP_GAP * k);
    // Four rows share what two gaps leave: at a scale of 1, an area 430 high gives (430 - 30) / 4
    // = 100 for a row.
    _rows = {.width = right - _home.x, .height = (area.height - 2 * ROW_GAP * k) / 4, .gap = ROW_GAP * k};
    // Screens of 16:10 are wide enough, their buttons are not.
    _rows.isNarrow = sizes.device_W_H_rate() < NARROW || _rows.width < 2 * _rows.height;
    ActionButtons::drawArt(art, _rows);
    TopBar::drawArt(art);
    RoomIcon::drawArt(art);
    // Kept in the shared sizes because placeOfButtons() needs it to set the big table's column
    // against the right edge.
    sizes._buttons_width_forBig = ActionButtons::bigWidth(art);
}

void GameButtonsPanelStar::onArt(bool isReady) {
    if (!isReady) return;
    const double k = SizeManager::i().design_appScale();
    _column = std::make_shared<Node>();
    // Both columns are made now, yet only the one that fits the present table goes into _column.
    // The other waits outside the tree until onTableSize() adds it.
    for (const bool isBig : {false, true}) _buttons[isBig] = std::make_shared<ActionButtons>(art, _rows, *_rack, isBig);
    _column->add(buttons());
    _column->setPosition(placeOfButtons());
    _topBar = std::make_shared<TopBar>(art, _home.x + _rows.width - 6 * TOP_GAP * k,
                                       Callback<TopBar::Opener>(this, &GameButtonsPanelStar::onOpener));
    _roomIcon = std::make_shared<RoomIcon>(art);
    GameManager& game = GameManager::i();
    game.actionButtonsHolder->add(_column);
    game.actionButtonsHolder->add(_topBar);
    game.backHolder->add(_roomIcon);

    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &GameButtonsPanelStar::onTableSize);
    AssetsManager::instance().theme.listen(RoomTheme::ROOM_INFO, this, &GameButtonsPanelStar::updateRoom);
    models().game.listen(GameModelEvent::UPDATE_ALL, this, &GameButtonsPanelStar::updateRoom);
    models().game.listen(GameModelEvent::START_GAME, this, &GameButtonsPanelStar::updateRoom);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE, this,
                                    &GameButtonsPanelStar::updateRoom);
    TableModel& table = models().table;
    table.listen(TableModelEvent::GAME_START, this, &GameButtonsPanelStar::updatePool);
    table.listen(TableModelEvent::UPDATE_ALL, this, &GameButtonsPanelStar::updatePool);
    table.listen(TableModelEvent::UPDATE_PASS_TURN, this, &GameButtonsPanelStar::updatePool);
    table.listen(TableModelEvent::GAME_END, this, &GameButtonsPanelStar::updatePool);
    // The rack sends TURN_BUTTONS only when something changes, so a panel that comes late has to
    // fetch the present state itself. The pool and the room are filled by hand for the same
    // reason.
    TurnButtons now = _rack->buttons();
    onButtons(now);
    updatePool();
    updateRoom();
}

// Each column is destroyed by itself as well, since one of them usually stands outside _column.
// Pointers may be null when the art never became ready. Once they are reset, the null checks in
// the handlers let events that still arrive pass without effect.
void GameButtonsPanelStar::release() {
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

const std::shared_ptr<ActionButtons>& GameButtonsPanelStar::buttons() const {
    // The flag serves as the index: 0 is the column beside the normal table, 1 the one beside the
    // big table.
    return _buttons[SizeManager::i().isBigTableMode()];
}

void GameButtonsPanelStar::onButtons(TurnButtons& buttons) {
    for (const auto& column : _buttons) {
        if (column) column->show(buttons);
    }
    // The old value is taken out in the same step, so the turn is announced on the change from
    // Idle to something else and not on each later change of the buttons.
    const bool wasTurn = std::exchange(_isTurn, buttons.main != TurnButtons::Idle);
    // The table grows for the turn, and the other column comes.
    const bool isLeaving = !SizeManager::i().isBigTableMode() && BigTable::isWanted();
    if (_column && _isTurn && !wasTurn && !isLeaving) this->buttons()->announceTurn();
}

void GameButtonsPanelStar::updatePool() {
    // -1 tells the columns that no game is running, which differs from a pool with 0 tiles left.
    const int tiles = models().game.isGameProgressStatus() ? models().table.poolCount() : -1;
    for (const auto& column : _buttons) {
        if (column) column->showPool(tiles);
    }
}

void GameButtonsPanelStar::updateRoom() {
    // Stands for the room icon too: onArt() makes both and release() drops both.
    if (!_topBar) return;
    const RoomContext& room = AssetsManager::instance().room;
    TopBar::Facts facts{.turnTime = models().game.turnTime,
                        .hasGifts = RoomTypesManager::instance().isBonusCountdownActiveInRoom(room.roomCatID)};
    // The room's type can be missing; the facts then keep their default for the jokers.
    if (room.type()) facts.jokers = RoomTypesManager::jokersOf(*room.type());
    _topBar->show(facts);
    _roomIcon->update();
}

// --- The table's size

Point GameButtonsPanelStar::placeOfButtons() const {
    const SizeManager& sizes = SizeManager::i();
    if (!sizes.isBigTableMode()) return _home;
    // Beside the big table the column is measured from the right edge of the stage; the height at
    // which it stands stays the same.
    return {sizes.stageWidth - sizes.black_offset - sizes._buttons_width_forBig, _home.y};
}

void GameButtonsPanelStar::onTableSize(BigTable::Changed& table) {
    if (!_column) return;
    if (_rack->buttons().reshuffle) track("showReshuffle", LabelFrom::Ui);  // the other column offers it anew
    // The column that comes is chosen by SizeManager, the one that goes by the event. Both must
    // tell of the same size by now, or one column would be faded in and out at once.
    const auto &shown = buttons(), &gone = _buttons[!table.isBig];
    // Index 0 puts it beneath the column that is fading out.
    _column->add(shown, 0);
    // Touches change over at once, before the fading ends, so that a press can't reach the column
    // that is leaving.
    shown->setTouchable(true);
    shown->setAlpha(0);
    gone->setTouchable(false);
    tween(shown, table.isBig ? 0.5 : 0.4).delay(table.isBig ? 0.1 : 0.2).to({.alpha = 1}).ease(Ease::Linear);
    if (table.isBig && _isTurn) shown->announceTurn(0.4);  // as it arrives
    tween(gone, 0.3).delay(table.isBig ? 0 : 0.2).to({.alpha = 0}).ease(Ease::Linear);
    const NodePtr exit = _buttons[true]->findChild("exit");  // comes and goes where the top bar does
    if (table.isBig) exit->setAlpha(0);
    tween(exit, 0.3).delay(table.isBig ? 0.45 : 0).to({.alpha = table.isBig ? 0.8 : 0}).ease(Ease::Linear);
    tween(_column, 0.5)
        .to({.x = placeOfButtons().x})
        .ease(Ease::Linear)
        .then(this, &GameButtonsPanelStar::onTableSizeEnd);
    // The top bar is there with the normal table only; the big table's "exit" fades in as it goes.
    _topBar->setShown(!table.isBig);
    _roomIcon->follow(table.isBig ? 0.5 : 0.35);
}

void GameButtonsPanelStar::onTableSizeEnd() {
    // The mode is asked anew when the move ends. The detached column stays in _buttons and still
    // receives what onButtons() and updatePool() pass on, so it is up to date when it returns.
    _buttons[!SizeManager::i().isBigTableMode()]->detach();
}

// --- The top bar

void GameButtonsPanelStar::onOpener(TopBar::Opener opener) {
    // The facts are refreshed before OPENING goes out, so its listeners find the top bar up to
    // date.
    if (opener == TopBar::Settings) updateRoom();
    send(OPENING, {opener});
}

}  // namespace tilvora
