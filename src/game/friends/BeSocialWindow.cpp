/*
 * Fills one drawing that holds the parts of two windows, and takes the player's answer. The form
 * given to the constructor decides the name, the analytics and which of the two build methods
 * runs; that method hides the other form's parts and then writes its texts and buttons. Each
 * button leads to a handler that reports the answer and closes the window.
 */
#include "game/friends/BeSocialWindow.h"

#include "framework/resources/BasicResourceManager.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/FriendEvents.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

BeSocialWindow::BeSocialWindow(Form form)
    : HomeOffer(form == BeSocial ? "beSocialWindow" : "rateUsWindow", {{"obj_Popup_Be_Social", "window"}}, {}),
      _form(form) {
    // This is reported when the window is constructed, before build has run.
    generalView().sendAnalytics(form == BeSocial ? "showBeSocial" : "showRateUs");
}

bool BeSocialWindow::canRate() {
    // Without a store page there is nowhere to send the player.
    return !configuration().storePage.empty();
}

void BeSocialWindow::build() {
    if (_form == BeSocial) {
        buildConnect();
    } else {
        buildRating();
    }
    // The close button belongs to both forms, so it is made here, and onClose tells them apart by
    // _form.
    makeButton(art()->child("button_close"), {this, &BeSocialWindow::onClose}, {.acts = ButtonOptions::AtOnce});
    HomeOffer::build();
}

void BeSocialWindow::buildConnect() {
    // The label holders are parts of their own in the drawing, so they are hidden along with the
    // buttons that they belong to.
    hide({"stop_raster_stars", "stop_raster_button_rateUs_ok", "stop_raster_button_rateUs_cancel",
          "button_RateUs_ok_LabelHolder", "button_RateUs_no_LabelHolder"});
    write("titleLabelHolder", "UI_Social_Title", {.font = Font::BUTTONS, .size = 110});
    write("content_1_labelHolder", "UI_Social_ConnectTo", {.size = 80, .vertical = Vertical::Top});
    std::vector<std::shared_ptr<Label>> gifts;
    for (const char* gift : {"1", "2", "3"}) {
        const std::string key = std::string("UI_Social_Feature") + gift;
        gifts.push_back(
            write(std::string("gift_") + gift + "_labelHolder", key.c_str(), {.font = Font::BOLD, .size = 52}));
    }
    // The labels are gathered first because writeAlike takes the whole group at once.
    writeAlike(gifts);
    addButton({"stop_raster_button_connect", "button_connect", "buttonLabelHolder", "UI_F_Connect",
               &BeSocialWindow::onConnect});
}

void BeSocialWindow::buildRating() {
    hide({"stop_raster_gifts_holder", "stop_raster_button_connect", "buttonLabelHolder"});
    const auto question = write("content_1_labelHolder", "UI_RateUsTitle1", {.font = Font::BUTTONS, .size = 100});
    const auto thanks = write("content_2_labelHolder", "UI_RateUsThankYou", {.size = 62});
    // The question ends where the thanks begin, however high it is: with the thanks at 500 and a
    // question 120 high, it starts at 380. Both must be written before this.
    question->setY(thanks->y() - question->height());
    writeAlike({addButton({"stop_raster_button_rateUs_ok", "button_rateUs_ok", "button_RateUs_ok_LabelHolder",
                           "UI_RateUs", &BeSocialWindow::onRate}),
                addButton({"stop_raster_button_rateUs_cancel", "button_rateUs_cancel", "button_RateUs_no_LabelHolder",
                           "UI_RateUsLater", &BeSocialWindow::onLater})});
}

void BeSocialWindow::hide(const std::vector<const char*>& parts) {
    // Each name has to exist in the drawing, as the child is used without a check.
    for (const char* part : parts) art()->child(part)->setVisible(false);
}

std::shared_ptr<Label> BeSocialWindow::write(const std::string& holder, const char* key, TextStyle style) {
    constexpr double DESIGN = 1260;
    // The alignment is set here for all texts of the window, so a caller's own would be
    // overwritten.
    style.align = Align::Centre;
    return Label::over(art()->child(holder), {key}, style, *art(), DESIGN);
}

std::shared_ptr<Label> BeSocialWindow::addButton(const Press& press) {
    // The words are laid over their holder in the drawing first, and only then handed to the
    // button. They are also returned, so that the caller can treat several buttons' labels as one
    // group.
    const auto words = write(press.holder, press.key, {.font = Font::BUTTONS, .size = 92});
    addShadow(*words);
    const NodePtr part = art()->child(press.part);
    // The part gets the button's name before it is made into one; art()->child(press.part) is
    // therefore only good for finding it earlier.
    part->setName(press.name);
    makeButton(part, {this, press.act}, {.acts = ButtonOptions::AtOnce})->addInPlace(words);
    return words;
}

void BeSocialWindow::onConnect() {
    generalView().sendAnalytics("BeSocial_connect");
    // Connecting is started before the window closes.
    generalView().connectClicked();
    close();
}

void BeSocialWindow::onRate() {
    generalView().sendAnalytics("BeSocial_RateUs");
    // Here the window closes first, and the request to open the store follows.
    close();
    generalView().send(GeneralViewEvent::OPEN_APP_IN_STORE);
}

void BeSocialWindow::onLater() {
    generalView().sendAnalytics("BeSocial_RateUsCancel");
    close();
}

void BeSocialWindow::onClose() {
    // Leaving by the close button is reported apart from the "later" button, which has a label of
    // its own.
    generalView().sendAnalytics(_form == BeSocial ? "BeSocial_Close" : "RateUs_Close");
    close();
}

}  // namespace tilvora
