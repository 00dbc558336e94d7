/*
 * Loads the module of a bundle's reminder and puts it into the holder that show() was given.
 * show() only stores what the part will need and starts the load; onLoaded() connects the part's
 * events, adds it and fills it. The loader keeps the part, and part() asks it each time.
 */
#include "game/page/BundleTeaser.h"

#include "device/Touches.h"
#include "game/page/OfferBannerManager.h"

namespace tilvora {

BundleTeaser::BundleTeaser() {
    _loader.contentLoaderInfo.listen(SafeLoaderInfo::COMPLETE, this, &BundleTeaser::onLoaded);
}

std::shared_ptr<BundleTeaserPart> BundleTeaser::part() const {
    return std::dynamic_pointer_cast<BundleTeaserPart>(_loader.content());
}

void BundleTeaser::setVisible(bool isVisible) const {
    if (const auto teaser = part()) teaser->setVisible(isVisible);
}

void BundleTeaser::show(const NodePtr& holder, const std::string& address, const CommunityUserOfferPopup& bundle) {
    _holder = holder;
    _bundle = bundle;
    _loader.load(address);
}

void BundleTeaser::onLoaded() {
    const auto teaser = part();
    if (!teaser || _holder->isDestroyed()) return remove();  // the file is for another part, or its screen has gone
    teaser->listen(BundleTeaserEvent::CLICK, this, &BundleTeaser::onClick);
    teaser->listen(BundleTeaserEvent::MINIMIZE, this, &BundleTeaser::onMinimize);
    teaser->listen(BundleTeaserEvent::CLOSE, this, &BundleTeaser::remove);
    _holder->add(teaser);
    constexpr int SMALLEST = 80;  // bundle of three
    const int amount = _bundle.offers.empty() ? 0 : static_cast<int>(_bundle.offers.front().amount);
    // Popups 80, 81 and 82 become the kinds 1, 2 and 3. Without offers the amount is 0.
    teaser->init(_bundle.popupId - SMALLEST + 1, amount, _bundle.timeLeft);
    touch().changed(*teaser);
    OfferBannerManager::instance().googleTrack("bundleTeaser_show");
}

void BundleTeaser::onClick() {
    OfferBannerManager::instance().googleTrack("bundleTeaser_click");
    send(CLICKED);
    // Only hidden, not unloaded: OfferBannerManager shows it again after a purchase click or when
    // the bundle's banner closes.
    setVisible(false);
}

void BundleTeaser::onMinimize() {
    OfferBannerManager::instance().googleTrack("bundleTeaser_minimize");
}

}  // namespace tilvora
