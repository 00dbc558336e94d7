/*
 * Chooses and plays short animated tips while others are on turn. A celebration starts a wait,
 * after which the first tip in the table that is useful and not used up is shown and counted in
 * the store. A tip puts its hands and arrows into one scene node and books its later steps as
 * waits on this object, while its words are toasts outside the scene. Whatever ends a tip early
 * must therefore stop those waits first, then clear the scene, which also undoes what the tip did
 * to the table, the menus and the top bar.
 */
#include "game/tutorial/Tips.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/menus/GameMenus.h"
#include "game/seats/Seats.h"
#include "game/table/RackManager.h"
#include "game/tutorial/MultiDragTip.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr int MOST_IN_GAME = 2;
constexpr const char *WORDS = "tip", *ABOUT_GIFTS = "countDownPrizesTip", *WINDOW = "multiDragTip",
                     *DESIGN = "gameDesignTipCounter_";

// User 42 has "gameDesignTipCounter_42"; without a user the bare counter serves.
std::string keyOf(const char* counter) {
    const auto& user = models().game.account.selfUser;
    return counter + (user ? toText(user->id) : "");
}

// An entry that is missing or holds no number counts as never shown.
int timesShown(const std::string& key) {
    return static_cast<int>(GeneralCachManager::instance().getValueByKey(key).number().value_or(0));
}

/// A part of the game's width and height.
Point at(double x, double y) {
    const SizeManager& sizes = SizeManager::i();
    return {sizes.black_offset + x * sizes.stageWidth_G, y * sizes.stageHeight_G};
}

}  // namespace

// One row of the table. `name` is for calling a tip directly, `counter` for remembering it; the
// two methods decide whether it makes sense now and play it.
struct Tips::Tip {
    const char *name, *counter;  // the counter is in the store, for each user
    int most;                    // in all
    bool counts;                 // among those of a game
    bool (Tips::*isUseful)() const;
    void (Tips::*show)();
};

// The order is the priority, as showNext() takes the first that fits. A counter that is renamed
// starts again from zero for everybody.
const Tips::Tip Tips::TIPS[] = {
    {"enlarge", "doubleTapTipCounter2_", 2, true, &Tips::canEnlarge, &Tips::showDoubleTap},
    {"drag", "multiDragTipCounter_", 1, false, &Tips::canDragSets, &Tips::showMultiDrag},
    {"design", DESIGN, 3, true, &Tips::isTopBarSeen, &Tips::showTableDesign},
    {"gifts", "countdownTipCounter_", 1, true, &Tips::isGiftEarned, &Tips::showGifts},
    {"text", "doubleTapTextTipCounter_", 2, false, &Tips::canEnlarge, &Tips::showDoubleTapText},
};

// Must come before anything that asks mustNotDisturb(), which reads the rack without a check. The
// rack is kept by address and has to live as long as it is used.
void Tips::follow(Rack& rack) {
    _rack = &rack;
    rack.listen(Rack::CELEBRATED, this, &Tips::onCelebrated);
    rack.listen(Rack::TURN, this, &Tips::onTurn);
    GameManager::i().holder()->onTouch(this, &Tips::onTouch);
    GameButtonsPanelStar::i().listen(GameButtonsPanelStar::OPENING, this, &Tips::onOpening);
    GameModel& game = models().game;
    game.listen(GameModelEvent::START_GAME, this, &Tips::onGameStart);
    game.listen(GameModelEvent::GAME_OVER, this, &Tips::endAll);
    game.listen(GameModelEvent::RESET_GAME, this, &Tips::endAll);
}

// --- When

void Tips::onGameStart() {
    endAll();
    // Only the count starts anew. What is in _seen stays there, so a tip is not repeated in the
    // next game even if its `most` would allow it.
    _shownInGame = 0;
}

/// The frames round the sets are seen first.
void Tips::onCelebrated(Rack::Celebrated& celebrated) {
    time().restart(celebrated.seconds, this, &Tips::showNext);
}

void Tips::onTurn(Rack::Turn& turn) {
    if (turn.timeLeft <= 0) return;
    // The waiting steps go first, or enlarge() and openGifts() could still run after the scene has
    // been cleared.
    stopTweens(this);
    endScene();  // the words can still be read, until the player touches something
}

void Tips::onTouch(const Touch& touch) {
    if (touch.began()) end();
}

/// Players who have found the table's design need no tip about it.
void Tips::onOpening(GameButtonsPanelStar::Opening& opening) {
    // Above the 3 in the table, so that showNext() passes the tip over from then on.
    constexpr int ENOUGH = 5;
    if (opening.opener == TopBar::TableDesign) GeneralCachManager::instance().setValue(ENOUGH, keyOf(DESIGN));
}

void Tips::showNext() {
    // Asked after the wait, not at the celebration: the turn may have changed or a menu opened
    // since. A touch ends a tip but does not cancel this wait.
    if (mustNotDisturb()) return;
    for (const Tip& tip : TIPS) {
        const std::string key = keyOf(tip.counter);
        const int before = timesShown(key);
        // With 2 in the store the design tip passes, as 2 is below 3, and 3 is written; with 3 it
        // is skipped. The stored number lasts beyond this object, _seen does not.
        if (before >= tip.most || _seen.contains(key) || !(this->*tip.isUseful)()) continue;
        show(tip);
        GeneralCachManager::instance().setValue(before + 1, key);
        _seen.insert(key);
        // A tip that does not count leaves room for others, yet it is held back as well once two
        // that count were shown.
        _shownInGame += tip.counts ? 1 : 0;
        return;
    }
}

// Shows a tip at once, whether useful or not, and counts nothing. `name` must be one of those in
// the table.
void Tips::show(std::string_view name) {
    end();
    show(*std::ranges::find(TIPS, name, &Tip::name));
}

// The scene has to exist before the tip's own method runs, because addHand() adds to it. It takes
// no touches, so what lies beneath can still be used.
void Tips::show(const Tip& tip) {
    endScene();
    _scene = std::make_shared<Node>();
    _scene->setTouchable(false);
    GameManager::i().effectsHolder->add(_scene);
    (this->*tip.show)();
}

// The rack's art must be ready because hands and arrows are made from it. In assist mode Hints
// does the explaining.
bool Tips::mustNotDisturb() const {
    const GameModel& game = models().game;
    const bool isWatching = game.isGameProgressStatus() && !game.isSelfTurn() && RackManager::i().art.isReady();
    return !isWatching || ScreenState::isBG() || _rack->isAssistMode() || _rack->isAutoMode() ||
           _shownInGame >= MOST_IN_GAME || Seats::i().chat.isPanelOpen() || GameMenus::i().isAnyOpen() ||
           openPopups().isAnyOpen();
}

bool Tips::canEnlarge() const {
    const SizeManager& sizes = SizeManager::i();
    return sizes.enalbeBigTable && !sizes.isBigTableMode();
}

bool Tips::canDragSets() const {
    return AssetsManager::instance().switches.isMultipleDragging;
}

// The tips on design and gifts use the bar without asking again, so they depend on this check.
bool Tips::isTopBarSeen() const {
    return GameButtonsPanelStar::i().topBar() && !SizeManager::i().isBigTableMode();
}

/// And not nearly there: its menu would open by itself.
bool Tips::isGiftEarned() const {
    constexpr int NEARLY = 20;  // seconds
    return isTopBarSeen() && GameButtonsPanelStar::i().topBar()->opener(TopBar::Gifts)->isVisible() &&
           GameMenus::i().gifts.secondsLeft() >= NEARLY;
}

// --- What

void Tips::showDoubleTap() {
    track("Tip_DoubleTap", LabelFrom::Ui);
    say(replaceFirst(text("UI_Tip"), "[tip]", text("UI_TipFullscreen")));
    const NodePtr hand = addHand(at(0.3, 0.9));
    const Point table = at(0.35, 0.5);
    tween(hand, 1).delay(0.5).to({.x = table.x, .y = table.y}).ease(Ease::SineOut);
    // The hand arrives at 0.5 + 1 = 1.5 s. Its first double tap ends at 1.8 + 0.2 = 2 s, just as
    // the table grows; the second is over at 3.5 s, before endScene() makes it small again at 3.9
    // s.
    for (const double seconds : {1.6, 1.8, 3.0, 3.3}) press(hand, seconds);
    tweens().wait(this).delay(2).then(this, &Tips::enlarge);
    tweens().wait(this).delay(3.9).then(this, &Tips::endScene);
}

void Tips::showMultiDrag() {
    // The window runs by itself: the scene stays empty and no end is booked for it.
    WindowsManager::i().setupGeneralWindow(std::make_shared<MultiDragTip>(
        Message{.name = WINDOW, .words = {"UI_TipTitle"}, .ok = Message::Button{}, .darkness = 0.8, .isAlert = true}));
}

void Tips::showTableDesign() {
    const std::string fresh = text("UI_General_NEW");
    say("*" + fresh + "*  " + text("UI_game_design_tip1"));
    const auto& opener = GameButtonsPanelStar::i().topBar()->opener(TopBar::TableDesign);
    const Rect button = opener->stageBounds();
    // The tooltip hangs in a node of its own, by its right and top edges, so that scaling lets it
    // grow out of the button's lower edge.
    const NodePtr tooltip = RackManager::i().makeHintPiece("arrowTooltip1"), pointed = std::make_shared<Node>();
    Label::over(tooltip->child("stop_raster_textArea"), {fresh},
                {.font = "MyAnja", .size = 62, .colour = 0x7A3B00, .align = Align::Centre}, *tooltip, 142);
    put(tooltip, *pointed, {.right = 0, .top = 0});
    pointed->setPosition({button.centre().x, button.bottom()});
    pointed->setScale(0);
    _scene->add(pointed);
    tween(pointed, 0.5).delay(2.4).to({.scale = 1}).ease(Ease::SineInOut);
    tween(pointed, 0.2).delay(3.2).to({.scale = 1.2}).ease(Ease::SineInOut);
    tween(pointed, 0.2).delay(3.5).to({.scale = 1}).ease(Ease::SineInOut);
    // Tweens of no length act as switches: the button vanishes twice for 0.1 s.
    for (const double seconds : {4.0, 4.2}) {
        tween(opener, 0).delay(seconds).to({.alpha = 0});
        tween(opener, 0).delay(seconds + 0.1).to({.alpha = 1});
    }
    tweens().wait(this).delay(5.4).then(this, &Tips::endScene);
}

void Tips::showGifts() {
    track("Tip_CountdownPrizes", LabelFrom::Ui);
    sayOfGifts(replaceFirst(text("UI_Tip"), "[tip]", text("UI_TipTimerBonus1")));
    // Comes after endScene() at 5 s, which leaves waits alone. A touch or a new turn before then
    // stops it.
    tweens().wait(this).delay(6).then(this, &Tips::sayOfGifts, text("UI_TipTimerBonus2"));
    const NodePtr hand = addHand(at(0.2, 0.53), 1);
    const Point chest = GameButtonsPanelStar::i().topBar()->opener(TopBar::Gifts)->stageBounds().centre();
    tween(hand, 1.4).delay(1.5).to({.x = chest.x, .y = chest.y}).ease(Ease::SineOut);
    // The hand arrives at 1.5 + 1.4 = 2.9 s. The press at 3 s goes with the opening at 3.15 s, the
    // one at 4.7 s with the closing at 4.8 s.
    for (const double seconds : {3.0, 4.7}) press(hand, seconds);
    tweens().wait(this).delay(3.15).then(this, &Tips::openGifts);
    tweens().wait(this).delay(4.8).then(this, &Tips::closeGifts);
    tweens().wait(this).delay(5).then(this, &Tips::endScene);
}

void Tips::showDoubleTapText() {
    track("Tip_DoubleTapText", LabelFrom::Ui);
    say(text("UI_TipDoubleTapText"));
}

// --- The pieces of a tip

void Tips::say(const std::string& words) const {
    WindowsManager::i().showToast(WORDS, {words}, WindowsManager::Where::Game, 6);
}

void Tips::sayOfGifts(const std::string& words) {
    WindowsManager::i().showToast(ABOUT_GIFTS, {words}, WindowsManager::Where::Game, 5);
}

// The art is shifted inside a plain node so that the point 40% across and 8% down lies on the
// node's origin. Art of 200 by 300 is put at -80, -24. Positions and presses then refer to that
// point, not to a corner. Needs a scene.
NodePtr Tips::addHand(Point from, double after) {
    const NodePtr art = RackManager::i().makeHintPiece("stop_raster_hand1"), hand = std::make_shared<Node>();
    put(art, *hand, {.left = -0.4 * art->width(), .top = -0.08 * art->height()});
    hand->setPosition(from);
    hand->setAlpha(0);
    tween(hand, 0.4).delay(after).to({.alpha = 1});
    _scene->add(hand);
    return hand;
}

// Takes 0.2 s in all, so two presses of one hand must begin at least that far apart.
void Tips::press(const NodePtr& hand, double at) const {
    tween(hand, 0.1).delay(at).to({.scale = 0.7});
    tween(hand, 0.1).delay(at + 0.1).to({.scale = 1});
}

void Tips::enlarge() {
    // Tells restoreTable() that it was a tip, not the player, that enlarged the table.
    _hasEnlarged = true;
    TilesContainer::i().bigTable.makeTableBigger(true, BigTable::Sound::Yes);
}

void Tips::openGifts() {
    // A menu already open is the player's; the flag stays unset, so closeGifts() will not close
    // it.
    if (GameMenus::i().isAnyOpen() || GameMenus::i().gifts.isDue()) return;
    _hasOpenedGifts = true;
    GameButtonsPanelStar::i().send(GameButtonsPanelStar::OPENING, {TopBar::Gifts});
    // On a short screen it reaches to the words, which must stay readable.
    const NodePtr& windows = GameManager::i().windowsHolder;
    if (const NodePtr words = windows->findChild(ABOUT_GIFTS)) windows->raise(words);
}

void Tips::closeGifts() {
    // The flag is cleared with the first call, so a later endScene() leaves alone what the player
    // has opened since.
    if (std::exchange(_hasOpenedGifts, false)) GameMenus::i().closeAll();
}

// --- Its end

void Tips::endScene() {
    // The member is emptied at once while the old node still fades, so the next tip can begin its
    // own scene. Without a scene the rest is still done.
    if (const NodePtr scene = std::exchange(_scene, nullptr)) fade(scene);
    if (const auto& bar = GameButtonsPanelStar::i().topBar()) {
        // A tip cut short at 4.05 s, in the middle of a blink, would otherwise leave the button
        // invisible.
        stopTweens(bar->opener(TopBar::TableDesign), Property::Alpha);
        bar->opener(TopBar::TableDesign)->setAlpha(1);
    }
    closeGifts();
    restoreTable();
}

/// Unless the player wants it large, now or in their own turns.
void Tips::restoreTable() {
    if (!_hasEnlarged) return;
    BigTable& table = TilesContainer::i().bigTable;
    // A table that is still changing size is asked again every 0.2 s; the flag stays set until
    // then, so the wish is not lost.
    if (table.isAnimatingTableSize()) return time().restart(0.2, this, &Tips::restoreTable);
    _hasEnlarged = false;
    if (!BigTable::isWanted()) table.makeTableBigger(false, BigTable::Sound::Yes);
}

void Tips::end() {
    stopTweens(this);
    endScene();
    for (const char* name : {WORDS, ABOUT_GIFTS}) {
        if (const NodePtr words = GameManager::i().windowsHolder->findChild(name)) fade(words);
    }
}

// A touch calls only end(), which leaves the window with the dragged set open; here it is closed
// too.
void Tips::endAll() {
    end();
    WindowsManager::i().closeWindow(WINDOW);
}

void Tips::fade(const NodePtr& node) {
    // The tween belongs to the node, so stopping those of this object does not keep a faded node
    // from being removed.
    tween(node, 0.15).to({.alpha = 0}).then(this, &Tips::remove, node);
}

}  // namespace tilvora
