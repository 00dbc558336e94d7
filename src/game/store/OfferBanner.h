#pragma once

#include <string>

#include "base/Owner.h"
#include "base/Single.h"
#include "device/TextField.h"
#include "framework/records/CommunityOffer.h"

namespace tilvora {

/// A plain banner, without art, for an offer that no window is drawn for. One is shown at a time.
class OfferBanner : public Owner, public Single<OfferBanner> {
public:
    OfferBanner() : Single("OfferBanner") {}

    void showBanner(const NodePtr& holder, const CommunityUserOfferPopup& offer);
    void close();

private:
    std::string words() const;
    void buy();
    void tick();

    CommunityUserOfferPopup _offer;
    NodePtr _banner;
    std::shared_ptr<TextField> _countdown;  // of offers that end
    double _timeLeft = 0;                   // seconds
};

}  // namespace tilvora
