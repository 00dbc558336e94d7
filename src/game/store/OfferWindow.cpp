/*
 * Shows one offer as a popup: a picture, the words and price that suit its kind, a button that
 * buys and, for a limited offer, a clock. The constructor copies what it needs from the update,
 * and build() measures the art before it lays pieces and words over it, since places and letter
 * sizes derive from that measure. A purchase runs from onBuy() through a short delay to buy(), and
 * the window then stays open until onPaid() hears of its own product. The clock, the player or a
 * newer offer can close it too, and onClosed() tidies up.
 */
#include "game/store/OfferWindow.h"

#include "base/Loose.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Shapes.h"
#include "framework/Lang.h"
#include "framework/resources/BasicResourceManager.h"
#include "game/layers/ScreenEffects.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/UiRoot.h"
#include "logic/store/PurchasingManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/RemotePicture.h"

namespace tilvora {

namespace {

constexpr double DARK = 0.95;           // of a question over an offer: what lies below both does not shine through
constexpr double BUNDLE_LOWER = 0.026;  // its button, by that much of the picture's height
constexpr const char* QUESTION = "temp_coming_soon";  // reports know it by this name
constexpr const char* ABOUT_BOOSTERS = "boosters_info";

// The height chosen here returns in build(), where the unit of the design is derived from it, so a
// change of 0.8 or 0.9 alters the scale of letters too.
PopupLook lookHere(const OfferLook& look) {
    return {.height = look.isAfterCancel() ? 0.9 : 0.8, .darkness = 0.99, .unseen = PopupLook::Leave};
}

/// Dark words stand on porcelain, where a dark shadow smudges them.
void addShadowUnder(TextField& words, uint32_t colour) {
    // Takes the middle byte of the colour: 0xFFB573 gives 0xB5, which is 181 and counts as light,
    // while 0x1746A2 gives 0x46, which is 70 and gets the white shadow.
    const bool isDark = (colour >> 8 & 255) < 128;  // green is most of the light
    if (!isDark) return addShadow(words);
    words.setFilter(Filter().shadow(0.04 * words.style().size, 90, 0xFFFFFF, 1, 0));
}

/// Stores mark prices for scripts that run the other way.
std::string shownPrice(const MobileProduct& product) {
    return withoutDirectionMarks(product.storePrice);
}

/// The noun for a line of its own below its number: "coins" below 2000.
std::string nounFor(int amount, const char* key) {
    // The number stands in front while the noun is made to agree with it, then as many characters
    // as it has are cut off again. This needs agreeing() to leave the number at the front as it
    // was.
    const std::string number = toText(amount);
    return agreeing(number + text(key)).substr(number.size());
}

}  // namespace

// The base is built before the members, so it cannot read _look and asks lookOf() itself. Both
// offer.product and offer.offerInfo are dereferenced unchecked and must be set.
OfferWindow::OfferWindow(const GeneralModelEvent::OfferUpdate& offer)
    : HomeOffer("offer", {{"offers/" + lookOf(offer).kind, "window"}, {"obj_Offers_Window", "pieces"}},
                lookHere(lookOf(offer))),
      _product(*offer.product),
      _look(lookOf(offer)),
      _isOverPrices(ui().isReadingPrices()) {
    if (!offer.offerInfo->offers.empty()) _line = offer.offerInfo->offers.front();
    // Milliseconds become seconds: 90000 gives 90. Zero or less leaves _secondsLeft at 0, and then
    // build() adds no clock and addPieces() leaves out its "end_in" piece.
    if (offer.offerInfo->timeLeft > 0) _secondsLeft = offer.offerInfo->timeLeft / 1000;
    // Without a base address _picture stays empty, and addPicture() takes that as the sign to keep
    // the packaged picture.
    const std::string& resources = configuration().generalResourcesURL;
    if (!resources.empty()) _picture = resources + pictureOf(offer, _look);
    PurchasingManager::instance().storePurchases.listen(StorePurchases::PAID, this, &OfferWindow::onPaid);
}

/// Perhaps long after the player asked for it: some payments wait for somebody's approval.
void OfferWindow::onPaid(const std::string& product) {
    // The signal tells of any product that was paid, so another package must not close this offer.
    // Letter case is ignored in the comparison.
    if (equalsAnyCase(product, _product.storeId)) close();
}

// The order matters. The size and unit come first because the other steps multiply by them; the
// picture goes in before the touch areas and those before the pieces, so that later ones lie on
// top; and addPieces() must have set _buy before a write method puts words on that button.
void OfferWindow::build() {
    generalView().sendAnalytics("OffersWindow_completeHandler");
    generalView().sendAnalytics("offerWindow_open");
    const Rect box = art()->ownBounds();
    _size = {box.width, box.height};
    // The design is 1440 units high for a whole screen, of which this window takes its share: at
    // 0.8 it is 1152 units high, so art 576 high on the stage gives a unit of 0.5.
    _unit = box.height / (1440 * look().height);
    addPicture();
    addTouches();
    addPieces();
    if (_look.isBundle()) {
        writeBundle();
    } else if (_look.isAfterCancel()) {
        writeBetterPackage();
    } else {
        writeCoins();
    }
    if (_secondsLeft > 0) addTimeLeft();
    // onBuy() counts its waiting time from here, when the words and prices are in place.
    _shownAt = time().now();
    HomeOffer::build();
}

void OfferWindow::onNoArt() {
    generalView().sendAnalytics("offerWindow_error1");
}

/// The service's picture covers the packaged one, which stays when no other comes.
void OfferWindow::addPicture() {
    if (_picture.empty()) return;
    const auto picture = std::make_shared<RemotePicture>(RemotePicture::Look{.size = _size});
    picture->setTouchable(false);
    art()->add(picture);
    picture->load(_picture);
}

// Names the parts wanted from the shared art, then wires up those that came. The close button and
// the buy button are present for any kind of offer; the coupon, the clock's piece and the sticker
// depend on it, so they are looked up with findChild() and checked or left alone.
void OfferWindow::addPieces() {
    const std::string buy = _look.isAfterCancel() ? "stop_raster_button_buy2" : "stop_raster_button_buy1";
    std::vector<std::string> parts = {"button_close", buy};
    if (_look.isAfterCancel()) {
        parts.emplace_back("coupon_middle_1");
    } else {
        if (_secondsLeft > 0) parts.emplace_back("end_in");
        if (!_look.isBundle() && _product.percentage > 0) parts.emplace_back("sticker");
    }
    const NodePtr pieces = make("pieces", parts);
    art()->add(pieces);
    pieces->setPosition({_size.width / 2, _size.height / 2});
    if (const NodePtr sticker = pieces->findChild("sticker")) addPercentage(*sticker);
    // Pieces without "button" in their name let touches through, so that a tap on the sticker or
    // the coupon reaches the large buying area below them.
    for (const NodePtr& piece : pieces->children())
        piece->setTouchable(piece->name().find("button") != std::string::npos);
    const NodePtr face = pieces->child(buy);
    if (_look.isBundle()) face->setY(face->y() + BUNDLE_LOWER * _size.height);  // the price stands above it
    _buy = makeButton(face, {this, &OfferWindow::onBuy}, {.costs = true});
    makeButton(pieces->child("button_close"), {this, &OfferWindow::onClose}, {.acts = ButtonOptions::AtOnce});
    const NodePtr coupon = pieces->findChild("coupon_middle_1");
    if (!coupon) return;
    // The last character of the product's name picks the coupon's drawing: a name ending in "2"
    // shows "mc_5", any other shows "mc_2".
    const bool isSecond = _product.name.ends_with("2");
    // The coupon holds a part for each of several languages, and the one named after the current
    // language stays visible: "de" shows "extra_de". An unset language counts as "en"; one without
    // a part of its own leaves those parts hidden.
    const std::string language = "extra_" + (Lang::instance().lang().empty() ? "en" : Lang::instance().lang());
    for (const NodePtr& part : coupon->children()) {
        if (part->name().starts_with("extra_")) part->setVisible(part->name() == language);
        if (part->name().starts_with("mc_")) part->setVisible(part->name() == (isSecond ? "mc_5" : "mc_2"));
    }
}

/// It hangs over the picture's corner.
void OfferWindow::addPercentage(Node& sticker) {
    // Shifts the sticker left and up from where the art has it, by units of the design, so the
    // offset grows with the window.
    sticker.setPosition({sticker.x() - 60 * _unit, sticker.y() - 46 * _unit});
    const auto add = [&](const Label::Words& words, double size, double y) {
        const auto label = Label::make({.width = 156 * _unit,
                                        .height = 70 * _unit,
                                        .font = Font::BOLD,
                                        .size = size * _unit,
                                        .align = Align::Centre,
                                        .shrinks = true},
                                       words);
        put(label, sticker, {.centre = 0, .middle = y * _unit});
    };
    add(percentWords(_product.percentage), 66, -26);
    add({"UI_Offers_More"}, 50, 30);
}

// Words.

std::shared_ptr<Label> OfferWindow::write(const Label::Words& words, const Line& line) {
    // Turns a Line into stage measures: box and place are fractions of the picture, while the
    // letters go by _unit. With a picture 1000 wide, left 0.28 and width 0.44 make a box from 280
    // to 720, in which the words are centred and shrink if they are too long.
    const auto label = Label::make({.width = line.width * _size.width,
                                    .height = line.height * _size.height,
                                    .font = line.font,
                                    .size = line.size * _unit,
                                    .colour = line.colour,
                                    .align = Align::Centre,
                                    .shrinks = true,
                                    .readsMarkup = true},
                                   words);
    put(label, *art(), {.left = line.left * _size.width, .top = line.top * _size.height});
    // The words lie above the touch areas and would otherwise keep a tap from them.
    label->setTouchable(false);
    return label;
}

std::shared_ptr<Label> OfferWindow::writeInOneLine(const Label::Words& words, const Line& line) {
    const auto label = write(words, line);
    TextStyle style = label->style();
    // A price may hold a space, at which it could break. The style is changed once the label has
    // its place, so the box stays the one write() gave it.
    style.wraps = false;
    label->setStyle(style);
    return label;
}

// The label is first placed by the picture's fractions, like other words, and then handed to the
// button. _buy must exist by then.
void OfferWindow::writeOnButton(const Label::Words& words, const Line& line) {
    const auto label = write(words, line);
    addShadow(*label);
    _buy->addInPlace(label);
}

void OfferWindow::writeCoins() {
    // The column is centred on the picture: 0.28 + 0.44 / 2 = 0.5. Title and button words, 0.16
    // with 0.68 and 0.3 with 0.4, share that middle.
    constexpr double LEFT = 0.28, WIDTH = 0.44;  // the middle column
    addShadowUnder(*write({_look.title}, {0.05, 0.15, 110, Font::BUTTONS, _look.titleColour, 0.16, 0.68}),
                   _look.titleColour);
    addShadow(*write(numberWords(_product.amount), {0.218, 0.15, 130, Font::BUTTONS, _look.numbers, LEFT, WIDTH}));
    write({nounFor(_product.amount, "UI_Offers_Coins")}, {0.35, 0.1, 100, Font::BUTTONS, _look.units, LEFT, WIDTH});
    write({"UI_Offers_ForOnly"}, {0.49, 0.1, 72, Font::BUTTONS, _look.units, LEFT, WIDTH});
    addShadow(*writeInOneLine({shownPrice(_product)}, {0.565, 0.15, 110, Font::BUTTONS, _look.numbers, LEFT, WIDTH}));
    writeOnButton({"UI_Offers_BuyCoins"}, {0.745, 0.12, 90, Font::BUTTONS, 0xFFFFFF, 0.3, 0.4});
}

void OfferWindow::writeBundle() {
    // The number of boosters is fixed here and does not come from the product; it must match what
    // the bundle really gives.
    constexpr int BOOSTERS = 10;
    constexpr double LEFT = 0.11, RIGHT = 0.633, COLUMN = 0.266;
    addShadow(*write({_look.title}, {0.05, 0.15, 110, Font::BUTTONS, 0xFFFFFF, 0.13, 0.74}));
    addShadow(*write(numberWords(_product.amount), {0.49, 0.09, 100, Font::BUTTONS, 0xFFFFFF, LEFT, COLUMN}));
    write({nounFor(_product.amount, "UI_Offers_Coins")}, {0.56, 0.08, 60, Font::BUTTONS, 0xFFFFFF, LEFT, COLUMN});
    addShadow(*write({toText(BOOSTERS)}, {0.49, 0.09, 100, Font::BUTTONS, 0xFFFFFF, RIGHT, COLUMN}));
    write({nounFor(BOOSTERS, "UI_Countdown_boosters")}, {0.56, 0.08, 60, Font::BUTTONS, 0xFFFFFF, RIGHT, COLUMN});
    writeInOneLine({"UI_Offers_ForOnly"}, {0.57, 0.1, 70, Font::BUTTONS, 0xFFFFFF, 0.412, 0.176});
    addShadow(*writeInOneLine({shownPrice(_product)}, {0.62, 0.15, 88, Font::BUTTONS, 0xFFFFFF, 0.42, 0.16}));
    // Lowered by the same share as the button's face in addPieces(), to 0.771 of the height, so
    // words and button stay together.
    writeOnButton({"UI_Offers_BuyCoins"}, {0.745 + BUNDLE_LOWER, 0.12, 90, Font::BUTTONS, 0xFFFFFF, 0.3, 0.4});
}

void OfferWindow::writeBetterPackage() {
    const std::string coins = text("UI_Offers_Coins");
    // The catalogue marks the stressed words with <B>; here they get a colour instead. Opening and
    // closing tags are replaced as a pair, or the markup would not match.
    std::string better = replaceAll(text("UI_Offers_Title_payment_cancel_title2"), "<B>", "<FONT COLOR='#FFA300'>");
    better = replaceAll(better, "</B>", "</FONT>");
    write({"UI_Offers_Title_payment_cancel_title1<br>" + better}, {0, 0.278, 60, Font::BUTTONS, 0xFFFFFF, 0.14, 0.72});
    constexpr double LEFT = 0.29, WIDTH = 0.42;
    const int old = static_cast<int>(_line.oldAmount);
    // Without an earlier amount there is nothing to compare with, so both the crossed-out line and
    // the gain below are left out.
    if (old > 0) {
        const auto before = write({"UI_Inbox_CreditAmount", {{"[amount]", old}}},
                                  {0.33, 0.075, 68, Font::LABELS, 0xFFFFFF, LEFT, WIDTH});
        const Rect words = before->boundsInParent();
        // The label's box is wider than its words, so the length of the stroke comes from the text
        // itself, with 10 units over at either end, and only its middle comes from the box.
        const auto line = std::make_shared<ColourBox>(Size{before->textBounds().width + 20 * _unit, 6 * _unit},
                                                      Colour{0xFFFFFF, 0.9});
        put(line, *art(), {.centre = words.centre().x, .middle = words.centre().y});
    }
    write({"UI_Inbox_CreditAmount", {{"[amount]", _product.amount}}},
          {0.387, 0.08, 72, Font::BUTTONS, 0xFFFFFF, LEFT, WIDTH});
    // An old amount of 3000 and a new one of 5000 announce a gain of 2000. A package that is no
    // larger than before announces none.
    if (const int gain = _product.amount - old; old > 0 && gain > 0)
        write(
            {replaceAll(text("UI_Offers_Title_payment_cancel_youEarn"), "[credits_name]", coins), {{"[amount]", gain}}},
            {0.69, 0.07, 48, Font::REGULAR, 0xFFFFFF, LEFT, WIDTH});
    writeOnButton({"UI_Offers_Title_payment_cancel_only", {{"[price]", _product.storePrice, ""}}},
                  {0.825, 0.12, 90, Font::BUTTONS, 0xFFFFFF, 0.5, 0.415});
}

void OfferWindow::addTimeLeft() {
    // When the time runs out the window closes at once, without the question that onClose() asks.
    const Callback<> over(this, &Popup::close);
    const bool isAlone = _look.isAfterCancel();  // beside a clock that is drawn
    const TextStyle style{.width = (isAlone ? 0.161 : 0.15) * _size.width,
                          .height = 0.12 * _size.height,
                          .font = Font::BUTTONS,
                          .size = (isAlone ? 80 : 52) * _unit,
                          .align = isAlone ? Align::Centre : Align::Right,
                          .shrinks = true};
    _timeLeft = std::make_shared<Countdown>(style, _secondsLeft, isAlone ? Countdown::Minutes : Countdown::Clock, over);
    if (isAlone) return put(_timeLeft, *art(), {.left = 0.137 * _size.width, .top = 0.83 * _size.height});
    // Clock and words sit side by side near the lower edge, at 0.5 + 532 / 1152, about 0.96 of the
    // height. The clock reaches from 0.495 to 0.645 of the width and the words from 0.355 to
    // 0.495, so they meet without overlap and are centred as a pair.
    const double middle = 0.5 * _size.height + 532.0 / 1152 * _size.height;
    put(_timeLeft, *art(), {.right = 0.645 * _size.width, .middle = middle});
    const auto words = Label::make({.width = 0.14 * _size.width,
                                    .height = 0.06 * _size.height,
                                    .font = Font::LABELS,
                                    .size = 46 * _unit,
                                    .shrinks = true},
                                   {"UI_Offers_EndIn"});
    put(words, *art(), {.left = 0.355 * _size.width, .middle = middle});
}

// What the player does.

/// Below the buttons, for fingers that miss them.
void OfferWindow::addTouches() {
    struct Area {
        const char* name;
        Rect box;  // fractions of the picture
        void (OfferWindow::*act)();
    };
    // The order is from bottom to top: the buying area covers the whole picture, and the smaller
    // ones must be added after it to get their touches. The one for boosters is skipped unless the
    // offer is a bundle.
    const Area areas[] = {{"buy", {0, 0, 1, 1}, &OfferWindow::onBuy},  // wherever it is touched
                          {"boosters", {0.605, 0.27, 0.1, 0.1}, &OfferWindow::onBoosters},
                          {"close", {0.8, 0, 0.2, 0.2}, &OfferWindow::onClose}};
    for (const Area& area : areas) {
        if (area.act == &OfferWindow::onBoosters && !_look.isBundle()) continue;
        const bool buys = area.act == &OfferWindow::onBuy;
        const auto button =
            makeTouchArea({area.box.width * _size.width, area.box.height * _size.height}, {this, area.act},
                          {.acts = buys ? ButtonOptions::OnRelease : ButtonOptions::AtOnce, .costs = buys});
        button->setName(area.name);
        button->setPosition({area.box.x * _size.width, area.box.y * _size.height});
        art()->add(button);
    }
}

/// A slow finger may have been on its way to another package.
void OfferWindow::onBuy() {
    constexpr double READ = 1.5;  // seconds; nobody has read an offer sooner
    // This holds only for an offer that came while the player was reading prices. Shown at 10
    // seconds, it ignores a touch at 11.2 and takes one at 11.5.
    if (_isOverPrices && time().now() < _shownAt + READ) return;
    ScreenEffects::instance().activatePreloaderEFfect();
    // A second touch within the delay restarts the timer, so impatient taps lead to one purchase.
    time().restart(0.2, this, &OfferWindow::buy);  // the effect is seen before the store covers it
}

void OfferWindow::buy() {
    generalView().onPurchseProductClicked(_product.storeId);
}

void OfferWindow::onBoosters() {
    // The message stands on the stage and not inside this window, so onClosed() has to close it by
    // its name. The replacement removes a backslash followed by the letter n, as the catalogue
    // writes it, not a real line break.
    WindowsManager::i().setupGeneralWindow({.name = ABOUT_BOOSTERS,
                                            .words = {replaceAll(text("UI_Inbox_whatIsBooster"), "\\n", "")},
                                            .ok = Message::Button{},
                                            .darkness = DARK},
                                           WindowsManager::Where::Stage);
}

/// The better package ends within minutes: the player is asked first, and its clock stands still meanwhile.
void OfferWindow::onClose() {
    if (!_look.isAfterCancel()) return close();
    // If the clock ran on, it could close the offer under the open question. Showing the offer
    // again or leaving the question unanswered leads to goOn(); the cancel button closes the
    // offer.
    if (_timeLeft) _timeLeft->stop();
    WindowsManager::i().setupGeneralWindow(
        {.name = QUESTION,
         .words = {"UI_Offers_Title_payment_cancel_areSure"},
         .ok = {{.key = "UI_Offers_Title_payment_cancel_showAgain", .answer = {this, &OfferWindow::goOn}}},
         .cancel = {{.answer = {this, &Popup::close}}},
         .unanswered = {this, &OfferWindow::goOn},
         .darkness = DARK},
        WindowsManager::Where::Stage);
}

void OfferWindow::goOn() {
    if (_timeLeft) _timeLeft->goOn();
}

void OfferWindow::giveWay() {
    // Set before close(), because onClosed() reads it to decide whether the base hears of the
    // closing.
    _isReplaced = true;
    close();
}

void OfferWindow::onClosed() {
    // Both messages stand on the stage and would outlast the offer they belong to. The effect that
    // onBuy() switched on ends here too, whether or not a purchase came of it.
    for (const char* window : {QUESTION, ABOUT_BOOSTERS}) WindowsManager::i().closeGeneralWindow(window);
    ScreenEffects::instance().activatePreloaderEFfect(false);
    if (!_isReplaced) HomeOffer::onClosed();
}

}  // namespace tilvora
