/*
 * Takes one offer banner at a time from the search for an offer to the event that tells its host
 * how it ended. showBanner() starts the search, onOffer() loads the module under a time limit, and
 * onLoaded() puts the part into the holder and listens to it. A set _holder means that a banner is
 * wanted; end() needs it and remove() clears it, so a banner's end is reported once at most. The
 * bundle reminder has a search and a loader of its own beside this. init() has to come first, as
 * the banner is given the player stored there.
 */
#include "game/page/OfferBannerManager.h"

#include "base/Loose.h"
#include "base/Time.h"
#include "device/Touches.h"
#include "framework/Labels.h"
#include "framework/Logger.h"
#include "logic/page/ContainerManager.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

OfferBannerManager::OfferBannerManager() : Single("OfferBannerManager") {
    _offers.listen(BannerOffers::FOUND, this, &OfferBannerManager::onOffer);
    _offers.listen(BannerOffers::REFUSED, this, &OfferBannerManager::onRefused);
    // Refusals of this search are not listened to: without a bundle there is just no reminder.
    _bundles.listen(BannerOffers::FOUND, this, &OfferBannerManager::onBundle);
    SafeLoaderInfo& info = _loader.contentLoaderInfo;
    info.listen(SafeLoaderInfo::COMPLETE, this, &OfferBannerManager::onLoaded);
    info.listen(SafeLoaderInfo::IO_ERROR, this, &OfferBannerManager::onInputError);
    info.listen(SafeLoaderInfo::SECURITY_ERROR, this, &OfferBannerManager::onSecurityError);
    _teaser.listen(BundleTeaser::CLICKED, this, &OfferBannerManager::onTeaser);
    PurchasingManager::instance().storePurchases.listen(StorePurchases::PAID, this, &OfferBannerManager::onPaid);
    _offers.listen(BannerOffers::PLAYER_LEFT, this, &OfferBannerManager::forgetPlayer);
    ContainerManager& page = ContainerManager::instance();
    page.listen(ContainerManager::REQUEST_SENT, this, &OfferBannerManager::onRequestSend);
    page.listen(ContainerManager::REQUEST_CANCELLED, this, &OfferBannerManager::onRequestCancel);
}

void OfferBannerManager::init(const OfferBannerPart::Player& player, double loadingTimeout) {
    _player = player;
    _loadingTimeout = loadingTimeout;
}

void OfferBannerManager::googleTrack(const std::string& label) {
    send(GOOGLE_ANALYTICS_EVENT, std::string(label));
    track(label, LabelFrom::Ui);
}

// Which offer.

void OfferBannerManager::showBanner(const BannerUser& user, const NodePtr& holder, const std::string& address) {
    // A bundle's banner leaves the record alone, so the offer made in the game still holds for
    // orders by another way.
    if (user.mode != MODE_BUNDLE) _currentBannerInfo.clear();
    if (user.applicationSite.empty()) return Logger::instance().sendLog("no_appSite", user.selfUserId);
    // The banner before goes without an event. This must precede the new _holder, which remove()
    // would clear.
    remove();
    _address = address;
    _user = user;
    _holder = holder;
    _offers.find(user);
}

void OfferBannerManager::onOffer(CommunityUserOfferPopup& offer) {
    _offer = offer;
    // Kept for checkBundleActivity(), which recognises the purchase by its coins.
    if (_user.mode == MODE_BUNDLE && !offer.offers.empty())
        _bundleAmount = static_cast<int>(offer.offers.front().amount);
    _loader.load(_address);
    // The limit is for the module alone; the time that the search took doesn't count.
    time().after(_loadingTimeout, this, &OfferBannerManager::onTimeout);
}

void OfferBannerManager::onRefused(BannerOffers::Refused& refused) {
    switch (refused.why) {
        case BannerVerdict::Plasma:
            googleTrack("offer_banner_" + _user.applicationSite + "_" + toText(refused.popupId) + "_open");
            return end(OPEN_PLASMA);
        case BannerVerdict::NoBanner: return end(NO_BANNER);
        // The host hears the same as when a banner was closed, so it can go on in the same way.
        default: return end(BANNER_CLOSE);
    }
}

// Ends whatever stage the banner is in, search, load or display, and tells nobody. Where the host
// must hear of it, end() is the way.
void OfferBannerManager::remove() {
    ContainerManager::instance().isStartBannerShown = false;
    time().cancel(this, &OfferBannerManager::onTimeout);
    _offers.stop();
    _loader.unload();
    _holder.reset();
}

/// From a banner that stayed, the next player would pay for coins of the last one.
void OfferBannerManager::forgetPlayer() {
    _bundles.stop();
    _teaser.remove();
    _currentBannerInfo.clear();
    userBalance = NOT_KNOWN;
    end(BANNER_CLOSE);
}

void OfferBannerManager::end(const EventType<>& why) {
    if (!_holder) return;  // its host knows already
    // Clearing comes before the event: a host may answer it with showBanner(), and a later
    // remove() would take that new banner away.
    remove();
    send(why);
}

// The banner.

std::shared_ptr<OfferBannerPart> OfferBannerManager::banner() const {
    return std::dynamic_pointer_cast<OfferBannerPart>(_loader.content());
}

void OfferBannerManager::onLoaded() {
    const auto shown = banner();
    if (!shown) return onSecurityError();  // the file is for another part
    time().cancel(this, &OfferBannerManager::onTimeout);
    // The listeners are set before init(), because a banner can close while it is being
    // initialised and its host must still hear of it.
    shown->listen(OfferBannerEvent::BANNER_OPENED, this, &OfferBannerManager::onOpened);
    shown->listen(OfferBannerEvent::CLOSE, this, &OfferBannerManager::onClosed);
    shown->listen(OfferBannerEvent::BANNER_CLICKED, this, &OfferBannerManager::onClicked);
    shown->listen(OfferBannerEvent::PRELOADER_BANNER_CLICKED, this, &OfferBannerManager::onClicked);
    shown->listen(OfferBannerEvent::SHOW_PLASMA, this, &OfferBannerManager::onPlasma);
    shown->listen(OfferBannerEvent::NO_BANNER, this, &OfferBannerManager::onNoBanner);
    if (_holder->isDestroyed()) return end(BANNER_CLOSE);  // its screen has gone meanwhile
    _holder->add(shown);
    // Also before init(): if the banner closes in there, remove() sets this back to false, and
    // setting it afterwards would leave it true with no banner.
    ContainerManager::instance().isStartBannerShown = _user.mode == MODE_PRELOADER;
    shown->init(_player, _user, _offer);
    if (shown->isDestroyed()) return;  // it has closed at once
    touch().changed(*shown);
    // A balance that came before the banner is handed over now. Both -1 and NOT_KNOWN, which is
    // -100, are held back.
    if (_user.mode == MODE_PRELOADER && userBalance > -1) shown->updateUserBalance(userBalance);
}

void OfferBannerManager::onLoadFailed(const std::string& kind) {
    constexpr int NOBODY = 1;
    // A user id of 0 is logged as 1.
    Logger::instance().sendLog("OfferBannerLoad_" + kind + "_Error", _user.selfUserId ? _user.selfUserId : NOBODY);
    end(BANNER_CLOSE);  // one that comes later isn't shown any more
}

void OfferBannerManager::updateUserBalance(int balance) {
    // In other modes the balance isn't even stored.
    if (_user.mode != MODE_PRELOADER) return;
    userBalance = balance;
    if (const auto shown = banner(); shown && balance > -1) shown->updateUserBalance(balance);
}

void OfferBannerManager::onRequestCancel() const {
    if (const auto shown = banner(); shown && _user.mode == MODE_PRELOADER) shown->onRequestCancel();
}

void OfferBannerManager::onRequestSend() const {
    if (const auto shown = banner(); shown && _user.mode == MODE_PRELOADER) shown->onRequestSend();
}

std::string OfferBannerManager::bundleLabel(int popupId, const std::string& event) const {
    // For popup 81 and "open" the label is "bundle_banner_", the site, then "_81_open".
    return "bundle_banner_" + _user.applicationSite + "_" + toText(popupId) + "_" + event;
}

void OfferBannerManager::onOpened() {
    const bool hasDiscount = !_offer.offers.empty() && _offer.offers.front().discount > 0;
    if (hasDiscount && _user.bannerLocation == LOCATION_GAME && _user.mode != MODE_BUNDLE) {
        constexpr int USUAL = 10;  // percent, with two of the offers
        const bool isUsual = _offer.popupId == 12 || _offer.popupId == 13;
        // With a discount of 25, popup 12 is recorded with 10 and popup 14 with 25.
        _currentBannerInfo = {{"orderInfo", orderInfo(_offer, _player.membershipID)},
                              {"discount", isUsual ? USUAL : static_cast<int>(_offer.offers.front().discount)},
                              {"gameType", static_cast<int>(_player.gameType)}};
    }
    // Sent after the record is filled, so that a listener can already read currentBannerInfo().
    send(BANNER_OPEN);
    if (_user.mode == MODE_BUNDLE) googleTrack(bundleLabel(_offer.popupId, "open"));
}

void OfferBannerManager::onClicked(BannerOrder& order) {
    if (!_holder) return;  // a banner that has gone orders nothing more
    const bool leadsAway = placeOrder(order, _offer, _user.applicationSite, _player.membershipID);
    if (_user.mode == MODE_BUNDLE) {
        googleTrack(bundleLabel(order.popupId, "buy_" + toText(order.amount) + "_" + toText(order.price)));
        // It was hidden when the player clicked it to see the bundle. Without a reminder this does
        // nothing.
        _teaser.setVisible(true);
    }
    // Before the game it stays until it is closed, or the player goes elsewhere to pay: then the game loads on.
    if (_user.mode != MODE_PRELOADER) return end(BANNER_CLICK);
    // Where the payment leads matters only before the game; in the other modes any click has ended
    // the banner by now.
    if (leadsAway) end(BANNER_CLOSE);
}

void OfferBannerManager::onClosed(OfferBannerEvent::Closed& closed) {
    // 0 is what Closed starts with and means that the balance hasn't changed.
    if (closed.newUserBalance > 0) userBalance = closed.newUserBalance;
    if (_user.mode == MODE_BUNDLE) {
        googleTrack(bundleLabel(_offer.popupId, "close"));
        _teaser.setVisible(true);
    }
    end(BANNER_CLOSE);
}

// Bundles.

void OfferBannerManager::showBundleTeaser(BannerUser user, const NodePtr& holder, const std::string& address) {
    // Only a reminder that stands counts here. One still loading is given up when the new one is
    // shown.
    if (_teaser.part()) return;
    _teaserHolder = holder;
    _teaserAddress = address;
    // The user is a copy, so the caller's own mode stays as it was.
    user.mode = MODE_BUNDLE;
    _bundles.find(user);
}

void OfferBannerManager::onBundle(CommunityUserOfferPopup& offer) {
    _teaser.show(_teaserHolder, _teaserAddress, offer);
}

void OfferBannerManager::onGameStart() const {
    if (const auto teaser = _teaser.part()) teaser->openSalePoster();
}

void OfferBannerManager::checkBundleActivity(int creditsAdded) {
    // With a bundle of 500 coins shown last, a purchase of 200 changes nothing and one of 500
    // forgets the bundle. -1 passes whatever was shown.
    if (creditsAdded != -1 && creditsAdded != _bundleAmount) return;
    BannerOffers::forgetBundle();
    _bundleAmount = -1;
}

void OfferBannerManager::onPaid(std::string& productId) {
    for (const char* bundle : {"mobile_offer_90", "mobile_offer_91", "mobile_offer_92"}) {
        // The product's name is proof enough, so no amount is compared.
        if (productId == bundle) checkBundleActivity();
    }
}

}  // namespace tilvora
