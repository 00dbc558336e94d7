#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora {

/// The interface's half of the general bus: what the player wants, whatever screen he is on. The general view sends,
/// the general controller listens. Sub-types that only one feature needs come with it.
struct GeneralViewEvent {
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
    static constexpr EventType<> TYPE_UI_SELF_USER_WINDOW{"generalSelfUserWindow"};
    static constexpr EventType<> TYPE_STAND_UP{"generalStandUp"};
    static constexpr EventType<> TYPE_OPEN_LANG_OPTIONS{"generalLangOptions"};

    struct Text {
        std::string text;
    };
    static constexpr EventType<Text> TYPE_UI_SEND_CHAT{"generalSendMessage"};
    static constexpr EventType<Text> TYPE_UI_SEND_ANALYTICS{"generalSendAnalytics"};
    /// The link to the player's own room, by "email", "sms", "whatsapp", "twitter" or anything that shares.
    static constexpr EventType<Text> SHARE_PWF{"share_pwf"};
    static constexpr EventType<> LOGOUT_AND_RESET{"logoutAndReset"};
    static constexpr EventType<> SEND_EMAIL{"send_email"};
};

}  // namespace tilvora
