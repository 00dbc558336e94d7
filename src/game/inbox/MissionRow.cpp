/*
 * Draws a mission as a row: signs and timer on the left, the button with its percentage on the
 * right, the words between. addSigns, addTimer and addControl each draw their part and return the
 * x where it ends towards the middle, so they have to run before the label is made. The size of
 * the words then depends on the width that remains.
 */
#include "game/inbox/MissionRow.h"

#include <algorithm>

#include "base/Time.h"
#include "framework/Lang.h"
#include "ui/pieces/Countdown.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/WordButton.h"

namespace tilvora {

void MissionRow::init() {
    const double u = art()->unit();
    const NodePtr ground = partOf(*art(), "missionGrounds", data().isOdd ? "stop_raster_bg2" : "stop_raster_bg1");
    ground->setWidth(rowWidth());
    ground->setHeight(rowHeight());
    put(ground, *this, {.left = 0, .top = 0});
    const double signs = addSigns(), timer = data().end > 0 ? addTimer() : 0;
    // The timer and the signs share the left side, so the one that reaches further counts; without
    // a timer its 0 never wins over the signs.
    const double left = std::max(signs, timer) + 30 * u, right = addControl() - 30 * u;
    put(Label::make({.width = right - left,
                     .height = 0.87 * rowHeight(),
                     .font = Font::FIGURES,
                     .size = sizeFor(right - left),
                     .shrinks = true,
                     .readsMarkup = true},
                    data().words),
        *this, {.left = left, .middle = rowHeight() / 2});
}

/// The first line stays one if it can: its last word alone would look lost.
double MissionRow::sizeFor(double width) const {
    const double size = 84 * art()->unit();
    const std::string& words = data().words.key;
    const auto heading =
        Label::make({.width = width, .font = Font::FIGURES, .size = size, .wraps = false, .shrinks = true},
                    {words.substr(0, words.find("<BR>"))});
    // The heading is measured on one line, and the whole text takes the size at which it fits, but
    // not below 0.8 * 84 = 67.2 units. A heading that fits at 70 gives 70; one that would need 50
    // gives 67.2 and may then wrap.
    return std::max(heading->shownSize(), 0.8 * size);
}

double MissionRow::addSigns() {
    const auto add = [this](const std::string& name, double scale, Point middle) {
        // Each call takes a fresh piece of art, because the sign is detached from it for good.
        const NodePtr signs = art()->piece("missionSigns");
        const std::string part = "stop_raster_" + name;
        // A room's name need not have a sign of its own, so the children are searched first and
        // the common "rooms" sign steps in.
        const bool isDrawn =
            std::ranges::any_of(signs->children(), [&](const auto& one) { return one->name() == part; });
        const NodePtr sign = signs->child(isDrawn ? part : "stop_raster_rooms");
        sign->detach();
        sign->setScale(scale);
        put(sign, *this, {.centre = middle.x, .middle = middle.y});
        return sign->boundsInParent();
    };
    const double width = rowWidth(), height = rowHeight();
    // Needs at least one room; of more than two, only the first two would be shown.
    if (data().rooms.size() < 2) return add(data().rooms.front(), 1, {0.108 * width, 0.5252 * height}).right();
    constexpr double SMALL = 0.73, STEP = 0.86, PLUS = 0.07;  // the second sign lies over the corner of the first
    const Rect first = add(data().rooms[0], SMALL, {0.069 * width, 0.28 * height});
    // Steps right by 0.86 of the first sign's width and down by 0.86 * 0.6 = 0.516 of its height.
    // If both signs are 100 by 100 and the first is centred at (100, 100), the second is centred
    // at (186, 151.6) and the plus at (143, 108.6), just inside the second's upper left corner.
    const Point middle{first.centre().x + STEP * first.width, first.centre().y + STEP * first.height * 0.6};
    const Rect second = add(data().rooms[1], SMALL, middle);
    add("plus", 1, {second.x + PLUS * first.width, second.y + PLUS * first.height});
    return second.right();
}

double MissionRow::addControl() {
    const double u = art()->unit(), right = rowWidth() - 15 * u;
    // Nothing can be pressed while the mission stands by, so the words may run up to the row's
    // margin.
    if (data().state == Mission::State::STATE_STAND_BY) return right;
    const bool isDone = data().state == Mission::State::STATE_COLLECT;
    const auto button =
        std::make_shared<WordButton>(partOf(*art(), "missionButtons", isDone ? "button_green" : "button_yellow"),
                                     Label::Words{text(isDone ? "UI_Collect" : "NOTIF_PlayNowShort")},
                                     WordButton::Face{.size = 80 * u, .from = isDone ? 0.16 : 0.06}, data().press);
    button->setName(data().name);
    // A little above the middle, which leaves room for the percentage below.
    place(button, {.right = right, .middle = 0.45 * rowHeight()});
    const Rect box = button->boundsInParent();
    if (data().answer != Answer::Given)  // then the tick says it
        put(Label::make({.width = box.width,
                         .height = 60 * u,
                         .font = Font::FIGURES,
                         .size = 50 * u,
                         .align = Align::Centre,
                         .shrinks = true},
                        {text("NOTIF_CampCompleted"), {{"[percent]", data().percent}}}),
            *this, {.centre = box.centre().x, .top = box.bottom() + 4 * u});
    addButton(*this, *art(), button, data().answer);
    if (!isDone) {
        button->setFinal();  // it leads into a room
        return box.x;
    }
    const NodePtr cup = partOf(*art(), "missionSigns", "stop_raster_cup");
    cup->setTouchable(false);
    const Rect face = button->ownBounds();
    put(cup, *button, {.centre = face.x, .middle = face.y + 20 * u});  // it goes with the button
    // The cup sits on the button's left edge and sticks out, so the words must end before it. Its
    // bounds are in the button's own coordinates and have to be moved into the row's: with the
    // button at 500, its face starting at 0 and the cup at -40, the answer is 460.
    return box.x + cup->boundsInParent().x - face.x;
}

/// It comes out of the row's left end.
double MissionRow::addTimer() {
    const double u = art()->unit();
    const auto holder = std::make_shared<Node>();
    // The badge starts 4% of the width outside the row, and this clip cuts that part off: 40 units
    // of a row that is 1000 wide.
    holder->setClip(Rect{0, 0, rowWidth(), rowHeight()});
    add(holder);
    const NodePtr badge = partOf(*art(), "missionSigns", "stop_raster_timer");
    put(badge, *holder, {.left = -0.04 * rowWidth(), .bottom = 0.95 * rowHeight()});
    const Rect box = badge->boundsInParent();
    // The clock gets the visible part only, counted from the row's edge and not from the badge's:
    // a badge from -40 to 200 leaves 0.75 * 200 = 150. Countdown is given the seconds or units
    // still left, hence end minus now.
    put(std::make_shared<Countdown>(TextStyle{.width = 0.75 * box.right(),
                                              .height = box.height,
                                              .font = Font::FIGURES,
                                              .size = 41 * u,
                                              .colour = 0xFF193C,
                                              .align = Align::Centre,
                                              .shrinks = true},
                                    data().end - time().now(), Countdown::Clock),
        *holder, {.left = 0, .middle = box.centre().y});
    return box.right();
}

}  // namespace tilvora
