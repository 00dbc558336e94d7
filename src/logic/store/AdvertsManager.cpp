/*
 * Loads and shows two kinds of adverts, interstitials between games and videos that earn coins,
 * each with its own small state that news from the advert service and timers move on. The start
 * runs from init over the consent to onReady, and nothing is loaded before that or while the
 * player's choice is missing. Loading one kind drops the other, so at most one is held. The
 * service may stay silent, so loading a video and opening either kind have time limits that clean
 * up as a failure would. A finished video leads to the campaigns being loaded again, and from
 * there to the next video.
 */
#include "logic/store/AdvertsManager.h"

#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Build.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/CampaignsDataManager.h"

namespace tilvora {

namespace {

constexpr double LONGEST_LOAD = 40;    // seconds; a video is some megabytes
constexpr double LONGEST_OPENING = 5;  // seconds; home waits that long
constexpr double VIDEO_IS_LOST = 15;   // seconds in which no video has opened
constexpr double LONGEST_VIDEO = 600;  // seconds; whoever watched it may rest at its last picture
constexpr double NEXT_TRY = 60;        // seconds until an advert that did not come is loaded again

constexpr const char* VIDEO_TOLD = "showWindow_showRewardSizeTab";  // the statistics' word for VIDEO_CHANGED at home

using Campaign = CampaignsDataManager::Campaign;

const std::optional<Campaign>& interCampaign() {
    return CampaignsDataManager::instance().interstitialCampaign();
}
const std::optional<Campaign>& rewardCampaign() {
    return CampaignsDataManager::instance().rewardCampaign();
}

Adverts& adverts() {
    return *services().adverts;
}

/// The device keeps this key from the payment for NO_ADVERTS until the service has ended the campaign.
std::string endKey() {
    return CommunityManager::instance().userID + "_endsAdverts";
}

}  // namespace

// Finds this platform's unit in a list parted by commas. If the system is "android",
// "admob_ios_12,admob_android_34" gives "34". The first entry with the mark wins, and without one
// the result is empty, on which the callers load nothing.
std::string AdvertsManager::getUnitId(const std::string& description) {
    const std::string mark = "admob_" + std::string(Build::OPERATING_SYSTEM) + "_";
    for (const std::string& entry : split(description, ",")) {
        const size_t start = entry.find(mark);
        if (start != std::string::npos) return entry.substr(start + mark.size());
    }
    return "";
}

// --- The start

AdvertsManager::AdvertsManager() : Single("AdvertsManager") {
    CommunityManager& community = CommunityManager::instance();
    community.listen(CommunityManager::CAMPAIGNS_TOLD, this, &AdvertsManager::onCampaigns);
    community.listen(CommunityManager::PLAYER_LEFT, this, &AdvertsManager::forgetPlayer);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &AdvertsManager::onScreen);
}

void AdvertsManager::init() {
    constexpr double LOGIN_COMES_FIRST = 2.6;  // seconds; it needs the network, too
    if (!adverts().isAvailable()) return (void)track("Adverts_init_noSupport0");
    time().restart(LOGIN_COMES_FIRST, this, &AdvertsManager::initConcent);
}

void AdvertsManager::initConcent() {
    track("Adverts_initConcent1");
    adverts().loadConsent({this, &AdvertsManager::onConsent});
}

void AdvertsManager::onConsent(bool& isKnown) {
    consent.isKnown = isKnown;
    // Without a known consent status the advert service isn't started, so _isReady stays false and
    // nothing is loaded.
    if (!isKnown) return;
    track("Adverts_initAdvertsID");
    adverts().start(configuration().advertAccount, {this, &AdvertsManager::onReady}, {this, &AdvertsManager::onNews});
}

/// After a refusal, adverts that were chosen by what is known about the player are given up. Players who close the
/// question without an answer have it again when the next advert is wanted, and not before.
void AdvertsManager::onChoice() {
    if (!adverts().consent().isPersonalised) unloadAndRemoveAds();
    // Going on while the choice is still missing would put the question again at once, by way of
    // prepareLoading.
    if (rewardCampaign() && !consent.isMissing()) getRewardVideo();
}

void AdvertsManager::onReady(bool& isReady) {
    _isReady = isReady;
    if (!isReady) return (void)track("Adverts_init_err1");
    track("Adverts_advertisingIdHandler");
    track("Adverts_initialisedHandler");
    // The campaigns and the service may be ready in either order. This covers the campaign that
    // came first, and onCampaigns covers the other case.
    if (rewardCampaign()) getRewardVideo();  // the campaign was known earlier
}

void AdvertsManager::onCampaigns() {
    // A key that is still stored means that the service has not confirmed the end of the campaign,
    // so the request goes out again.
    if (interCampaign() && GeneralCachManager::instance().valueExists(endKey())) endInterCampaign();
    getRewardVideo();
    if (isRewardedVideoAdReady()) trackOffer();
}

/// The screen that is left is still the current one.
void AdvertsManager::onScreen(GeneralModelEvent::ScreenUpdate& update) {
    constexpr double HOME_IS_SEEN = 2;  // seconds
    // Because the old screen still counts, inGame together with a new screen of home picks out
    // just the way from a table to home.
    if (!ScreenState::inGame() || update.screenName != ScreenState::SCREEN_HOME) return;
    trackInterAd();
    time().restart(HOME_IS_SEEN, this, &AdvertsManager::askAfterGame);
}

/// Where there are no videos, adverts come after games alone, and so does the question about them.
void AdvertsManager::askAfterGame() {
    if (!rewardCampaign() && interCampaign()) consent.askIfMissing();
}

// --- Loading

bool AdvertsManager::prepareLoading() {
    if (ScreenState::isBG()) return false;
    // Asking comes before the check below, since a form that fails to open changes what isMissing
    // answers.
    consent.askIfMissing();
    return _isReady && !consent.isMissing();  // a question that can't be shown is not waited for
}

void AdvertsManager::load(AdvertKind kind, const std::string& unit) const {
    adverts().load(kind, unit, adverts().consent().isPersonalised);
}

void AdvertsManager::onNews(AdvertNews& news) {
    news.kind == AdvertKind::Interstitial ? onInterstitial(news) : onVideo(news);
}

// --- Between two games

bool AdvertsManager::isInterAdReady() const {
    // The campaign that the player has paid to end can stay in the list until the service agrees,
    // so its id is compared as well.
    return _inter == Inter::Ready && interCampaign() && interCampaign()->campaignID != _endedCampaign &&
           !consent.isMissing() && !ScreenState::isBG();
}

/// Each time that one is looked for: at a table, on the way home, and when it is shown there.
void AdvertsManager::trackInterAd() const {
    if (!ScreenState::isBG()) track("Adverts_getInterAd_" + toText(consent.isMissing()));
}

void AdvertsManager::getInterAd() {
    if (!interCampaign()) return;
    if (_inter != Inter::Ready) trackInterAd();
    // An ended campaign that is still listed is reported once more instead of being loaded.
    if (interCampaign()->campaignID == _endedCampaign) return endInterCampaign();
    // Interstitials are fetched only during a game, so that one is ready when the player goes
    // home.
    if (_inter != Inter::None || !ScreenState::inGame() || !prepareLoading()) return;
    const std::string unit = getUnitId(interCampaign()->description);
    if (unit.empty()) return;
    track("Adverts_getInterAd3");
    // A waiting video is given up here, just as getRewardVideo gives up a waiting interstitial.
    rewardRemove();
    _inter = Inter::Loading;
    load(AdvertKind::Interstitial, unit);
}

bool AdvertsManager::showInterAd(const Callback<>& closed) {
    if (!isInterAdReady()) return false;
    trackInterAd();
    track("Adverts_onInterstitialReady");
    track("Adverts_showInterstitial_show");
    // State, callback and time limit are set before the advert is shown, so that news which
    // arrives during the call finds them in place.
    _inter = Inter::Opening;
    _interClosed = closed;
    time().restart(LONGEST_OPENING, this, &AdvertsManager::endInterAd);
    const bool isShown = show(AdvertKind::Interstitial);
    // The caller learns of the failure from the result, so this uses interRemove, which doesn't
    // call closed. With endInterAd the caller would hear of it twice.
    if (!isShown) interRemove();
    return isShown;
}

bool AdvertsManager::show(AdvertKind kind) {
    const AdvertPlace place = adverts().show(kind);
    // An advert outside the app's own window deactivates the app, and the flag keeps Activation
    // from taking that for the player leaving.
    ScreenState::isCovered = place == AdvertPlace::Outside;
    return place != AdvertPlace::None;
}

void AdvertsManager::onInterstitial(const AdvertNews& news) {
    if (news.event == AdvertNews::Loaded) {
        track("Adverts_interLoaded_true");
        // News of an advert that has been dropped meanwhile finds another state and is ignored.
        if (_inter == Inter::Loading) _inter = Inter::Ready;
    } else if (news.event == AdvertNews::Opened) {
        track("Adverts_interOpened");
        // Once the advert is open the 5 s limit must go, or it would remove the advert while the
        // player watches it.
        time().cancel(this, &AdvertsManager::endInterAd);
        if (_inter != Inter::Opening) return;
        _inter = Inter::Shown;
        ui().handleFlashElements(Overlay::Hidden);
    } else {
        if (news.event == AdvertNews::Failed) {
            track("Adverts_interErr1");
            // The retry goes through getInterAd and does nothing if the player is no longer in a
            // game by then.
            time().restart(NEXT_TRY, this, &AdvertsManager::getInterAd);
        }
        endInterAd();
    }
}

void AdvertsManager::endInterAd() {
    // Read before interRemove resets the state. A failure while loading ends silently, but one
    // while opening or showing must call _interClosed, because the caller waits for it to go on.
    const bool wasWanted = _inter == Inter::Opening || _inter == Inter::Shown;
    interRemove();
    if (wasWanted) _interClosed();
}

void AdvertsManager::interRemove() {
    time().cancel(this, &AdvertsManager::endInterAd);
    const Inter was = std::exchange(_inter, Inter::None);
    if (was == Inter::Opening || was == Inter::Shown) ScreenState::isCovered = false;
    // Only an advert that hasn't opened yet can still have the overlay in front of home, since the
    // Opened news takes it away.
    if (was == Inter::Opening) ui().handleFlashElements(Overlay::Hidden);
    if (was != Inter::None) adverts().drop(AdvertKind::Interstitial);
}

void AdvertsManager::endInterCampaign() {
    track("Adverts_endInterCamp1");
    // Stored before anything can return, so a payment made while no campaign is known still takes
    // effect when onCampaigns next runs.
    GeneralCachManager::instance().setValue(true, endKey());
    if (!interCampaign()) return;
    // The id is kept before the request goes out, so isInterAdReady refuses this campaign at once
    // and not only after the reply.
    _endedCampaign = interCampaign()->campaignID;
    track("Adverts_endInterCamp2_" + toText(_endedCampaign));
    interRemove();
    rest().ask(RestCalls::COLLECT_CAMPAIGN, {CommunityManager::instance().userID, toText(_endedCampaign)},
               {this, &AdvertsManager::onInterCampaignEnded, endKey()});
}

// The key was fixed when the request went out, so a late reply clears the entry of the player who
// asked, even if another has logged in. Without a document the entry stays, and the next news of
// campaigns tries again.
void AdvertsManager::onInterCampaignEnded(const std::string& key, RestReply& reply) {
    const bool isWinner = reply.document && parseCampaignResult(reply.document).isWinner;
    track("updateCollectCamp_inter_" + toText(isWinner));
    if (reply.document) GeneralCachManager::instance().invalidate(key);
    if (key == endKey()) CampaignsDataManager::instance().endInterstitialCampaign();  // else another player has come
}

// --- Videos for coins

int AdvertsManager::rewardCoins() const {
    return rewardCampaign() ? rewardCampaign()->giftCreditsAmount : 0;
}

int AdvertsManager::promisedCoins() const {
    constexpr int USUAL = 3;
    // Without a campaign, or with one that names no amount, the player is told 3 coins.
    return rewardCoins() > 0 ? rewardCoins() : USUAL;
}

bool AdvertsManager::isVideoUnderWay() const {
    // The wait between the end of a video and the reload of the campaigns counts, too, since the
    // next video depends on that reload.
    return _video == Video::Playing || time().isArmed(this, &AdvertsManager::loadCampaigns);
}

void AdvertsManager::getRewardVideo() {
    if (!rewardCampaign()) return onVideoLost();  // a window may wait for it
    if (!ScreenState::isBG()) track("Adverts_getReward_" + toText(consent.isMissing()));
    // A failed video counts as none, so the next call may try again, while one that is loading,
    // ready or playing is left alone.
    const bool isThere = _video != Video::None && _video != Video::Failed;
    if (isThere || !prepareLoading()) return;
    const std::string unit = getUnitId(rewardCampaign()->description);
    if (unit.empty()) return;
    track("Adverts_getReward_ConsentNP_" + toText(!adverts().consent().isPersonalised));
    interRemove();
    setVideo(Video::Loading);
    time().restart(LONGEST_LOAD, this, &AdvertsManager::onVideoLost);
    load(AdvertKind::RewardedVideo, unit);
}

/// Of a video that is there: when it comes, and with each news of its campaign.
void AdvertsManager::trackOffer() {
    if (ScreenState::isBG()) return;
    const std::string& screen = ScreenState::currentScreen();
    const bool isHome = screen == ScreenState::SCREEN_HOME;
    track("Adverts_RewardReady_" + screen);
    track(isHome ? "Adverts_RewarReady2" : "Adverts_RewardReady1_" + screen);
    if (isHome) track(VIDEO_TOLD);
}

bool AdvertsManager::playRewardVideo() {
    // A second press while a video plays is answered with success and starts nothing.
    if (_video == Video::Playing) return true;
    track(isRewardedVideoAdReady() ? "Adverts_PlayReward2" : "Adverts_PlayReward1");
    if (!isRewardedVideoAdReady()) return false;
    _isRewarded = false;
    // Set before the video is shown, because onVideo accepts a reward only in this state.
    setVideo(Video::Playing);
    const bool isShown = show(AdvertKind::RewardedVideo);
    if (!isShown) onVideoLost();
    if (isShown) time().restart(VIDEO_IS_LOST, this, &AdvertsManager::onVideoUnseen);
    return isShown;
}

void AdvertsManager::onVideo(const AdvertNews& news) {
    const bool isPlaying = _video == Video::Playing;
    if (news.event == AdvertNews::Failed) {
        track("Adverts_Rewarded_Eraror_" + news.reason);
        if (!ScreenState::isBG()) track(VIDEO_TOLD);
    }
    // A video that arrives after 41 s is ignored, as onVideoLost has dropped it at 40 s and set
    // Failed.
    if (news.event == AdvertNews::Loaded && _video == Video::Loading) {
        track("Adverts_RewardLaoded_true");
        trackOffer();
        time().cancel(this, &AdvertsManager::onVideoLost);
        setVideo(Video::Ready);
    } else if (news.event == AdvertNews::Opened) {
        track("Adverts_Rewarded_Open");
        time().cancel(this, &AdvertsManager::onVideoUnseen);
        time().restart(LONGEST_VIDEO, this, &AdvertsManager::onVideoClosed);  // its end may never be told
    } else if (news.event == AdvertNews::Rewarded && isPlaying) {
        track("Adverts_Rewarded_Reward");
        _isRewarded = true;
        if (rewardCampaign()) _coins.keep(rewardCampaign()->campaignID);
    } else if (isPlaying) {
        onVideoClosed();
    } else if (news.event == AdvertNews::Failed) {
        onVideoLost();
    }
}

void AdvertsManager::onVideoLost() {
    // The state passes through None on its way to Failed, so listeners hear VIDEO_CHANGED even
    // when it was Failed before. A window that waits for a video relies on some news here.
    rewardRemove();
    setVideo(Video::Failed);
}

/// The player has pressed for a video, and none has opened.
void AdvertsManager::onVideoUnseen() {
    GeneralModel::instance().tell("UI_reward_no_ads");
    onVideoClosed();
}

void AdvertsManager::onVideoClosed() {
    constexpr double COINS_ARE_THERE = 3;  // seconds
    // Both the news of the end and the time limit come here, and the first takes the other's timer
    // away.
    time().cancel(this, &AdvertsManager::onVideoClosed);
    track("Adverts_Rewarded_Close_" + toText(_isRewarded));
    rewardRemove();
    // The exchange lets one reward lead to one collection, however often the end is told.
    if (std::exchange(_isRewarded, false) && rewardCampaign()) _coins.collectSoon(rewardCampaign()->campaignID);
    time().restart(COINS_ARE_THERE, this, &AdvertsManager::loadCampaigns);
}

/// The next video is loaded once the campaigns are there.
void AdvertsManager::loadCampaigns() {
    CommunityManager::instance().campaigns.start();
}

void AdvertsManager::setVideo(Video video) {
    if (std::exchange(_video, video) != video) send(VIDEO_CHANGED);
}

void AdvertsManager::rewardRemove() {
    for (const auto& end : {&AdvertsManager::onVideoLost, &AdvertsManager::onVideoUnseen}) time().cancel(this, end);
    // Only a playing video can have set the flag, and clearing it in other states could undo the
    // cover of a login or a request.
    if (_video == Video::Playing) ScreenState::isCovered = false;
    if (_video != Video::None) adverts().drop(AdvertKind::RewardedVideo);
    setVideo(Video::None);
}

void AdvertsManager::unloadAndRemoveAds() {
    interRemove();
    rewardRemove();
}

void AdvertsManager::forgetPlayer() {
    // A reload that is still armed belongs to the player who leaves.
    time().cancel(this, &AdvertsManager::loadCampaigns);
    unloadAndRemoveAds();
    // The next player may have the same campaign without having paid. The stored key needs no
    // clearing, as it carries the user's id.
    _endedCampaign = 0;
}

}  // namespace tilvora
