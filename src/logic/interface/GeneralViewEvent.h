#pragma once

#include <string>
#include <vector>

#include "base/Events.h"
#include "framework/records/CommunityBonuses.h"
#include "framework/records/CommunityRequest.h"
#include "logic/model/PlayerSettings.h"

namespace tilvora {

/// The interface's half of the general bus: what the player wants, whatever screen is shown. It is sent on the general
/// view; the general controller listens, and has acted when `send` returns.
struct GeneralViewEvent {
    struct Text {
        std::string text;
    };

    // Screens and rooms.
    struct Navigation {
        std::string action;  // "home", "rooms", "vip", "practice", "my_room", "pwf", "exit"
        int param = 0;       // the room category, for "rooms" and "vip"
    };
    static constexpr EventType<Navigation> TYPE_UI_NAVIGATE{"generalNavigatorClick"};
    struct Login {
        std::string action;  // "guest_login", "fb_login", "fb_action", "logout", "logout_and_delete"
    };
    static constexpr EventType<Login> TYPE_UI_LOGIN{"generalLoginClick"};
    static constexpr EventType<> TYPE_NET_RECONNECT{"generalReconnectClick"};
    /// Whether the internet is back; the player pressed "Reconnect".
    static constexpr EventType<> TYPE_CHECK_CONNECTION{"generalCheckConnection"};
    static constexpr EventType<> TYPE_STAND_UP{"generalStandUp"};
    /// Home from the results; in the background also out of the session.
    static constexpr EventType<> LOGOUT_AND_RESET{"logoutAndReset"};

    // Talk.
    static constexpr EventType<Text> TYPE_UI_SEND_CHAT{"generalSendMessage"};
    static constexpr EventType<> TYPE_UI_FRIEND_IS_ONLINE_CANCELED{"generalFriendIsOnlineCanceled"};
    /// The link to the player's own room, by "email", "sms", "whatsapp", "twitter" or anything that shares.
    static constexpr EventType<Text> SHARE_PWF{"share_pwf"};
    struct Share {
        std::string eventName;  // "NEW_SKILL", "WINNER" or "DAILY_BONUS"
        std::string eventValue;
    };
    static constexpr EventType<Share> TYPE_UI_SHARE_EVENT{"generalShareEvent"};
    static constexpr EventType<> TYPE_UI_INVITE_FRIENDS{"generalInviteFriends"};
    static constexpr EventType<> SEND_EMAIL{"send_email"};

    // Gifts and missions.
    struct DailyBonus {
        bool share_daily = false;
    };
    static constexpr EventType<DailyBonus> TYPE_DAILY_BONUS{"generalDailyBonus"};
    static constexpr EventType<> TYPE_DAILY_BONUS_CHECK{"generalDailyBonusCheck"};
    static constexpr EventType<> TYPE_FB_CONNECT_BONUS{"generalFbConnectBonusCollect"};
    struct PlayTime {
        enum Action { UpdateServerPlayTime, CollectCountdownBonus };
        Action action = UpdateServerPlayTime;
        int data = 0;                         // seconds played
        TimerBonusPrize collectingPrizeData;  // the gift being collected
        std::string collectingPrizeDesc;      // its words, for the message
    };
    static constexpr EventType<PlayTime> TYPE_UI_BONUS_COUNTDOWN{"generalBonusCountdown"};

    // The inbox.
    static constexpr EventType<> TYPE_UI_INBOX_CLICK{"generalInboxClick"};
    struct RequestUpdate {
        CommunityUserRequest request;
        std::string newStatus;
    };
    static constexpr EventType<RequestUpdate> TYPE_UI_INBOX_REQUEST_UPDATE{"generalInboxRequestUpdate"};
    struct NewRequest {
        CommunityUserRequest reqObject;
        std::vector<std::string> userIds;
    };
    static constexpr EventType<NewRequest> TYPE_UI_CREATE_USER_REQUEST{"generalCreateRequest"};
    static constexpr EventType<> TYPE_UI_ASK_BOOSTERS{"generalAskforBoosters"};
    static constexpr EventType<> TYPE_UI_SEND_BOOSTERS{"generalSendBoosters"};
    static constexpr EventType<> TYPE_UI_SEND_LOTTERY{"generalSendLottery"};
    static constexpr EventType<> TYPE_UI_INBOX_CAMPAIGNS{"generalInboxGetCampaigns"};
    struct Campaign {
        int campaignID = 0;
    };
    static constexpr EventType<Campaign> TYPE_UI_CAMPAIGN_COLLECT{"generalCollectCampaignPrize"};

    // The store.
    static constexpr EventType<Text> TYPE_PURCHASE_ITEM{"generalPurchaseItem"};  // the store's id of a package
    static constexpr EventType<> TYPE_QUENLA_REOPEN_LAST_PURCHASE{"generalQuenlaReopenLastPurchase"};
    struct PaymentClosed {
        bool needToTrigger = false;  // by the player, not by a purchase
    };
    static constexpr EventType<PaymentClosed> ON_PAYMENT_CLOSED{"onPaymentClosed"};
    static constexpr EventType<> OPEN_APP_IN_STORE{"openAppInStore"};
    static constexpr EventType<> TYPE_UI_OFFER_CLOSED{"generalOfferClosed"};
    static constexpr EventType<> TYPE_UI_OFFER_READY{"generalOfferReady"};
    static constexpr EventType<> TYPE_UI_PLAY_REWARD_VIDEO{"generalPlayRewardVideo"};

    // Settings.
    struct Settings {
        std::vector<Setting> settingsData;
    };
    static constexpr EventType<Settings> TYPE_UI_SETTINGS_UPDATE{"generalSaveSettings"};
    static constexpr EventType<> TYPE_UI_SELF_USER_WINDOW{"generalSelfUserWindow"};
    static constexpr EventType<> TYPE_OPEN_LANG_OPTIONS{"generalLangOptions"};
    static constexpr EventType<> TYPE_OPEN_CONSENT_FORM{"generalConsentForm"};
    static constexpr EventType<> TYPE_UI_CHECK_MOBILE_INIT{"generalCheckMobileInit"};
    static constexpr EventType<> TYPE_UI_ADD_CAMERA_IMAGE{"generalAddCameraImage"};
    static constexpr EventType<Text> TYPE_UI_SEND_ANALYTICS{"generalSendAnalytics"};
};

}  // namespace tilvora
