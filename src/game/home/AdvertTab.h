#pragma once

#include <memory>

#include "game/home/SideTab.h"
#include "logic/interface/InboxEvents.h"

namespace tilvora {

/// The tab at the right edge of home that offers coins for a video. It is there as long as one can be watched, and
/// opens the window that hands the coins over.
class AdvertTab final : public Node {
public:
    static void drawArt(ArtPiece& art);
    explicit AdvertTab(ArtPiece& art);

private:
    void onVideo();
    void onPress();
    void onReward(GeneralModelEvent::CampaignCollected& collected);

    std::shared_ptr<SideTab> _tab;
};

}  // namespace tilvora
