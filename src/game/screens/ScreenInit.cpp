/*
 * Lets the player choose a login and watches over the time until something answers. The art is
 * prepared when the screen comes on the stage, and the buttons and the note are built once it is
 * there; a state told earlier is kept and shown then. A press hides the buttons, starts a timer
 * and passes the choice on. A state told from outside stops that timer, while silence brings the
 * buttons back once and then ends the game.
 */
#include "game/screens/ScreenInit.h"

#include "base/App.h"
#include "base/Services.h"
#include "base/Time.h"
#include "device/Stage.h"
#include "framework/SizeManager.h"
#include "game/layers/ScreenGrounds.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "ui/pieces/Placing.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

/// One of the buttons. Its words are the same in every language, and stand in a part of its width.
struct ScreenInit::Choice {
    const char *action, *name, *symbol, *words;
    // The size of the words is in the design's units; left and width are fractions of the button's
    // width. With 0.21 and 0.6 the words run from 21% to 81% of it.
    double size, left, width;
};

namespace {

constexpr double GAP = 60;        // between the buttons, and below them
constexpr double LAST_WORDS = 2;  // seconds to read them
constexpr const char* LIMIT = "noResponseLimit";

}  // namespace

ScreenInit::ScreenInit() : _content(std::make_shared<Node>()) {
    setName("initScreen");
    add(_content);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_DEACTIVATE, this, &ScreenInit::onAppDeactivate);
}

void ScreenInit::onStage() {
    generalView().sendAnalytics("ScreenInit");
    _art.whenUnseen({&generalView(), &GeneralView::sendAnalytics, "Init_dmtComplete_inBackground2"});
    _art.prepare();
}

void ScreenInit::drawArt() {
    const double k = SizeManager::i().design_appScale();
    _art.add("worldImg2", "stop_raster_world", k);
    _art.add("obj_Button_Connect", "stop_raster_obj_fConnect_mc", k);
    _art.add("obj_Button_Cancel_Grey", "stop_raster_obj_guest_mc", k);
}

/// Whatever could not be drawn: there must be a way to log in.
void ScreenInit::onArt(bool /*isReady*/) {
    generalView().sendAnalytics(_art.isCached() ? "ScreenInit_cacheExist" : "ScreenInit_noCache");
    generalView().sendAnalytics("ScreenInit_dmtComplete");
    static constexpr Choice CONNECT{"fb_login", "fConnect", "stop_raster_obj_fConnect_mc", "Connect", 80, 0.21, 0.6};
    static constexpr Choice GUEST{"guest_login", "guest", "stop_raster_obj_guest_mc", "Play as Guest", 58, 0, 1};
    const double width = stage().width(), height = stage().height(), k = SizeManager::i().design_appScale();
    _content->add(ScreenGrounds::orange());
    put(_art.make("stop_raster_world"), *_content, {.centre = width / 2, .top = 0});

    _buttons = std::make_shared<Node>();
    _content->add(_buttons);
    const NodePtr guest = makeButton(GUEST);
    // The guest button goes first because the other one is placed by its upper edge. Without the
    // social network it stands alone at the bottom.
    put(guest, *_buttons, {.centre = width / 2, .bottom = height - GAP * k});
    if (services().socialNetwork->isAvailable())
        put(makeButton(CONNECT), *_buttons, {.centre = width / 2, .bottom = guest->boundsInParent().y - GAP * k});

    // Measured after the buttons are placed, so the note covers just the area that they take. It
    // is added to the content and not to the buttons' node, since it must be seen while that node
    // is hidden.
    const Rect box = _buttons->boundsInParent();
    _note = Label::make({.width = width,
                         .height = box.height,
                         .font = Font::BUTTONS,
                         .size = 80 * k,
                         .align = Align::Centre,
                         .shrinks = true},
                        {"UI_PleaseWait..."});
    _note->setPosition({0, box.y});
    _content->add(_note);
    // The state may have been set before there were buttons or a note; it takes effect here.
    showState();
    ui().handleFlashElements(Overlay::Hidden);
}

std::shared_ptr<Button> ScreenInit::makeButton(const Choice& choice) {
    auto button = std::make_shared<Button>(this, &ScreenInit::onChoice, choice);
    button->setName(choice.name);
    button->add(_art.make(choice.symbol));
    // Measured before the words are added, so the box is that of the picture alone. If it is 400
    // wide, the words of the connect button begin 84 from its left edge and are 240 wide.
    const Rect box = button->ownBounds();
    const auto words = TextField::make({.width = choice.width * box.width,
                                        .height = 0.7 * box.height,
                                        .font = Font::BUTTONS,
                                        .size = choice.size * SizeManager::i().design_appScale(),
                                        .align = Align::Centre,
                                        .shrinks = true},
                                       choice.words);
    addShadow(*words);
    words->setPosition({box.x + choice.left * box.width, box.y + 0.1 * box.height});  // its lower edge is thick
    button->add(words);
    return button;
}

void ScreenInit::onChoice(const Choice& choice) {
    generalView().sendAnalytics(std::string("ScreenInit_") + choice.name);
    playSound("Click2");
    _action = choice.action;
    // Entering a state cancels the timer, so it has to come before the watch begins. The login is
    // asked for last: an answer within that call can then stop the timer, which would otherwise
    // start after the answer and run out for nothing.
    enter(State::LoggingIn);
    watch();  // the answer may come at once
    generalView().loginClicked(choice.action);
}

// The way in for others. The screen's own steps call enter directly, which leaves the counter
// alone.
void ScreenInit::setState(State state) {
    if (state == State::Choice) _noResponseCounter = 0;  // a login that has failed was an answer too
    enter(state);
}

void ScreenInit::enter(State state) {
    _state = state;
    // Any change of state ends the waiting. A LoggingIn that comes from outside therefore leaves
    // the note standing with no time limit.
    time().cancel(this, &ScreenInit::noResponseAfterClick);
    if (_buttons) showState();
}

void ScreenInit::watch() {
    time().restart(PATIENCE, this, &ScreenInit::noResponseAfterClick);
}

void ScreenInit::showState() {
    _buttons->setVisible(_state == State::Choice);
    _note->setVisible(_state == State::LoggingIn);
}

// Runs when the patience is over. The first time the counter becomes 1, and the buttons return
// with a hint about the connection; the second time it becomes 2, and the game ends. While the app
// is not active the wait begins again and nothing is counted.
void ScreenInit::noResponseAfterClick() {
    if (!app().isActive()) return watch();  // the social network's own window covers the game
    generalView().sendAnalytics("ScreenInit_noResponse_" + _action);
    if (++_noResponseCounter < 2) {
        // This must not be setState: that would put the counter back to 0, and the limit would
        // never be reached.
        enter(State::Choice);
        return WindowsManager::i().showToast("noResponse", {"UI_CheckInternet"}, WindowsManager::Where::Screen);
    }
    generalView().sendAnalytics("ScreenInit_noResponseLimit");
    WindowsManager::i().setupGeneralWindow({.name = LIMIT,
                                            .words = {"UI_StartProblem"},
                                            .ok = {{.answer = {this, &ScreenInit::endGame}}},
                                            .darkness = 0.8},
                                           WindowsManager::Where::Stage);
    // The game ends by itself even if the button of the window is not pressed. The state is still
    // LoggingIn, so no login can be chosen meanwhile.
    time().after(LAST_WORDS, this, &ScreenInit::endGame);
}

void ScreenInit::endGame() {
    generalView().navigatorClicked("exit");
}

/// The return brings a new state.
void ScreenInit::onAppDeactivate() {
    time().cancel(this, &ScreenInit::noResponseAfterClick);
}

/// The player is somewhere else now, or chooses anew.
void ScreenInit::onDestroyed() {
    // The window's button calls this screen, so it must not outlast it.
    WindowsManager::i().closeGeneralWindow(LIMIT);
    _art.release();
}

}  // namespace tilvora
