#pragma once

#include "base/Events.h"
#include "logic/community/RESTProtocol.h"
#include "logic/page/BannerRules.h"

namespace tilvora {

/// Finds what a banner is to show: an offer that this device has kept for a while, or the service's answer.
class BannerOffers : public Owner, public EventSource {
public:
    static constexpr EventType<CommunityUserOfferPopup> FOUND{"bannerOfferFound"};
    struct Refused {
        BannerVerdict why = BannerVerdict::Close;
        int popupId = 0;  // of the service's offer
    };
    static constexpr EventType<Refused> REFUSED{"bannerOfferRefused"};

    /// One of the two follows, at once or later; what was looked for before is given up.
    void find(const BannerUser& user);
    /// The player has it: nobody offers it to them again.
    static void forgetBundle();

private:
    void findSpecial();
    void findBundle();
    void ask();
    void onOffer(RestReply& reply);
    void onNoReply();
    void fail(const std::string& subject, const std::string& log);

    BannerUser _user;
};

}  // namespace tilvora
