#pragma once

#include <string>

#include "base/Adverts.h"
#include "base/Events.h"
#include "base/Single.h"
#include "logic/community/RESTProtocol.h"
#include "logic/store/AdvertsConsent.h"
#include "logic/store/VideoCoins.h"

namespace tilvora {

/// Adverts, as far as the service has a campaign for them and the player has been asked: one that covers home at the
/// return from a game, and a video that is watched for coins. Only one of the two is held loaded.
class AdvertsManager : public Owner, public EventSource, public Single<AdvertsManager> {
public:
    AdvertsManager();

    /// First the consent, then the adverts. Where either fails there are none in this run.
    void init();

    // --- Between two games

    /// During a game, for the way back: loads one, unless it is there.
    void getInterAd();
    bool isInterAdReady() const;
    /// Over home. False when there is none; else `closed` is called when it closes, or does not open.
    bool showInterAd(const Callback<>& closed);
    /// The product that ends them.
    static constexpr const char* NO_ADVERTS = "no_ads1";
    /// The player has paid for it. The service hears it until it answers, also in later runs.
    void endInterCampaign();

    // --- Videos for coins

    enum class Video { None, Loading, Ready, Playing, Failed };
    Video video() const { return _video; }
    bool isRewardedVideoAdReady() const { return _video == Video::Ready; }
    /// Coins for one video; 0 without a campaign, and for one that does not say.
    int rewardCoins() const;
    /// What the player reads before the video.
    int promisedCoins() const;
    /// Whether a video plays, or its coins are still on their way.
    bool isVideoUnderWay() const;
    static constexpr EventType<> VIDEO_CHANGED{"advertsVideoChanged"};
    /// Loads one, unless it is there.
    void getRewardVideo();
    /// False when there is none to be seen. The coins follow when the player has watched it.
    bool playRewardVideo();

    AdvertsConsent consent{{this, &AdvertsManager::onChoice}};

    /// Into a room: a game needs the memory.
    void unloadAndRemoveAds();

    /// The part of a campaign's description that is for this system: "admob_and_UNIT,admob_ios_UNIT".
    static std::string getUnitId(const std::string& description);

private:
    void forgetPlayer();
    void onCampaigns();
    void initConcent();
    void onConsent(bool& isKnown);
    void onChoice();
    void onReady(bool& isReady);
    /// False while the player looks away, or must be asked first: then they are.
    bool prepareLoading();
    void load(AdvertKind kind, const std::string& unit) const;
    bool show(AdvertKind kind);

    void onNews(AdvertNews& news);
    void onInterstitial(const AdvertNews& news);
    void interRemove();
    void endInterAd();
    void onInterCampaignEnded(const std::string& key, RestReply& reply);

    void onVideo(const AdvertNews& news);
    void setVideo(Video video);
    void rewardRemove();
    void onVideoLost();
    void onVideoUnseen();
    void onVideoClosed();
    void loadCampaigns();

    enum class Inter { None, Loading, Ready, Shown } _inter = Inter::None;
    Callback<> _interClosed;
    Video _video = Video::None;
    bool _isReady = false;
    bool _isRewarded = false;  // for the video that plays
    VideoCoins _coins;
    int _endedCampaign = 0;
};

}  // namespace tilvora
