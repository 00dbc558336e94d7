#pragma once

namespace tilvora {

/// What the window "reward" says about videos for coins.
struct Reward {
    enum State { Offer, Rewarded, NoMoreVideos } state = Offer;
    int coins = 3;        // for one video, or for the one that was watched
    bool isReady = true;  // the next video can be watched
};

}  // namespace tilvora
