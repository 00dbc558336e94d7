#pragma once

#include "base/Owner.h"
#include "logic/interface/InboxEvents.h"

namespace tilvora {

/// The coins of a watched video. The device knows of them until the service has told of them, since the program or the
/// login may end before the service was asked.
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

    int _unpaidCampaign = 0;  // whose video an earlier login has watched
    bool _isUnclear = false;  // whether the service has paid: it has refused, or its answer was lost
    bool _isAskedAgain = false;
};

}  // namespace tilvora
