/*
 * Looks for a banner offer in the device's cache or asks the service, then reports FOUND or
 * REFUSED. find() starts a search by mode and site, ask() sends the request with the current
 * _question, and onOffer() keeps and judges the answer. stop() ends a search: it raises _question,
 * so that older answers no longer match, and cancels the timer.
 */
#include "logic/page/BannerOffers.h"

#include "base/Loose.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Logger.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/store/KeptOffers.h"

namespace tilvora {

namespace {

constexpr const char *SPECIAL = "offerBanner_bannerByCache1", *BUNDLE = "offerBanner_bundleCache";
constexpr double MINUTE = 60'000;  // milliseconds

/// The player's number, "mb", their country and the banner's place.
constexpr RestCall BANNER{"getUserOfferPopup", "GET", "api/membership.ashx/popupuseroffer/{0}/mb/{1}/{2}",
                          RestCall::Player, "UserOfferPopup"};

// Changes the caller's offer too, so a FOUND sent afterwards carries the new timeLeft: 30 minutes
// become 1,800,000.
void keep(const char* key, CommunityUserOfferPopup& offer, double minutes) {
    offer.timeLeft = minutes * MINUTE;
    GeneralCachManager::instance().setValue(toValue(offer), key);
}

}  // namespace

BannerOffers::BannerOffers() {
    CommunityManager::instance().listen(CommunityManager::PLAYER_LEFT, this, &BannerOffers::forgetPlayer);
}

void BannerOffers::forgetPlayer() {
    stop();
    send(PLAYER_LEFT);
}

void BannerOffers::stop() {
    ++_question;
    time().cancel(this);
}

void BannerOffers::find(const BannerUser& user) {
    stop();
    _user = user;
    if (user.mode == MODE_PRELOADER && user.applicationSite == "facebook") return findSpecial();
    user.mode == MODE_BUNDLE ? findBundle() : ask();
}

void BannerOffers::findSpecial() {
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::optional<CommunityUserOfferPopup> kept = offerOf(cache.getValueByKey(SPECIAL));
    if (!kept) cache.invalidate(SPECIAL);
    // A kept special is used only with enableRequests; without it the service is asked and the
    // entry stays.
    kept&& _user.enableRequests ? send(FOUND, CommunityUserOfferPopup(*kept)) : ask();
}

void BannerOffers::findBundle() {
    GeneralCachManager& cache = GeneralCachManager::instance();
    if (const auto kept = offerOf(cache.getValueByKey(BUNDLE))) return send(FOUND, CommunityUserOfferPopup(*kept));
    // An entry that yields no offer is dropped, together with what KeptOffers holds, before the
    // service is asked.
    if (cache.valueExists(BUNDLE)) forgetBundle();
    ask();
}

void BannerOffers::forgetBundle() {
    GeneralCachManager::instance().invalidate(BUNDLE);
    KeptOffers::forgetBundle();
}

void BannerOffers::ask() {
    std::string country = _user.countryCode.empty() ? "US" : _user.countryCode;
    // This comes last because it overrides any country, the US fallback included.
    if (_user.applicationSite == "tilvora") country = "default";
    rest().ask(BANNER, {toText(_user.selfUserId), country, _user.bannerLocation},
               {this, &BannerOffers::onOffer, _question});
    if (_user.bannersProcessInterval > 0) time().after(_user.bannersProcessInterval, this, &BannerOffers::onNoReply);
}

void BannerOffers::onOffer(int question, RestReply& reply) {
    if (question != _question) return;
    if (reply.isLost) return onNoReply();
    // Cancels the timer first, or onNoReply() could still send REFUSED after this answer.
    stop();
    if (!reply.document) return fail("MsgErr", std::string(BANNER.name));
    CommunityUserOfferPopup offer = parseUserOfferPopupObject(reply.document);
    // Kept before judge(), so a special refused in this mode stays available to findSpecial(). A
    // bundle is kept only once it may be shown.
    if (isKeptSpecial(offer, _user)) keep(SPECIAL, offer, 120);
    const BannerVerdict verdict = judge(offer, _user);
    if (verdict != BannerVerdict::Show) return send(REFUSED, {verdict, offer.popupId});
    if (_user.mode == MODE_BUNDLE) keep(BUNDLE, offer, 30);
    send(FOUND, offer);
}

void BannerOffers::onNoReply() {
    // From here on an answer that comes after the time limit no longer matches _question.
    stop();
    fail("NO_REST_WORKING", _user.countryCode);
}

void BannerOffers::fail(const std::string& subject, const std::string& log) {
    Logger::instance().sendLog(subject + (_user.mode == MODE_PRELOADER ? "_pre_banner" : "_game_banner"),
                               _user.selfUserId, log);
    send(REFUSED, {});
}

}  // namespace tilvora
