#pragma once

#include "base/Events.h"
#include "logic/page/BannerRules.h"

namespace tilvora {

struct RestReply;

/// Finds what a banner is to show: an offer that this device has kept for a while, or the service's answer.
class BannerOffers : public Owner, public EventSource {
public:
    static constexpr EventType<CommunityUserOfferPopup> FOUND{"bannerOfferFound"};
    struct Refused {
        BannerVerdict why = BannerVerdict::Close;
        int popupId = 0;  // of the service's offer
    };
    static constexpr EventType<Refused> REFUSED{"bannerOfferRefused"};

    /// The player who was to see it has logged out. Nothing is looked for any more.
    static constexpr EventType<> PLAYER_LEFT{"bannerPlayerLeft"};

    BannerOffers();

    /// FOUND or REFUSED follows, at once or later; what was looked for before is given up.
    void find(const BannerUser& user);
    void stop();
    /// The player has it: nobody offers it to them again.
    static void forgetBundle();

private:
    void findSpecial();
    void findBundle();
    void ask();
    void onOffer(int question, RestReply& reply);
    void onNoReply();
    void fail(const std::string& subject, const std::string& log);
    void forgetPlayer();

    int _question = 0;  // answers to older ones are dropped
    BannerUser _user;
};

}  // namespace tilvora
