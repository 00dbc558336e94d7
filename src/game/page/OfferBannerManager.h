#pragma once

#include <string>

#include "base/Single.h"
#include "game/page/BundleTeaser.h"
#include "logic/page/BannerOffers.h"

namespace tilvora {

/// The offer banners of a game that stands in a web page: before the game, in it, after one that was lost, by a link,
/// and for bundles. Payments are the page's. Whoever wants a banner hears by events what becomes of it.
class OfferBannerManager : public Owner, public EventSource, public Single<OfferBannerManager> {
public:
    static constexpr EventType<> BANNER_OPEN{"bannerOpen"};
    static constexpr EventType<> BANNER_CLOSE{"bannerClose"};  // or none will come
    static constexpr EventType<> BANNER_CLICK{"bannerClick"};  // the player buys
    static constexpr EventType<> OPEN_PLASMA{"openPlasma"};    // a banner of the page's own is to be shown
    static constexpr EventType<> NO_BANNER{"NO_BANNER"};
    static constexpr EventType<> BUNDLE_TEASER{"bundleTeaserClick"};  // the player wants to see the bundle
    static constexpr EventType<std::string> GOOGLE_ANALYTICS_EVENT{"offerBannerGoogleAnalytics"};

    // The places of banners, as the service knows them.
    static constexpr const char* LOCATION_GAME = "game";
    static constexpr const char* LOCATION_GAME_LOST_REGULAR = "gameLost_20";
    static constexpr const char* LOCATION_GAME_LOST_SPECIAL = "gameLost_21";
    static constexpr const char* LOCATION_PRELOADER = "preloader";
    static constexpr const char* LOCATION_LINK = "linkBanner";
    static constexpr const char* LOCATION_BUNDLE = "bundle";

    OfferBannerManager();

    /// `loadingTimeout` is the time that a banner's module has to come, in seconds.
    void init(const OfferBannerPart::Player& player, double loadingTimeout = 10);
    /// `address` is the module of the banner.
    void showBanner(const BannerUser& user, const NodePtr& holder, const std::string& address);
    /// Reminds the player of a bundle, if there is one for them.
    void showBundleTeaser(BannerUser user, const NodePtr& holder, const std::string& address);

    // For a banner that stands before the game.
    void updateUserBalance(int balance);
    void onRequestCancel() const;
    void onRequestSend() const;

    void onGameStart() const;
    /// The player has bought something with so many coins; -1: the bundle. A bundle that was bought is not offered
    /// again.
    void checkBundleActivity(int creditsAdded = -1);

    void googleTrack(const std::string& label);
    /// What is on offer in the game just now, for orders by another way; empty without a discount.
    const Value::Record& currentBannerInfo() const { return _currentBannerInfo; }
    int userBalance = NOT_KNOWN;

private:
    static constexpr int NOT_KNOWN = -100;

    void onOffer(CommunityUserOfferPopup& offer);
    void onBundle(CommunityUserOfferPopup& offer);
    void onRefused(BannerOffers::Refused& refused);
    std::shared_ptr<OfferBannerPart> banner() const;
    void onLoaded();
    void onInputError() { onLoadFailed("IO"); }
    void onSecurityError() { onLoadFailed("Security"); }
    void onTimeout() { onLoadFailed("Timeout"); }
    void onLoadFailed(const std::string& kind);

    void onOpened();
    void onClicked(BannerOrder& order);
    void onClosed(OfferBannerEvent::Closed& closed);
    void onPlasma() { end(OPEN_PLASMA); }
    void onNoBanner() { end(NO_BANNER); }
    void onTeaser() { send(BUNDLE_TEASER); }
    void onPaid(std::string& productId);
    void remove();
    void forgetPlayer();
    /// The banner goes, and its host hears why.
    void end(const EventType<>& why);
    std::string bundleLabel(int popupId, const std::string& event) const;

    OfferBannerPart::Player _player;
    double _loadingTimeout = 10;
    BannerUser _user{.mode = MODE_PRELOADER};  // the page tells the balance before it asks for a banner
    NodePtr _holder;                           // while there is a banner, or one is to come
    std::string _address;
    SafeLoader _loader;
    BannerOffers _offers;
    CommunityUserOfferPopup _offer;
    Value::Record _currentBannerInfo;

    BundleTeaser _teaser;
    BannerOffers _bundles;  // for the reminder
    NodePtr _teaserHolder;
    std::string _teaserAddress;
    int _bundleAmount = -1;  // coins of the bundle that was shown last; -1: none
};

}  // namespace tilvora
