/*
 * Shows the coin store: up to six items in a row, paid packages first and then a free reward for
 * watching a video. The window's width and art follow from the number of items and are settled in
 * the constructor; build() then places the items around the middle, working in units of the design
 * that _unit turns into stage measures. A touched package goes through onPackage() to buy() after
 * a short delay, and a payment closes the window. When the packages change, the window is replaced
 * by a new one. _isLeft records whether the player walked away, which onClosed() passes on.
 */
#include "game/store/PaymentsWindow.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Shapes.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/layers/ScreenEffects.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/StoreEvents.h"
#include "logic/store/PurchasingManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr const char* REWARD = "reward_item";
constexpr int MOST_ITEMS = 6;  // there are as many pictures

// Of the design.
constexpr double HEIGHT = 1260;
constexpr double NARROWEST = 1420;  // has room for the title and, beside it, for closing
constexpr double MARGIN = 59;
constexpr Size ITEM{322, 850};
constexpr double ITEM_TOP = 330;

// The reward counts as one more item: four packages and a reward make five. Six packages and a
// reward are cut to six, just as build() cuts its list, and the two must agree or the width and
// pictures would not fit the items.
int itemsIn(const CoinStore& store) {
    return std::min(MOST_ITEMS, static_cast<int>(store.packages.size()) + (store.reward > 0));
}

double gapIn(const CoinStore& store) {
    return itemsIn(store) == 5 ? 50 : 30;
}

double widthFor(const CoinStore& store) {
    // There is one gap fewer than there are items, hence the subtraction. Five items need 5 * 372
    // - 50 + 118 = 1928 and six need 2200, while three would need 1144 and get the 1420 of
    // NARROWEST.
    return std::max(NARROWEST, itemsIn(store) * (ITEM.width + gapIn(store)) - gapIn(store) + 2 * MARGIN);
}

std::string pictureOf(int place) {
    return "obj_Store_Coins_" + std::to_string(place);
}

PopupLook lookHere() {
    constexpr double NARROW = 1.58;  // on such a screen the width decides
    // A 4:3 screen, at 1.33, counts as narrow; a 16:9 one, at 1.78, does not and goes by the
    // height alone.
    const bool isNarrow = SizeManager::i().device_W_H_rate() <= NARROW;
    return {.height = 0.875, .width = isNarrow ? 0.96 : 0, .unseen = PopupLook::Leave};
}

std::vector<ArtPiece::Row> artFor(const CoinStore& store) {
    std::vector<ArtPiece::Row> rows = {{"obj_Store_Window", "window"},   {"obj_Store_Title", "title"},
                                       {"obj_Store_Item", "item"},       {"obj_Store_Button", "button"},
                                       {"obj_Store_Sticker", "sticker"}, {"obj_Store_Label", "label"}};
    // Places count from 1, and addItem() asks for the same names, so a picture is loaded for each
    // item that will be shown and no more.
    for (int place = 1; place <= itemsIn(store); ++place) rows.push_back({pictureOf(place), pictureOf(place)});
    return rows;
}

/// On two lines, the second in white.
std::string promise() {
    return replaceFirst(text("UI_Payments_Reward"), "<BR>", "<BR><FONT COLOR='#FFFFFF'>") + "</FONT>";
}

}  // namespace

PaymentsWindow::PaymentsWindow(CoinStore store)
    : Popup("paymentsWindow", artFor(store), lookHere()), _store(std::move(store)), _width(widthFor(_store)) {
    // Also a payment that somebody approves long after.
    PurchasingManager& purchases = PurchasingManager::instance();
    // Any payment closes the window, whichever package it was for. This way _isLeft stays false,
    // so a player who has paid is not reported as leaving.
    purchases.storePurchases.listen(StorePurchases::PAID, this, &PaymentsWindow::close);
    purchases.products.listen(ProductCatalogue::PACKAGES_CHANGED, this, &PaymentsWindow::openAnew);
}

void PaymentsWindow::drawArt(ArtPiece& art) {
    Popup::drawArt(art);
    // The ground alone is widened to the computed width, in units of the design, since the art is
    // not yet scaled to the stage here.
    art.symbol("window").child("ground").setWidth(_width);
}

void PaymentsWindow::build() {
    generalView().sendAnalytics("paymentsWindow_open");
    // Art that is 630 high on the stage gives a unit of 0.5. It must be known before the first
    // piece is placed.
    _unit = art()->ownBounds().height / HEIGHT;
    addTitle();
    std::vector<Item> items;
    for (const MobileProduct& product : _store.packages) items.push_back({product});
    if (_store.reward > 0) items.push_back({.product = {.name = REWARD}, .isFree = true});
    // The reward was added last, so it is the first to go when there are already six packages.
    if (items.size() > MOST_ITEMS) items.resize(MOST_ITEMS);
    const double step = ITEM.width + gapIn(_store);
    for (size_t i = 0; i < items.size(); ++i)
        addItem(items[i], static_cast<int>(i) + 1, (static_cast<double>(i) - (items.size() - 1) / 2.0) * step);
    // Done after the loop, when the labels have been gathered. Either list may be empty: no paid
    // packages, or nothing discounted or free.
    if (!_prices.empty()) writeAlike(_prices);
    if (!_labels.empty()) writeAlike(_labels);

    // The touch area is larger than a drawn cross needs to be, and is added after the items so
    // that it lies above them.
    const double corner = 220 * _unit;
    const auto close = makeTouchArea({corner, corner}, {this, &PaymentsWindow::leave}, {.acts = ButtonOptions::AtOnce});
    close->setName("close");
    put(close, *art(), {.right = (_width - 27) * _unit, .top = 27 * _unit});
    _doubleTap.emplace(art(), Gesture::DoubleTap, this, &PaymentsWindow::onDoubleTap);
}

// Pieces.

void PaymentsWindow::addPiece(const NodePtr& piece, Point place, Node& parent) {
    parent.add(piece);
    piece->setPosition({place.x * _unit, place.y * _unit});
}

std::shared_ptr<Label> PaymentsWindow::write(const Box& box, const Label::Words& words, TextStyle style, Node& parent) {
    // Callers give font, colour and a size in units; the rest is set here on a copy. The box is
    // placed by its middle, not by its corner.
    style.width = box.width * _unit;
    style.height = box.height * _unit;
    style.size *= _unit;
    style.align = Align::Centre;
    style.shrinks = true;
    const auto label = Label::make(style, words);
    put(label, parent, {.centre = box.x * _unit, .middle = box.y * _unit});
    return label;
}

void PaymentsWindow::addTitle() {
    const NodePtr title = make("title");
    addPiece(title, {_width / 2, 102}, *art());
    addShadow(*write({0, 8, 840, 120}, {"UI_AddCredits"}, {.font = Font::BUTTONS, .size = 104}, *title));
}

void PaymentsWindow::addItem(const Item& item, int place, double x) {
    const auto button =
        item.isFree ? std::make_shared<Button>(Callback<>(this, &PaymentsWindow::onReward),
                                               ButtonOptions{.acts = ButtonOptions::AtOnce})
                    : std::make_shared<Button>(Callback<>(this, &PaymentsWindow::onPackage, item.product.storeId),
                                               ButtonOptions{.costs = true});
    // onDoubleTap() finds out by this name whether a package was touched, so it has to stay the
    // product's name.
    button->setName(item.product.name);
    // The button's origin is the middle of the item, at 330 + 850 / 2 = 755 from the top. Pieces
    // on it therefore count from there, with the upper edge at -425.
    addPiece(button, {_width / 2 + x, ITEM_TOP + ITEM.height / 2}, *art());

    const Point corner{-ITEM.width / 2, -ITEM.height / 2};
    addPiece(make("item", {item.isDiscounted() ? "stop_raster_discounted" : "stop_raster_plain"}), corner, *button);
    addPiece(make(pictureOf(place)), {0, 0}, *button);
    addPiece(make("button", {item.isFree ? "stop_raster_watch" : "stop_raster_buy"}), {-143, 251}, *button);
    const Label::Words price{item.isFree ? "UI_Payments_Watch" : withoutDirectionMarks(item.product.storePrice)};
    const auto words = write({0, 313, 256, 96}, price, {.font = Font::BUTTONS, .size = 64}, *button);
    addShadow(*words);
    // The word on the free item is kept out of the list, so its length has no bearing on the
    // prices.
    if (!item.isFree) _prices.push_back(words);
    writeAmount(item, *button);
    if (item.isDiscounted()) addDiscount(item, place, *button);
    if (!item.isFree) return;
    addPiece(make("label", {"stop_raster_free"}), {0, -ITEM.height / 2}, *button);
    _labels.push_back(
        write({0, -427, 286, 64}, {"UI_Payments_Free"}, {.font = Font::BOLD, .size = 46, .colour = 0x1746A2}, *button));
}

void PaymentsWindow::writeAmount(const Item& item, Node& parent) {
    if (item.isFree) {
        write({0, -299, 290, 160}, {promise(), {{"[amount]", _store.reward}}},
              {.font = Font::FIGURES, .size = 58, .colour = 0xFFE873, .readsMarkup = true}, parent);
        return;
    }
    const bool hasOld = item.product.oldAmount > 0;
    // The amount moves up by 26 units when an old one has to fit below it.
    write({0, hasOld ? -342.0 : -316.0, 290, 110}, numberWords(item.product.amount),
          {.font = Font::FIGURES, .size = 100, .colour = item.isDiscounted() ? 0xFFFFFFu : 0xFFE873u}, parent);
    if (!hasOld) return;
    const auto old = write({0, -252, 290, 64}, numberWords(item.product.oldAmount),
                           {.font = Font::FIGURES, .size = 54, .colour = 0xB9A6F5}, parent);
    // The stroke follows the width of the text as written, with 12 units over at either side,
    // since the label's box is wider.
    const double width = old->textBounds().width + 24 * _unit;
    const auto line = std::make_shared<ColourBox>(Size{width, 5 * _unit}, Colour{0xFFFFFF});
    put(line, parent, {.centre = 0, .middle = -250 * _unit});
}

void PaymentsWindow::addDiscount(const Item& item, int place, Node& parent) {
    constexpr int FIRST_BEST = 5;  // from there on nothing is cheaper
    addPiece(make("label", {"stop_raster_discount"}), {0, -ITEM.height / 2}, parent);
    // Places 1 to 4 get the first wording, 5 and 6 the second. It goes by position alone, so it
    // relies on the order of the packages.
    _labels.push_back(write({0, -427, 286, 64}, {place < FIRST_BEST ? "UI_Payments1" : "UI_Payments2"},
                            {.font = Font::BOLD, .size = 46, .colour = 0x5A2A00}, parent));
    const NodePtr sticker = make("sticker");
    addPiece(sticker, {104, -165}, parent);
    write({0, -18, 112, 50}, percentWords(item.product.percentage), {.font = Font::BOLD, .size = 46}, *sticker);
    write({0, 22, 88, 40}, {"UI_Offers_More"}, {.font = Font::BOLD, .size = 36}, *sticker);
}

/// What stands over the store comes first: a question, a better offer, a payment that has begun.
void PaymentsWindow::openAnew() {
    // While something lies above, it looks again every 0.3 seconds; restarting the one timer keeps
    // several changes from opening several windows. Width and art are fixed at construction, so
    // new packages need a new window, which reads the store afresh.
    if (parent()->children().back().get() != this) return time().restart(0.3, this, &PaymentsWindow::openAnew);
    close();
    openWindow("paymentsWindow", CoinStore::open());
}

// What the player does.

void PaymentsWindow::onPackage(const std::string& id) {
    // A touch on another package during the delay is dropped, so the product bought is the one
    // touched first.
    if (time().isArmed(this, &PaymentsWindow::buy)) return;  // the first touch counts
    ScreenEffects::instance().activatePreloaderEFfect();
    time().after(0.2, this, &PaymentsWindow::buy, id);  // the effect is seen before the store covers it
}

void PaymentsWindow::buy(const std::string& id) {
    generalView().onPurchseProductClicked(id);
}

void PaymentsWindow::onReward() {
    // Closes without setting _isLeft: a player who goes to watch the video is not reported as
    // leaving.
    close();
    generalView().playRewardVideo();
}

/// A double tap beside the packages closes the store; on a package it buys, as one tap does.
void PaymentsWindow::onDoubleTap(const Touch& touch) {
    const auto isTapped = [&](const MobileProduct& product) { return touch.isOn(product.name); };
    if (std::ranges::none_of(_store.packages, isTapped)) leave();
}

void PaymentsWindow::leave() {
    // Must come before close(), because onClosed() reads it. The closing area and the double tap
    // come through here; payment, reward and reopening do not.
    _isLeft = true;
    close();
}

/// Players who leave without a purchase may get an offer.
void PaymentsWindow::onClosed() {
    // Ends the effect that onPackage() switched on, in case the window closes after a package was
    // touched.
    ScreenEffects::instance().activatePreloaderEFfect(false);
    generalView().send(GeneralViewEvent::ON_PAYMENT_CLOSED, {.needToTrigger = _isLeft});
}

}  // namespace tilvora
