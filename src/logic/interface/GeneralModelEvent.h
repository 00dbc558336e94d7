#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Events.h"

namespace tilvora {

struct CampaignResult;
struct CommunityUserOfferPopup;
struct CommunityUserRequest;
struct MobileProduct;
struct TimerBonusData;

/// What a window needs to know that its type does not say. Each type reads its own fields; see `showWindow`.
struct WindowInfo {
    std::string text;                           // words, or a key of the dictionary
    std::string displayName, memID, avatarURL;  // of a friend
    bool isFollowMeFlow = false;                // a link has named that friend
    int amount = 0;                             // coins of a bonus or of a game that was won
};

/// The logic's half of the general bus: what it asks of the interface, whatever screen is shown. It is sent on the
/// general model; the general view listens, and has acted when `send` returns. Pointers hold during that call only.
struct GeneralModelEvent {
    struct ScreenUpdate {
        std::string screenName;  // "init" or "home"; the game screen comes by itself
        int state = 0;           // of the login screen: 1 logging in, 2 choice of login
    };
    static constexpr EventType<ScreenUpdate> TYPE_SCREEN_UPDATE{"modelScreenUpdate"};

    struct WindowUpdate {
        std::string windowType;
        WindowInfo windowInfo;
    };
    static constexpr EventType<WindowUpdate> TYPE_WINDOW_UPDATE{"modelWindowUpdate"};

    // The player's own figures.
    struct BalanceUpdate {
        int userBalance = 0;
        bool isDailyBonusCollect = false, playCreditsUpSound = false;
        std::optional<int> boosters, lottery;  // when the sender knows them
    };
    static constexpr EventType<BalanceUpdate> TYPE_USER_BALANCE_UPDATE{"modelUserBalanceUpdate"};
    struct SkillUpdate {
        int skill = 0, rankPercent = 0;
    };
    static constexpr EventType<SkillUpdate> TYPE_USER_SKILL_UPDATE{"modelUserSkillUpdate"};
    /// The own profile is to be shown; it stands in the game model's account.
    static constexpr EventType<> TYPE_SELF_INFO_WINDOW{"modelSelfInfoWindowUpdate"};

    // Gifts and missions. What they bring is in the models already, and the balance is told apart.
    struct DailyTimer {
        double timeLeft = 0;  // minutes until the next daily bonus
    };
    static constexpr EventType<DailyTimer> TYPE_DAILY_BONUS_TIMER{"modelDailyTimer"};
    struct InboxUpdate {
        const std::vector<CommunityUserRequest>* userReqArr = nullptr;
        bool isByUser = false;               // the player asked for it
        bool loadingOnlyForAdverts = false;  // nothing is to be opened: it is news for what is open, and for the badges
    };
    static constexpr EventType<InboxUpdate> TYPE_USER_INBOX_UPDATE{"modelUserInboxUpdate"};
    struct RequestApproved {
        const CommunityUserRequest* userReq = nullptr;
        bool isApproved = true;  // or the service has refused, or was not heard: the request waits as before
    };
    static constexpr EventType<RequestApproved> TYPE_USER_REQUESTS_APPROVE{"modelUserRequestsApprove"};
    struct CampaignCollected {
        const CampaignResult* resultObj = nullptr;
    };
    static constexpr EventType<CampaignCollected> TYPE_USER_CAMPAIGN_COLLECT_RESULT{"modelUserCampaignsCollect"};
    static constexpr EventType<CampaignCollected> TYPE_USER_CAMPAIGN_REWARD_RESULT{"modelUserCampaignsRewardCollect"};
    /// The ladder of gifts for time spent playing.
    struct BonusCountdown {
        enum Action {
            Init,      // `data` is the ladder
            Collect,   // a gift was collected
            Error,     // it was not
            StopTime,  // the player no longer plays
            Check,     // whether the player plays
        };
        Action action = Check;
        const TimerBonusData* data = nullptr;
    };
    static constexpr EventType<BonusCountdown> TYPE_BONUS_COUNTDOWN_UPDATE{"modelBonusCountdownUpdate"};

    // The store.
    struct OfferUpdate {
        const CommunityUserOfferPopup* offerInfo = nullptr;
        std::string specialType;                 // "", "cancel" or "bundle"
        const MobileProduct* product = nullptr;  // the package that the offer sells
        bool isCancel = false;                   // after a purchase that the player broke off
    };
    static constexpr EventType<OfferUpdate> TYPE_OFFER_BANNER_UPDATE{"modelOfferBannerUpdate"};
    static constexpr EventType<> TYPE_CLOSE_PAYMENTS_WINDOW{"modeClosePaymentsWindow"};
    static constexpr EventType<> TYPE_OPEN_PAYMNETS_WINDOW{"modelOpenPaymentsWindow"};
    /// The player broke a purchase off: whether something went wrong is asked.
    static constexpr EventType<> TYPE_OPEN_QUENLA_CRY{"modelQuenlaCry"};
    struct Preloader {
        bool toActivate = false;
    };
    static constexpr EventType<Preloader> PRELOADER_EFFECT1{"modelPreloaderEffect"};

    // Settings. They stand in the game model.
    static constexpr EventType<> TYPE_SETTINGS_UPDATE{"modelSettingsUpdate"};
    /// All texts are those of another language now.
    static constexpr EventType<> TYPE_LANG_SELECTED{"modelLangSelected"};
    /// The player has chosen a picture of their own.
    struct CameraRoll {
        std::string address;
    };
    static constexpr EventType<CameraRoll> CAMERA_ROLL_EVENT{"modelCameraRollEvent"};

    // The app and its connection.
    static constexpr EventType<> TYPE_ON_APP_DEACTIVATE{"modelOnAppDeactivate"};
    static constexpr EventType<> TYPE_ON_APP_ACTIVATE{"modelOnAppActivat"};
    // The screen that should stand there is to be looked after.
    static constexpr EventType<> TYPE_VERIFY_HOME_AVAILIBLE{"modelVerifyHome"};
    static constexpr EventType<> TYPE_VERIFY_INIT_AVAILIBLE{"modelVerifyInit"};
    /// A reconnect to the game server has begun.
    static constexpr EventType<> TYPE_RELOADED{"modelReloaded"};
    /// The player takes part in a running game.
    static constexpr EventType<> TYPE_PLYAER_IN_GAME{"modelPlayerInGame"};
};

}  // namespace tilvora
