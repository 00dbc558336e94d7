/*
 * Lays the slides of a popup one step apart and moves them sideways behind a clipped window.
 * Opening holds HomePopups until the popup has closed; onStage() puts up the dark ground, and
 * build() then adds ornament, slides and controls. Swipes and taps on the arrows both end in
 * turn(), which changes _current or, beyond the first or last slide, hands over to bounce(). These
 * two set _restsAt, and bounce() and leave() do nothing before that time. _seenFrom is the moment
 * the opening pause ends, and the delays of the first appearance are counted from it.
 */
#include "game/tutorial/Tutorial.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Stage.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/layers/ScreenGrounds.h"
#include "game/windows/GeneralView.h"
#include "logic/home/HomePopups.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

constexpr const char *NAME = "tutorial", *ORNAMENT = "ornament";
constexpr double SLIDE_DURATION = 0.5;  // seconds
constexpr uint32_t WHITE = 0xFFFFFF, YELLOW = 0xFFF568;

// The box is in fractions of the slide's picture, and the size in units of the design, which
// write() scales to the device.
struct Line {
    const char* keys;  // each begins a line of its own
    Rect box;          // of the slide's
    double size;
    const char* font = Font::FIGURES;
    uint32_t colour = WHITE;
    Align align = Align::Centre;  // what begins at the left also begins at the top
};

// The picture's name serves three times: as the file under tutorial1/, as the name make() asks
// for, and as the name of the slide's node, by which onTap() knows the last one.
struct Slide {
    const char* picture;
    std::vector<Line> lines;
};

/// Large screens show the whole table large enough: nothing has to be made bigger.
std::vector<Slide> slides() {
    constexpr double LEFT = 0.051, RIGHT = 0.441, COLUMN = 0.34, WIDE = 0.53;
    constexpr Rect SAYING{0, 0.155, 1, 0.15};
    std::vector<Slide> all = {
        {"slide_1",
         {{"UI_Tutorial_How", {0, 0, 1, 0.13}, 100, Font::BUTTONS},
          {"UI_Tutorial_Run", {LEFT, 0.1474, COLUMN, 0.1}, 80, Font::BUTTONS, YELLOW, Align::Left},
          {"UI_Tutorial_Run1", {LEFT, 0.42, COLUMN, 0.25}, 60, Font::FIGURES, WHITE, Align::Left},
          {"UI_Tutorial_Group", {RIGHT, 0.1474, COLUMN, 0.1}, 80, Font::BUTTONS, YELLOW, Align::Left},
          {"UI_Tutorial_Group1", {RIGHT, 0.42, WIDE, 0.25}, 60, Font::FIGURES, WHITE, Align::Left},
          {"UI_Tutorial_InvalidSet", {RIGHT, 0.635, COLUMN, 0.1}, 80, Font::BUTTONS, YELLOW, Align::Left}}},
        {"slide_2", {{"UI_Tutorial_FirstMove", SAYING, 72}}},
        {"slide_3", {{"UI_Tutorial_LongTap", SAYING, 72}}},
        {"slide_4", {{"UI_Tutorial_DoubleTap", SAYING, 72}}},
        {"slide_5",
         {{"UI_Tutorial_End1,UI_Tutorial_End2", {0, 0.15, 1, 0.15}, 72},
          {"UI_Tutorial_End3", {0, 0.27, 1, 0.15}, 100, Font::FIGURES, YELLOW},
          {"UI_Tutorial_End4", {0.298, 0.7875, 0.404, 0.125}, 110, Font::BUTTONS}}},
    };
    // Takes out slide_4, so slide_5 becomes the fourth of four. Positions in _slides therefore
    // don't follow the numbers in the pictures' names. pictures() and addSlides() both ask here,
    // so they agree on what is needed.
    if (SizeManager::i().getDeviceSizeGroup() == "LARGE") all.erase(all.begin() + 3);
    return all;
}

// Leaves out 2.81% of the width at either side, 2.22% of the height at the top and 3.75% at the
// bottom.
constexpr Rect INSIDE{0.0281, 0.0222, 0.9438, 0.9403};  // of the frame; parts of a slide's picture
constexpr double FRAME = 930.0 / 1440;                  // half the frame's width, of the slides' height

/// As high as the stage, unless it is less wide than the slides.
double heightOfSlides() {
    // The width decides on stages narrower than 4:3: 1000 by 1000 gives 750, while 2000 by 1000
    // gives the full 1000.
    return std::min(stage().height(), 0.75 * stage().width());
}

/// From one slide to the next: they follow each other without a gap.
double step() {
    return 2 * FRAME * heightOfSlides();
}

std::vector<ArtPiece::Row> pictures() {
    std::vector<ArtPiece::Row> rows = {{"tutorial1/back", "back"}};
    for (const Slide& slide : slides()) rows.push_back({std::string("tutorial1/") + slide.picture, slide.picture});
    return rows;
}

/// What matters most in them is yellow.
std::string wordsOf(const char* keys) {
    // Several keys are separated by commas: the two of slide_5 become two texts with a <BR>
    // between them. The tags are replaced after joining, and just the first pair in the whole is
    // turned yellow.
    std::vector<std::string> lines;
    for (const std::string& key : split(keys)) lines.push_back(text(key));
    const std::string marked = replaceFirst(join(lines, "<BR>"), "<B>", "<FONT COLOR='#FFF568'>");
    return replaceFirst(marked, "</B>", "</FONT>");
}

// The picture lies centred on the slide's origin, so its x is negative. With a picture 1000 wide
// at -500, a line at 0.051 begins at -449, and a column of 0.34 is 340 wide.
void write(const Line& line, Node& slide, const Rect& picture) {
    const bool isCentred = line.align == Align::Centre;
    const auto words = Label::make({.width = line.box.width * picture.width,
                                    .height = line.box.height * picture.height,
                                    .font = line.font,
                                    .size = std::floor(line.size * SizeManager::i().design_appScale()),
                                    .colour = line.colour,
                                    .align = line.align,
                                    .vertical = isCentred ? Vertical::Centre : Vertical::Top,
                                    .shrinks = true,
                                    .readsMarkup = true,
                                    .lineSpacing = -3},
                                   {wordsOf(line.keys)});
    words->setPosition({picture.x + line.box.x * picture.width, picture.y + std::floor(line.box.y * picture.height)});
    slide.add(words);
}

}  // namespace

// The check comes before hold(), as returning after it would leave the home popups held with no
// window whose closing lets them go.
void Tutorial::openAfter(double seconds) {
    if (ScreenState::isBG() || openPopups().isOpen(NAME)) return;
    HomePopups::instance().hold();
    const auto tutorial = std::make_shared<Tutorial>(seconds);
    tutorial->whenClosed({&HomePopups::instance(), &HomePopups::letGo});
    stage().top()->add(tutorial, 0);
}

// Kept as a time of the clock, not as a length: the art may take a while to load, and later steps
// need what is left of the pause by then.
Tutorial::Tutorial(double pause)
    : Popup(NAME, pictures(), {.height = heightOfSlides() / stage().height(), .darkness = 0, .hasGlow = true}),
      _seenFrom(time().now() + pause) {}

// --- Building

/// The ground is there at once, so that nobody presses what lies behind it.
void Tutorial::onStage() {
    // Reports know it as a screen.
    generalView().sendAnalytics("ScrnManager_updateScreen_" + ScreenState::currentScreen() + "_tutorial");
    generalView().sendAnalytics("Tutorial_init");
    setAlpha(0);
    tween(shared_from_this(), SLIDE_DURATION).delay(_seenFrom - time().now()).to({.alpha = 1});
    // Made before Popup::onStage() takes over, because build() moves it and hangs the ornaments in
    // it.
    _ground = std::make_shared<Node>();
    _ground->add(ScreenGrounds::dark());
    add(_ground);
    Popup::onStage();
}

void Tutorial::drawArt(ArtPiece& art) {
    Popup::drawArt(art);
    // Half the stage's height, so that the two rows of addOrnament() cover it from top to bottom.
    art.add("Ornament_Pattern_B", ORNAMENT, scaleToHeight("Ornament_Pattern_B", stage().height() / 2));
}

void Tutorial::build() {
    generalView().sendAnalytics("Tutorial_completeHandler");
    // Moves the ground's origin to the stage's, so that addOrnament() can count from the stage's
    // corner although the popup has an origin of its own.
    _ground->setPosition(fromStage({}));
    addOrnament();
    addSlides();
    addControls();
    // A swipe to the left brings the next slide, hence 1. The gestures are made here and not in
    // the constructor, where shared_from_this() can't be used yet.
    _forward.emplace(shared_from_this(), Gesture::SwipeLeft, this, &Tutorial::turn, 1);
    _back.emplace(shared_from_this(), Gesture::SwipeRight, this, &Tutorial::turn, -1);
    onTouch(this, &Tutorial::onTap);
}

void Tutorial::onNoArt() {
    generalView().sendAnalytics("Tutorial_error_" + name());
}

// Fills the stage column by column, two patterns in each. At a stage width of 1000 and a pattern
// width of 300 the columns begin at 0, 300, 600 and 900, and the last one reaches over the edge.
void Tutorial::addOrnament() {
    const Rect stage = tilvora::stage().box();
    double x = 0;
    while (x < stage.width) {
        double width = 0;
        for (const double y : {0.0, 0.5}) {
            const NodePtr pattern = make(ORNAMENT);
            pattern->setPosition({x, std::round(y * stage.height)});
            pattern->setAlpha(0.08);
            _ground->add(pattern);
            // Rounded down, so that neighbouring columns overlap by less than a unit instead of
            // leaving a gap.
            width = std::floor(pattern->width());
        }
        // Without a width x would never grow, and the loop would not end.
        if (width <= 0) return;
        x += width;
    }
}

/// They come and go behind the frame, as in a window.
void Tutorial::addSlides() {
    const auto window = std::make_shared<Node>();
    art()->add(window);
    for (const Slide& slide : slides()) {
        generalView().sendAnalytics("Tutorial_addSlide_" + std::to_string(_slides.size() + 1));
        const auto node = std::make_shared<Node>();
        node->setName(slide.picture);
        const NodePtr picture = make(slide.picture);
        put(picture, *node, {.centre = 0, .middle = 0});
        const Rect box = picture->boundsInParent();
        // Measured while the node is still at 0, where a slide rests. The window itself stays put
        // while the slides move through it.
        window->setClip(Rect{box.x + INSIDE.x * box.width, box.y + INSIDE.y * box.height, INSIDE.width * box.width,
                             INSIDE.height * box.height});
        for (const Line& line : slide.lines) write(line, *node, box);
        // One step to the right, outside the clip, until turn() or the first tween brings it in.
        node->setX(step());
        window->add(node);
        _slides.push_back(node);
    }
    _slides.back()->setHandCursor(true);  // it is pressed itself, also close to an arrow
    // Zero if the art came later than the pause lasted. With a pause of 3 seconds and art after 1,
    // it is 2: the popup fades in from 2 to 2.5, and then the first slide comes in.
    const double unseen = std::max(0.0, _seenFrom - time().now());
    tween(_slides.front(), SLIDE_DURATION).delay(unseen + 0.5).to({.x = 0});
    art()->setTouchable(false);  // until it is seen
    time().after(unseen, art().get(), &Node::setTouchable, true);
}

void Tutorial::addControls() {
    const double k = SizeManager::i().design_appScale(), width = stage().width(), height = heightOfSlides();
    const Size half{0.4 * width, 0.08 * height};
    for (const int side : {-1, 1}) {
        // No action of their own: onTap() finds them by name, after it has ruled out a swipe. The
        // two meet in the middle, on the lower edge of the slides; with a stage of 2000 by 1000
        // each is 800 by 80.
        const auto arrow = makeTouchArea(half, {});
        arrow->setName(side < 0 ? "txtLeft" : "txtRight");
        arrow->setPosition({side < 0 ? -half.width : 0, height / 2 - half.height});
        art()->add(arrow);
    }
    const Size corner{0.2 * width, 0.17 * height};
    const auto close = makeTouchArea(corner, {this, &Tutorial::leave});
    close->setName("txtClose");
    const auto words = Label::make({.width = corner.width,
                                    .height = corner.height,
                                    .font = Font::BOLD,
                                    .size = std::floor(60 * k),
                                    .align = Align::Right,
                                    .vertical = Vertical::Top,
                                    .shrinks = true,
                                    .readsMarkup = true},
                                   {"<U>UI_Menu_close</U>"});
    close->add(words);
    // In the middle between frame and edge, or inside the frame's corner where there is no room for it.
    const double beside = width / 2 - FRAME * height, free = beside - words->textBounds().width;
    // The distance of the words from the stage's right edge and from the slides' top. With k = 1,
    // a stage 2000 wide and slides 1000 high, 354 are beside the frame; words 200 wide leave 154,
    // so they stand 77 from the edge. With 1300 and 975 just 20 are beside it, and the words move
    // 80 inside the frame.
    const Point away = free < 40 * k ? Point{beside + 80 * k, 45 * k} : Point{std::min(80 * k, free / 2), 15 * k};
    close->setPosition({width / 2 - away.x - corner.width, away.y - height / 2});
    art()->add(close);
}

/// A new player whom another screen takes from it is taught when they are home again.
void Tutorial::onClosed() {
    // Asked at the moment of closing: away from home the first step stays as it is.
    const UserAccount& account = models().game.account;
    if (account.isLearner() && ScreenState::atHome()) account.setFirstStep(UserAccount::FirstStep::None);
}

// --- Turning

void Tutorial::turn(int by) {
    // Reports count slides from one, and name the slide that is left.
    generalView().sendAnalytics((by > 0 ? "Tutorial_onSwipeLeft_" : "Tutorial_onSwipeRight_") +
                                std::to_string(_current + 1));
    const int next = _current + by;
    if (next < 0 || next >= static_cast<int>(_slides.size())) return bounce(by);
    const NodePtr &before = _slides.at(_current), &after = _slides.at(next);
    // A quick second swipe may come while both still move; old tweens would pull them against the
    // new ones.
    for (const NodePtr& slide : {before, after}) stopTweens(slide);
    // Slides before the current one wait a step to the left, those after it a step to the right.
    // Forward, the old slide goes to -step() and the new one comes from the right; backward it is
    // the other way round. This holds because turns are by one slide.
    tween(before, SLIDE_DURATION).to({.x = -by * step()});
    tween(after, SLIDE_DURATION).to({.x = 0});
    _current = next;
    _restsAt = time().now() + SLIDE_DURATION;
}

void Tutorial::bounce(int by) {
    // Further tries at the end are ignored until the slide is still, so it can't be pushed further
    // out.
    if (time().now() < _restsAt) return;
    const NodePtr& slide = _slides.at(_current);
    stopTweens(slide);
    // Gives way by 15% of its width and returns: out until 0.2 seconds, back from 0.25 to 0.55,
    // and at rest by 0.6.
    tween(slide, 0.2).to({.x = -by * 0.15 * slide->width()}).ease(Ease::CubicOut);
    tween(slide, 0.3).delay(0.25).to({.x = 0});
    _restsAt = time().now() + 0.6;
}

// --- What is pressed

/// The last slide is one large button. A finger that has moved on the way was a swipe.
void Tutorial::onTap(const Touch& touch) {
    if (touch.began()) _pressed = touch.place;
    const double way = std::hypot(touch.place.x - _pressed.x, touch.place.y - _pressed.y);
    if (!touch.ended() || way > SizeManager::i().fingerSlop()) return;
    // The arrows come before the last slide, so that txtLeft turns back from it instead of
    // closing.
    if (touch.isOn("txtRight")) return onArrow(1);
    if (touch.isOn("txtLeft")) return onArrow(-1);
    if (touch.isOn(_slides.back()->name())) leave();
}

void Tutorial::onArrow(int by) {
    // A tap on an arrow is reported twice, here and as a swipe in turn().
    generalView().sendAnalytics(by > 0 ? "Tutorial_onArrow_Right" : "Tutorial_onArrow_Left");
    turn(by);
}

void Tutorial::leave() {
    // A second tap on the right arrow, just as the last slide comes in, must not close it: after a
    // turn at 10.0 seconds nothing closes before 10.5.
    if (time().now() < _restsAt) return;
    generalView().sendAnalytics("Tutorial_closeWindow");
    generalView().sendAnalytics("ScrnManager_updateScreen__" + ScreenState::currentScreen());
    tween(_ground, 0.15).to({.alpha = 0});
    close();
}

}  // namespace tilvora
