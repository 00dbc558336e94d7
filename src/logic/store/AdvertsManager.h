#pragma once

#include <string>

#include "base/Adverts.h"
#include "base/Events.h"
#include "base/Single.h"
#include "logic/interface/AppEvents.h"
#include "logic/store/AdvertsConsent.h"
#include "logic/store/VideoCoins.h"

namespace tilvora {

struct RestReply;

/// Adverts, as far as the service has a campaign for them and the player has been asked: one that covers home at the
/// return from a game, and a video that is watched for coins. Only one of the two is loaded at a time.
class AdvertsManager : public Owner, public EventSource, public Single<AdvertsManager> {
public:
    AdvertsManager();

    /// Loads what players must be asked, then starts the adverts. When either fails, this run has none.
    void init();

    // --- Between two games

    /// During a game: loads an advert for the way back, unless there is one.
    void getInterAd();
    bool isInterAdReady() const;
    /// Covers home with the advert. False when there is none; else `closed` is called when it closes, or does not open.
    bool showInterAd(const Callback<>& closed);
    /// The advert will cover home in a moment, or is given up after some seconds. No finger reaches home until then.
    bool isInterAdOpening() const { return _inter == Inter::Opening; }
    /// Whoever buys this product sees no more adverts between games.
    static constexpr const char* NO_ADVERTS = "no_ads1";
    /// The player has paid for NO_ADVERTS. The service is told until it answers, also in later runs.
    void endInterCampaign();

    // --- Videos for coins

    enum class Video { None, Loading, Ready, Playing, Failed };
    Video video() const { return _video; }
    bool isRewardedVideoAdReady() const { return _video == Video::Ready; }
    /// Coins for one video; 0 without a campaign, or when it names none.
    int rewardCoins() const;
    /// The coins that the player reads of before the video: the usual ones when the campaign names none.
    int promisedCoins() const;
    /// Whether a video plays, or its coins are still on their way.
    bool isVideoUnderWay() const;
    static constexpr EventType<> VIDEO_CHANGED{"advertsVideoChanged"};
    /// Loads a video, unless there is one.
    void getRewardVideo();
    /// Plays the video, for which the player gets coins once they have watched it. False when none can be shown.
    bool playRewardVideo();

    AdvertsConsent consent{{this, &AdvertsManager::onChoice}};

    /// Drops all loaded adverts, also on the way into a room: a game needs the memory.
    void unloadAndRemoveAds();

    /// The part of a campaign's description that is for this system: "admob_and_UNIT,admob_ios_UNIT".
    static std::string getUnitId(const std::string& description);

private:
    void forgetPlayer();
    void onCampaigns();
    void onScreen(GeneralModelEvent::ScreenUpdate& update);
    void askAfterGame();
    void initConcent();
    void onConsent(bool& isKnown);
    void onChoice();
    void onReady(bool& isReady);
    /// False in the background, and while the player has yet to choose; at home they are asked then.
    bool prepareLoading();
    void load(AdvertKind kind, const std::string& unit) const;
    bool show(AdvertKind kind);
    void trackInterAd() const;
    static void trackOffer();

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

    enum class Inter { None, Loading, Ready, Opening, Shown } _inter = Inter::None;
    Callback<> _interClosed;
    Video _video = Video::None;
    bool _isReady = false;
    bool _isRewarded = false;  // for the video that plays
    VideoCoins _coins;
    int _endedCampaign = 0;
};

}  // namespace tilvora
