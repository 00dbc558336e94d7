#pragma once

#include <optional>
#include <string>

#include "base/Owner.h"
#include "base/Single.h"
#include "framework/records/CommunityOffer.h"

namespace tilvora {

/// Decides which offer the home screen shows.
class OfferBanners : public Owner, public Single<OfferBanners> {
public:
    OfferBanners();

    /// Looks for an offer that this device has kept, then asks the service. Without one, home goes on to the daily
    /// bonus.
    void checkMobileOfferBanner();
    /// Home has ended its steps: no offer opens, also when the answer is still to come.
    void stop();
    /// The player wants to try a purchase again that they broke off: opens its offer or the store.
    void reopenLastPurchase();

    /// The player has pressed a notification that promised an offer: others are not shown until 10 s after the next
    /// return to the app.
    void setOffer_link_ForWhile() { _isPromised = true; }
    void setOfferMode_default() { _isPromised = false; }

private:
    void onOffer(CommunityUserOfferPopup& offer);
    /// Waits until home is free. The offer's time runs on since the answer.
    void show(CommunityUserOfferPopup& offer, double answered);
    /// Anything but an offer after a cancelled payment is left alone.
    void showCanceled(CommunityUserOfferPopup& offer);
    /// Waits until home is free, or the player reads other prices, which are worse. An offer that has ended or been
    /// bought meanwhile is no longer kept.
    void openKept(const std::string& kind);
    void forgetPlayer();
    bool explainMissing(const CommunityUserOfferPopup& offer);
    void showText(const std::string& text);
    void onAppActivate();
    bool open(const CommunityUserOfferPopup& offer);

    std::optional<CommunityUserOfferPopup> _last;
    double _lastOpenedAt = 0;  // on the game's clock
    bool _isPromised = false;
};

}  // namespace tilvora
