#pragma once

#include <vector>

#include "base/Owner.h"
#include "logic/community/PollingProcess.h"
#include "logic/model/Gift.h"

namespace tilvora {

struct RestReply;

/// Brings the campaigns of the service, and their prizes.
class Campaigns : public Owner {
public:
    /// Asks until they come; false when the service has none for players now.
    bool start();
    void stop() { _process.stop(); }

    void getCollectCampaign(int campaignID);
    void forgetPlayer();

private:
    void load();
    void onCampaigns(RestReply& reply);
    void onEnd();
    struct Prize {
        int campaignID = 0;
        Gift gift;
    };
    void collect(const Prize& prize);
    void onCollected(const Prize& prize, RestReply& reply);
    void onDoubt(int campaignID, RestReply& reply);
    void onServiceBack();

    static constexpr PollingProcess::Rhythm RHYTHM{.interval = 30, .repeat = 5};
    static constexpr int ENOUGH = 5;
    int _tries = 0;            // until the first campaigns of this run come; the operator hears of it when it is ENOUGH
    std::vector<Prize> _owed;  // for videos watched while the service could not be reached; asked for when it answers
    PollingProcess _process{[this] { load(); }, [this] { onEnd(); }};
};

}  // namespace tilvora
