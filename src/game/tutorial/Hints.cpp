#include "game/tutorial/Hints.h"

#include "base/Time.h"
#include "device/Stage.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "framework/Labels.h"
#include "game/layers/GameManager.h"
#include "game/menus/GameMenus.h"
#include "game/seats/Seats.h"
#include "game/table/RackManager.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/PutTiles.h"
#include "logic/rules/Sets.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/OpenPopups.h"
#include "ui/popups/Toast.h"

namespace tilvora {

namespace {

constexpr double PAUSE = 1.5;      // seconds without a change before the next hint
constexpr double REMINDER = 4;     // seconds
constexpr double FADE = 0.15;      // seconds
constexpr double NEXT_LOOK = 0.2;  // seconds
constexpr int MOST_REFUSALS = 3;   // and then there are no more hints

/// What a step points at, and the name of its words.
struct Look {
    const char *target, *words;
};
Look lookOf(NextStep step) {
    constexpr const char *SUBMIT = "submit", *PUT_TILES = "autoMeld";
    switch (step) {
        case NextStep::Goal: return {"", "goal"};
        case NextStep::Rearrange: return {"", "manipulation"};
        case NextStep::GetTile: return {SUBMIT, "get_tile"};
        case NextStep::Done: return {SUBMIT, "done"};
        case NextStep::FirstMeld: return {PUT_TILES, "initial_put_down"};
        case NextStep::PutDown: return {PUT_TILES, "put_down"};
        case NextStep::SortByColour: return {"stop_raster_btn_sort_123", "sort"};
        case NextStep::SortByNumber: return {"stop_raster_btn_sort_777", "sort"};
        case NextStep::None: break;
    }
    return {"", ""};
}

}  // namespace

Hints::Hints(Rack& rack) : _rack(rack) {
    TilesContainer& board = TilesContainer::i();
    board.listen(TilesContainer::DRAWN, this, &Hints::onDrawn);
    board.listen(TilesContainer::RELEASED, this, &Hints::onDrawn);  // a tile that was only touched
    board.bigTable.listen(BigTable::CHANGED, this, &Hints::onTableSize);
    rack.listen(TURN_BUTTONS, this, &Hints::onButtons);
    rack.listen(Rack::CELEBRATED, this, &Hints::onCelebrated);
    RackManager::i().listen(RackManager::TURN_NEARLY_OVER, this, &Hints::onTurnNearlyOver);
    GameManager::i().holder()->onTouch(this, &Hints::onTouch);
    openPopups().listen(OpenPopups::OPENED, this, &Hints::putOff);
    GameModel& game = models().game;
    game.listen(GameModelEvent::START_GAME, this, &Hints::onGameStart);
    game.listen(GameModelEvent::GAME_OVER, this, &Hints::end);
    game.listen(GameModelEvent::RESET_GAME, this, &Hints::end);
}

/// The goal is said as soon as the tiles are dealt, whoever begins: best while others are on turn.
void Hints::onGameStart() {
    end();
    _shown.clear();
    time().restart(PAUSE, this, &Hints::showNext);
}

void Hints::end() {
    hide();
    time().cancel(this);
}

// --- The next step

void Hints::onDrawn() {
    const bool isGoalNext = timesShown(NextStep::Goal) == 0 && time().isArmed(this, &Hints::showNext);
    if (models().game.isSelfTurn() && !isGoalNext) time().restart(PAUSE, this, &Hints::showNext);
}

/// The frames round the sets are seen first, as before a tip.
void Hints::onCelebrated(Rack::Celebrated& celebrated) {
    if (time().isArmed(this, &Hints::showNext)) time().restart(celebrated.seconds, this, &Hints::showNext);
}

void Hints::showNext() {
    if (!_rack.isAssistMode() || !AssetsManager::instance().switches.isMultipleDragging) return;
    const bool isToastShown = Toast::isAnyOver(GameManager::i().windowsHolder);  // the hint would stand behind it
    if (isToastShown || mustWait()) return time().restart(PAUSE, this, &Hints::showNext);
    const NextStep step = nextStep({.rack = models().rack.matrix(),
                                    .table = models().table.matrix(),
                                    .startingTiles = _rack.startingTurnTilesArr(),
                                    .isOwnTurn = models().game.isSelfTurn(),
                                    .hasLaid = _rack.buttons().main == TurnButtons::Done,
                                    .wasInitialMeld = _rack.wasInitialMeld(),
                                    .knowsGoal = timesShown(NextStep::Goal) > 0,
                                    .knowsRearranging = timesShown(NextStep::Rearrange) > 0});
    if (step == NextStep::None) return show(step);
    if (step == NextStep::PutDown || step == NextStep::FirstMeld) markSets();
    const std::optional<int> words = wordsFor(step);
    const bool wasShown = step == _step && words == _words;
    show(step, words);
    if (wasShown || step != _step || words != _words) return;
    ++timesShown(step);
    const char* by = step == NextStep::SortByColour ? "_color" : step == NextStep::SortByNumber ? "_number" : "";
    track(std::string("Assist_") + lookOf(step).words + by, LabelFrom::Ui);
}

bool Hints::mustWait() const {
    return touch().target() || openPopups().isAnyOpen() || GameMenus::i().isAnyOpen() || _rack.isAutoMode() ||
           _rack.buttons().isReshuffleBusy ||                    // other tiles are on their way
           TilesContainer::i().bigTable.isAnimatingTableSize();  // and here the button to point at
}

int& Hints::timesShown(NextStep step) {
    return _shown[step == NextStep::SortByNumber ? NextStep::SortByColour : step];
}

std::optional<int> Hints::wordsFor(NextStep step) {
    const bool isLaying = _rack.buttons().main == TurnButtons::Done && step != NextStep::Done;
    if (isLaying) return {};  // words would cover the table, on which more tiles come
    const int before = timesShown(step);
    if (before == 0) return 0;
    if (step == NextStep::GetTile && before % 3 == 1) return 1;  // why it is the only thing to do
    return {};
}

void Hints::markSets() {
    std::vector<Sequence> sequences;
    scan(models().rack.matrix(), sequences);
    TilesContainer& board = TilesContainer::i();
    for (const Sequence& one : sequences) {
        if (!one.check.isValid()) continue;
        board.frames.frame(board.boxOf(Side::Rack, one.first, static_cast<int>(one.tiles.size())), SetFrames::HINT,
                           SetFrames::Shows::BlinkTwice);
    }
}

// --- The end of a turn

void Hints::onTurnNearlyOver() {
    const TurnButtons::Main main = _rack.buttons().main;
    if (main == TurnButtons::Idle) return;
    if (mustWait()) return time().restart(NEXT_LOOK, this, &Hints::onTurnNearlyOver);
    const bool isReady = _rack.wasInitialMeld() && tablePoints(models().table.matrix()) >= 0;
    if (main == TurnButtons::Done && !isReady) return;
    if (!*lookOf(_step).target) hide();  // what nobody has closed by now would hold the reminder back
    // Beginners can still lay what stands ready. For more there is no time.
    const bool canLay = _rack.isAssistMode() && AssetsManager::instance().switches.isMultipleDragging &&
                        readySets(models().rack.matrix()).points >= (_rack.wasInitialMeld() ? 1 : INITIAL_MELD);
    show(main == TurnButtons::Done ? NextStep::Done : canLay ? NextStep::PutDown : NextStep::GetTile);
    time().restart(REMINDER, this, &Hints::hide);
}

// --- What is shown

void Hints::show(NextStep step, std::optional<int> words) {
    const bool isHeld = _step == NextStep::Goal || _step == NextStep::Rearrange || _step == NextStep::FirstMeld ||
                        (words && (_step == NextStep::GetTile || _step == NextStep::PutDown));
    const bool isSaid = step == _step && (words == _words || !words);  // words stay until they are read
    if (isHeld || isSaid) return;
    // One that comes back at the table's new size can meet the next change.
    if (TilesContainer::i().bigTable.isAnimatingTableSize())
        return time().restart(NEXT_LOOK, this, &Hints::show, step, words);
    if (_refusals > MOST_REFUSALS || Seats::i().chat.isPanelOpen() || mustWait()) return;
    hide();
    const Look look = lookOf(step);
    const NodePtr target = *look.target ? stage().find(look.target) : nullptr;
    if (step == NextStep::None || (*look.target && !target) || !ui().isGameDMTReady()) return;
    _step = step;
    _words = words;
    const std::string key = words ? std::string("UI_assist_") + look.words + "_" + std::to_string(*words) : "";
    _view = std::make_shared<HintView>(target, key, Callback<>(this, &Hints::onUnderstood));
    GameManager::i().windowsHolder->add(_view, 0);
    _view->setAlpha(0);
    tween(_view, FADE).to({.alpha = 1});
}

void Hints::hide() {
    time().cancel(this, &Hints::hide);
    time().cancel(this, &Hints::show);
    if (const auto view = std::exchange(_view, nullptr)) {
        view->setTouchable(false);
        tween(view, FADE).to({.alpha = 0}).then(view.get(), &Node::destroy);
    }
    _words.reset();
    if (std::exchange(_step, NextStep::None) == NextStep::Goal) time().restart(0.5 + PAUSE, this, &Hints::showNext);
}

void Hints::onButtons(TurnButtons& buttons) {
    if (std::exchange(_main, buttons.main) == buttons.main) return;
    if (_main == TurnButtons::Idle || !_words) hide();
    if (_main == TurnButtons::Idle) _shown.erase(NextStep::FirstMeld);  // its words come once in each turn
}

/// What points at a button comes back where that stands by then. Other words stay, they may just be read.
void Hints::onTableSize() {
    if (!*lookOf(_step).target) return;
    const NextStep step = _step;
    const std::optional<int> words = _words;
    hide();
    time().restart(1, this, &Hints::show, step, words);
}

/// Words that could not be read to their end come again.
void Hints::putOff() {
    if (_step == NextStep::None) return;
    if (_words) --timesShown(_step);
    hide();
    time().restart(PAUSE, this, &Hints::showNext);
}

void Hints::onTouch(const Touch& touch) {
    if (!touch.began() || _step == NextStep::None || touch.isOn("btnGotIt")) return;
    const bool isForOthers = touch.isOn(lookOf(_step).target) || TilesContainer::i().isHolding();
    if (_view->isAtArrow(touch.place) && !isForOthers) return refuse("Tip_Close2_");
    _words && !_view->isCovering() ? putOff() : hide();
}

void Hints::onUnderstood() {
    if (*lookOf(_step).target) return refuse("Tip_Close1_");
    track("Tip_gotIt", LabelFrom::Ui);
    hide();
}

void Hints::refuse(const std::string& label) {
    track(label + std::to_string(++_refusals), LabelFrom::Ui);
    hide();
}

}  // namespace tilvora
