#pragma once

#include "game/page/OfferBannerPart.h"
#include "game/page/SafeLoader.h"

namespace tilvora {

/// Keeps the reminder of a bundle on the screen. It is out of sight while the player looks at the bundle itself.
class BundleTeaser : public Owner, public EventSource {
public:
    static constexpr EventType<> CLICKED{"bundleTeaserClicked"};

    BundleTeaser();

    void show(const NodePtr& holder, const std::string& address, const CommunityUserOfferPopup& bundle);
    std::shared_ptr<BundleTeaserPart> part() const;
    void setVisible(bool isVisible) const;
    void remove() { _loader.unload(); }

private:
    void onLoaded();
    void onClick();
    void onMinimize();

    SafeLoader _loader;
    NodePtr _holder;
    CommunityUserOfferPopup _bundle;
};

}  // namespace tilvora
