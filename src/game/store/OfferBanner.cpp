/*
 * Shows an offer as plain text with one button to close it and one to buy. showBanner clears the
 * previous banner, keeps a copy of the offer and builds the panel from it; for some offers tick
 * then counts down once a second. Every way out goes through close, which drops the banner, the
 * offer and the timer together.
 */
#include "game/store/OfferBanner.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Loose.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Button.h"
#include "device/Markup.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/Touches.h"
#include "game/windows/GeneralView.h"
#include "ui/pieces/Countdown.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

// These get the title "Bundle Offer". Each of them stands in `TIMED` as well, which decides about
// the countdown.
constexpr std::array BUNDLES = {80, 81, 82};
constexpr std::array TIMED = {70, 71, 57, 58, 80, 81, 82};

// A cap on the time left: 31,536,000 seconds still fit the int that the countdown is written from.
constexpr double A_YEAR = 365 * 24 * 3600;  // seconds
constexpr Colour PAPER{0xD3D3D3}, CLOSE{0xFF0000}, BUY{0x006400};
constexpr uint32_t INK = 0x333333;

/// The service writes a sign as it is, or as the numbers of its letters, sometimes escaped twice: "&amp;#8364;".
std::string signOf(const CommunityOfferLine& line) {
    // A sign without "#" is plain text and is escaped, because the field reads markup. Otherwise
    // each letter is built anew from its number, and pieces that don't begin with "&#" are left
    // out.
    if (!contains(line.symbole, "#")) return escapeMarkup(line.symbole);
    std::string sign;
    for (const std::string& letter : split(replaceAll(line.symbole, "amp;", ""), ";"))
        if (letter.starts_with("&#")) sign += "&#" + toText(toInt(letter.substr(2))) + ";";
    return sign;
}

// The buttons carry no words; their colour tells them apart.
std::shared_ptr<Button> control(Size size, Colour colour, Callback<> press, const ButtonOptions& options = {}) {
    const auto button = std::make_shared<Button>(std::move(press), options);
    button->add(std::make_shared<BorderBox>(size, colour, BorderBox::Border{2, INK}));
    return button;
}

}  // namespace

void OfferBanner::showBanner(const NodePtr& holder, const CommunityUserOfferPopup& offer) {
    close();
    // Comes before the text is made, since words() reads this copy.
    _offer = offer;
    _banner = std::make_shared<Node>();
    holder->add(_banner);
    const Size size{std::floor(stage().width() / 1.5), std::floor(stage().height() * 0.75)};
    _banner->add(std::make_shared<ColourBox>(size, PAPER));
    _banner->setPosition({(stage().width() - size.width) / 2, (stage().height() - size.height) / 2});

    const auto text = TextField::make({.width = size.width,
                                       .height = size.height - 200,
                                       .font = Font::FIGURES,
                                       .size = 100,
                                       .colour = INK,
                                       .align = Align::Centre,
                                       .vertical = Vertical::Top,
                                       .shrinks = true,
                                       .readsMarkup = true},
                                      words());
    text->setFilter(Filter().glow(0xFFFFFF));
    _banner->add(text);
    put(control({100, 100}, CLOSE, {this, &OfferBanner::close}), *_banner, {.right = size.width, .top = 0});
    put(control({400, 100}, BUY, {this, &OfferBanner::buy}, {.costs = true}), *_banner,
        {.centre = size.width / 2, .bottom = size.height});
    touch().changed(*_banner);

    // Other offers have no countdown and stay until they are closed or replaced.
    if (std::ranges::find(TIMED, offer.popupId) == TIMED.end()) return;
    _countdown = TextField::make(
        {.width = size.width, .height = 100, .font = Font::FIGURES, .size = 50, .colour = INK, .align = Align::Centre});
    // On a stage 1440 high the panel has 1080, so the field starts at 880 at the lowest and ends
    // at 980, where the button begins.
    _countdown->setPosition({0, std::min(text->textBounds().bottom() + 50, size.height - 200)});  // not on the button
    _banner->add(_countdown);
    // From milliseconds to whole seconds: 90,500 becomes 90.
    _timeLeft = std::trunc(std::min(offer.timeLeft / 1000, A_YEAR));
    tick();
}

std::string OfferBanner::words() const {
    // Just the first line is shown. With none, a default one fills the text.
    const CommunityOfferLine line = _offer.offers.empty() ? CommunityOfferLine{} : _offer.offers.front();
    const bool isBundle = std::ranges::find(BUNDLES, _offer.popupId) != BUNDLES.end();
    return std::string(isBundle ? "Bundle Offer: " : "Offer: ") + "<br>ID: " + toText(_offer.popupId) +
           "<br>Credits amount: " + toText(line.amount) + "<br>Price: " + signOf(line) + toText(line.price) + " " +
           escapeMarkup(line.currencyCode) + "<br>Discount: " + toText(line.discount) + "<br>";
}

void OfferBanner::tick() {
    // Its screen has gone, or the offer has ended or has no time.
    if (_banner->isDestroyed() || !(_timeLeft >= 0)) return close();
    // Shows the number and then lowers it, so 0 is still seen for a second before the next tick
    // closes the banner.
    _countdown->setText("Time left: " + Countdown::written(static_cast<int>(_timeLeft--), Countdown::Hours));
    time().after(1, this, &OfferBanner::tick);
}

void OfferBanner::buy() {
    // close() empties `_offer`, so the copy has to be taken first.
    const CommunityUserOfferPopup offer = _offer;
    close();
    generalView().offerBannerBuy(offer);
}

void OfferBanner::close() {
    // May be called with no banner up, as showBanner does at its start.
    if (_banner) _banner->destroy();
    _banner.reset();
    _countdown.reset();
    _offer = {};
    time().cancel(this);
}

}  // namespace tilvora
