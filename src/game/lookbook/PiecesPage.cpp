/*
 * Fills a page with samples of buttons, remote pictures, labels, motions and windows. onStage()
 * sets the scale and the language and then asks for the art; onArt() builds the areas once that is
 * ready. Places are given in units of the design, relative to an area's corner, and multiplied by
 * _k on their way to the stage. The language button, the timer of the dance and the window buttons
 * go on calling the page afterwards.
 */
#include "game/lookbook/PiecesPage.h"

#include "base/Time.h"
#include "device/Stage.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "framework/SizeManager.h"
#include "game/lookbook/FriendsWindow.h"
#include "game/lookbook/SeatsPage.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Motion.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/RemotePicture.h"
#include "ui/popups/OpenPopups.h"
#include "ui/popups/Window.h"

namespace tilvora {

void PiecesPage::onStage() {
    LookbookPage::onStage();
    SizeManager::i().onResize_NEW();
    speak();
    // This comes last because its callbacks depend on the steps above: drawArt() needs _k, and
    // onArt() makes labels that need a language.
    _art.prepare();
}

void PiecesPage::drawArt() {
    _art.add({{"obj_Right_Button_Undo", "undo", 0.66},
              {"obj_Credit", "coin", 3},
              {"obj_Settings_Guest", "guest", 1.3},
              {"window_mc", "window", 0.5}},
             _k);
}

void PiecesPage::onArt(bool isReady) {
    if (!isReady) return;
    // The five boxes fill the design without overlapping: 1280 + 1280 = 2560 across and 400 + 620
    // + 420 = 1440 down.
    showButtons(addArea("Buttons", {0, 0, 1280, 400}));
    showPhotos(addArea("Remote pictures", {1280, 0, 1280, 400}));
    showLabels(addArea("Labels and places", {0, 400, 1280, 620}));
    showMotions(addArea("Motions", {1280, 400, 1280, 620}));
    showWindows(addArea("Windows", {0, 1020, 2560, 420}));
}

// Takes x and y in units of the design and scales them itself, so callers must not multiply by _k
// first. x is the middle of the text, y its top.
void PiecesPage::write(const NodePtr& area, const std::string& text, double x, double y) const {
    put(TextField::make({.size = 30 * _k}, text), *area, {.centre = x * _k, .top = y * _k});
}

void PiecesPage::showButtons(const NodePtr& area) {
    const struct {
        const char* name;
        Button::Look look;
        Filter filter;
    } samples[] = {{"enabled", Button::Enabled, {}},
                   {"disabled", Button::Disabled, {}},
                   {"limited", Button::Limited, {}},
                   {"with a filter of its own", Button::Limited, Filter().glow(0xFFEA00, 1, 9 * _k)}};
    double x = 170;
    for (const auto& sample : samples) {
        const auto button = std::make_shared<Button>(this, &PiecesPage::onPress);
        button->add(_art.make("undo"));
        button->setScale(0.66);
        button->setLook(sample.look);
        // The fourth sample has both the limited look and a glow, which shows how a button's own
        // filter goes together with that of its look.
        button->setFilter(sample.filter);
        put(button, *area, {.centre = x * _k, .middle = 190 * _k});
        write(area, sample.name, x, 300);
        x += 300;
    }
}

void PiecesPage::showPhotos(const NodePtr& area) {
    const struct {
        const char* name;
        std::string address;
        // The empty address stands for a picture that hasn't arrived: this sample gets the guest
        // drawing to show meanwhile, the others get none.
        Size size;
        double corner;
    } samples[] = {{"on its way", "", {180, 180}, 0},
                   {"square", _photos.address(0), {180, 180}, 0},
                   {"corners", _photos.address(1), {180, 180}, 40},
                   {"a circle", _photos.address(2), {180, 180}, 90},
                   {"cut to fit", _photos.address(3), {230, 120}, 24}};
    double x = 130;
    for (const auto& sample : samples) {
        const auto picture = std::make_shared<RemotePicture>(
            RemotePicture::Look{.size = {sample.size.width * _k, sample.size.height * _k},
                                .corner = sample.corner * _k},
            sample.address.empty() ? _art.make("guest") : nullptr);
        picture->load(sample.address);
        put(picture, *area, {.centre = x * _k, .middle = 190 * _k});
        write(area, sample.name, x, 300);
        x += 245;
    }
}

void PiecesPage::showLabels(const NodePtr& area) {
    // The window is made just for its cancel button, which is taken out and becomes the face of a
    // button of this page.
    const NodePtr window = _art.make("window");
    const NodePtr leave = window->child("btn_cancel");
    leave->child("button_icon")->setVisible(false);
    // The label is laid over its holder while the button still stands in the window, since over()
    // is given that window as well.
    addShadow(*Label::over(leave->child("btnLabelHolder_1"), {"UI_LeaveRoom"},
                           {.font = Font::BUTTONS, .size = 150, .align = Align::Centre}, *window, 760));
    // The button's offset within the window means nothing in its new parent, so it goes back to
    // the origin before put() places the whole.
    leave->setPosition({});
    const auto button = std::make_shared<Button>(this, &PiecesPage::speak);
    button->setName("language");
    button->add(leave);
    put(button, *area, {.left = 40 * _k, .top = 90 * _k});
    put(Label::make({.width = 720 * _k, .height = 130 * _k, .size = 44 * _k, .readsMarkup = true},
                    {"UI_NoSkillforVip", {{"[skill]", "12", "COLOR='#FFEA00'"}}}),
        *area, {.left = 420 * _k, .top = 80 * _k});
    write(area, "in place of a holder, and with a value", 620, 230);

    std::vector<NodePtr> coins;
    for (const double scale : {0.5, 0.4, 0.3, 0.2}) {
        coins.push_back(_art.make("coin"));
        coins.back()->setScale(scale);
        // The coins share one left edge and one middle line here; setting them side by side, 20
        // apart, is left to lineUp() after the loop.
        put(coins.back(), *area, {.left = 40 * _k, .middle = 420 * _k});
    }
    lineUp(coins, 20 * _k);
    const auto anchor = std::make_shared<ColourBox>(Size{200 * _k, 200 * _k});
    put(anchor, *area, {.right = 1180 * _k, .middle = 420 * _k});
    const NodePtr coin = _art.make("coin");
    coin->setScale(0.5);
    standOver(coin, anchor);
    write(area, "lined up, and over an anchor", 620, 530);
}

/// Each press on the label's button speaks the next language.
void PiecesPage::speak() {
    // The counter grows with each call and the remainder picks the language, so after the last one
    // the first comes again. onStage() makes the first call, which speaks language 0; the first
    // press then speaks language 1.
    const std::string language(LANGUAGES[_language++ % LANGUAGES.size()].id);
    setTextLanguage(language);
    Lang::instance().setParams("myresources", "", language, "1");
    Lang::instance().loadDictionary();
}

void PiecesPage::showMotions(const NodePtr& area) {
    _dancer = std::make_shared<Node>();
    const NodePtr coin = _art.make("coin");
    _dancer->add(coin);
    // The coin's middle goes to the dancer's origin, so that scaling the dancer works from the
    // middle of the coin and not from a corner.
    centreIn(coin, {});
    put(_dancer, *area, {.centre = 620 * _k, .middle = 300 * _k});
    write(area, "press, leave, appear", 620, 530);
    dance();
}

// Plays one motion per call and orders its own next call 1.2 seconds later, so a round of three
// takes 3.6 seconds. _dancer must exist before the first call, which is why showMotions() calls
// this last.
void PiecesPage::dance() {
    time().after(1.2, this, &PiecesPage::dance);
    if (_step == 0) press(_dancer);
    if (_step == 1) leave(_dancer);
    if (_step == 2) {
        // Whatever the two earlier motions did to opacity and scale is undone first, so that each
        // round begins alike.
        _dancer->setAlpha(1);
        _dancer->setScale(1);
        appear(_dancer);
    }
    _step = (_step + 1) % 3;
}

void PiecesPage::showWindows(const NodePtr& area) {
    const struct {
        const char* name;
        void (PiecesPage::*open)();
    } samples[] = {{"ask", &PiecesPage::onAsk},
                   {"alert", &PiecesPage::onAlert},
                   {"friends", &PiecesPage::onFriends},
                   {"seats", &PiecesPage::onSeats}};
    double x = 300;
    for (const auto& sample : samples) {
        const auto button = std::make_shared<Button>(this, sample.open);
        button->setName(sample.name);
        // Each button takes its face from a window of its own, because a node can't stand in
        // several parents at once.
        const NodePtr face = _art.make("window")->child("btn_ok");
        face->child("button_icon")->setVisible(false);
        face->setPosition({});
        button->add(face);
        const auto label = TextField::make({.font = Font::BUTTONS, .size = 50 * _k}, sample.name);
        addShadow(*label);
        button->add(label);
        // A box without size is a point: the label is centred 6 units above the button's origin.
        // It was added after the face and so is drawn over it.
        centreIn(label, {0, -6 * _k, 0, 0});
        put(button, *area, {.centre = x * _k, .middle = 200 * _k});
        x += 420;
    }
}

void PiecesPage::onAsk() {
    openPopups().open(Window::make({.name = "quitPopup",
                                    .words = {"UI_QuitAlertTitle"},
                                    .ok = {{.key = "UI_FullRoomPlay"}},
                                    .cancel = {{.key = "UI_LeaveRoom"}},
                                    .darkness = 0.8}));
}

void PiecesPage::onAlert() {
    openPopups().open(
        Window::make({.name = "note", .words = {"UI_PlayerLeft"}, .seconds = 70, .darkness = 0.8, .isAlert = true}));
}

void PiecesPage::onFriends() {
    constexpr const char* NAMES[] = {"Marisol", "Kenji", "Oksana", "Tomás", "Bartholomäus", "현우"};
    std::vector<FriendsWindow::Friend> friends;
    // The cycles have different lengths, so that names and photos mix: friends 0 and 6 are both
    // Marisol, with photos 0 and 6 % 4 = 2. Friends 4, 9, 14 and so on up to 29 have an empty
    // address.
    for (int i = 0; i < 30; ++i) friends.push_back({NAMES[i % 6], i % 5 == 4 ? "" : _photos.address(i), i % 7 == 3});
    openPopups().open(std::make_shared<FriendsWindow>(std::move(friends)));
}

void PiecesPage::onSeats() {
    // The seats page goes to the root of the stage and not into this page, so it has its own
    // scale, art and photo server.
    stage().root()->add(std::make_shared<SeatsPage>());
}

}  // namespace tilvora
