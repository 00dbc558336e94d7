#pragma once

#include <string>

#include "base/Events.h"
#include "device/Node.h"
#include "logic/page/BannerOrders.h"

namespace tilvora {

/// What a banner says to its manager.
namespace OfferBannerEvent {
inline constexpr EventType<> BANNER_OPENED{"bannerOpened"};
struct Closed {
    int newUserBalance = 0;  // when the player has got coins there
};
inline constexpr EventType<Closed> CLOSE{"closeBanner"};
inline constexpr EventType<BannerOrder> BANNER_CLICKED{"bannerClicked"};
inline constexpr EventType<BannerOrder> PRELOADER_BANNER_CLICKED{"preloaderBannerClicked"};
inline constexpr EventType<> SHOW_PLASMA{"showPlasmaBanner"};
inline constexpr EventType<> NO_BANNER{"noBannerToShow"};
}  // namespace OfferBannerEvent

/// An offer banner, as a module brings it. It sends the events above.
class OfferBannerPart : public Node, public EventSource {
public:
    struct Player {
        std::string language, membershipID;
        unsigned gameType = 0;
    };
    virtual void init(const Player& player, const BannerUser& user, const CommunityUserOfferPopup& offer) = 0;
    virtual void updateUserBalance(int /*balance*/) {}
    // The page's dialog for requests to friends has ended.
    virtual void onRequestCancel() {}
    virtual void onRequestSend() {}
};

/// What the reminder of a bundle says.
namespace BundleTeaserEvent {
inline constexpr EventType<> CLICK{"teaserClick"};
inline constexpr EventType<> CLOSE{"teaserClose"};
inline constexpr EventType<> MINIMIZE{"teaserMinimize"};
}  // namespace BundleTeaserEvent

/// A small reminder of a bundle, which stays on the screen.
class BundleTeaserPart : public Node, public EventSource {
public:
    /// `kind` is 1 to 3, the time left in milliseconds.
    virtual void init(int kind, int amount, double timeLeft) = 0;
    virtual void openSalePoster() = 0;
};

}  // namespace tilvora
