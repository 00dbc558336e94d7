#pragma once

#include "base/Owner.h"
#include "logic/interface/InboxEvents.h"

namespace tilvora {

/// The coins for watched videos. The device keeps them in mind until the service has paid or refused them, since the
/// program or the session may end before it was asked.
class VideoCoins : public Owner {
public:
    VideoCoins();

    /// The player has seen enough of the video of that campaign.
    void keep(int campaignID);
    /// Asks the service for them when the game is back on the screen.
    void collectSoon(int campaignID);

private:
    void collect(int campaignID);
    void onTold(GeneralModelEvent::CampaignCollected& told);
    void onCoinsTold(const int& missing);
    static void forgetVideo();
    void onPlayerKnown();
    void onCampaigns();
    void forgetPlayer();

    int _unpaidCampaign = 0;  // its videos were watched before this login
    bool _isUnclear = false;  // the service has refused, or its answer is lost: it may have paid
    bool _isAskedAgain = false;
};

}  // namespace tilvora
