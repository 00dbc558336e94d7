/*
 * Draws the row about sending gifts, in four variants made by two flags. canSend chooses between
 * two gift buttons, each with its own question below, and one picture with a single question;
 * isEmpty decides whether the line about the empty inbox is shown and how large things are. All
 * heights are shares of the row's height, so text, gifts and question have to be moved together.
 */
#include "game/inbox/SendRow.h"

#include <utility>

#include "framework/Lang.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

void SendRow::init() {
    const double u = art()->unit(), centre = rowWidth() / 2, height = rowHeight();
    std::string words = Lang::getExpressionByKey("UI_Inbox_NoGifts", Lang::LineBreaks::FromText);
    const size_t second = words.find('\n');  // the first line is about an empty inbox, the second about sending
    if (!data().canSend && second != std::string::npos) words.resize(second);
    // For a text "A\nB" an empty inbox shows both lines, or only A if nothing can be sent;
    // otherwise B is shown, or nothing. The cut above does not disturb substr, as that is used
    // only when canSend left the text whole.
    if (!data().isEmpty) words = data().canSend && second != std::string::npos ? words.substr(second + 1) : "";
    // With gifts to send the text stands above them, at 0.55; without, it goes between the
    // picture, at 0.37 or 0.42, and the question at 0.77.
    const double top = !data().canSend ? 0.63 : data().isEmpty ? 0.19 : 0.14;
    put(Label::make({.width = 0.9 * rowWidth(),
                     .height = (data().isEmpty ? 200 : 100) * u,
                     .font = Font::FIGURES,
                     .size = 84 * u,
                     .align = Align::Centre,
                     .shrinks = true},
                    {words}),
        *this, {.centre = centre, .middle = top * height});
    if (data().canSend) return addGifts(0.55 * height);
    addPicture((data().isEmpty ? 0.37 : 0.42) * height);
    addQuestion(centre, 0.77 * height);
}

/// What gifts bring comes out of a box.
void SendRow::addPicture(double middle) {
    const NodePtr gift = art()->piece("gift");
    for (const auto& [part, aside] : {std::pair("icon_booster", -48), std::pair("icon_lottery", 28)}) {
        const NodePtr sign = gift->child(part);
        // Moves the icons apart from where the art has them, one to the left and one to the right.
        sign->setX(sign->x() + aside * art()->unit());
    }
    // The art brings a button of its own, which would promise a press that this picture does not
    // take.
    gift->child("button")->setVisible(false);
    gift->setScale(1.4);
    put(gift, *this, {.centre = rowWidth() / 2, .middle = middle});
}

void SendRow::addGifts(double middle) {
    const double u = art()->unit(), scale = data().isEmpty ? 1 : 0.65;
    const struct {
        const char *name, *other;
        Callback<> press;
        double side;
    } gifts[] = {{"send_booster", "icon_lottery", data().sendBooster, -1},
                 {"send_lottery", "icon_booster", data().sendLottery, 1}};
    // Both gifts come from the same art, so each needs its own copy, in which the icon of the
    // other kind is hidden.
    for (const auto& gift : gifts) {
        const NodePtr drawn = art()->piece("gift");
        drawn->child(gift.other)->setVisible(false);
        drawn->setScale(scale);
        const auto button = std::make_shared<Button>(gift.press);
        button->setName(gift.name);
        button->add(drawn);
        // The centres are 2 * 260 = 520 units apart, which keeps the two question areas, each 500
        // wide, from overlapping.
        put(button, *this, {.centre = rowWidth() / 2 + gift.side * 260 * u, .middle = middle});
        const Rect box = button->boundsInParent();
        // The area is 110 high, so a centre 70 below the button leaves 70 - 55 = 15 units between
        // them and a press cannot hit both.
        addQuestion(box.centre().x, box.bottom() + 70 * u);
    }
}

void SendRow::addQuestion(double centre, double middle) {
    const double u = art()->unit();
    const auto area = makeTouchArea({500 * u, 110 * u}, data().explain);
    area->setName("what_is_this");
    put(area, *this, {.centre = centre, .middle = middle});
    put(Label::make({.width = 500 * u,
                     .height = 90 * u,
                     .font = Font::FIGURES,
                     .size = 60 * u,
                     .colour = 0xFFF568,
                     .align = Align::Centre,
                     .shrinks = true},
                    {"UI_Inbox_whatIs"}),
        *this, {.centre = centre, .middle = middle});
}

}  // namespace tilvora
