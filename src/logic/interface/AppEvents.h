#pragma once

#include <string>

#include "base/Events.h"

// The general bus: what logic and interface tell each other whatever screen is shown, by subject in the *Events.h of
// this folder. GeneralModelEvent is the logic's half: sent on the general model, carried out by the general view.
// GeneralViewEvent is the player's: sent on the general view, carried out by the general controller and its helpers.
// All is done when `send` returns; pointers hold during that call only.

namespace tilvora::GeneralModelEvent {

struct ScreenUpdate {
    std::string screenName;                                    // "init" or "home"; the game screen comes by itself
    enum State { None, LoggingIn, LoginChoice } state = None;  // of the login screen
};
inline constexpr EventType<ScreenUpdate> TYPE_SCREEN_UPDATE{"modelScreenUpdate"};

/// Asks the session for the screen of a login; it knows whether one is under way.
inline constexpr EventType<> LOGIN_WANTED{"modelLoginWanted"};

inline constexpr EventType<> TYPE_ON_APP_DEACTIVATE{"modelOnAppDeactivate"};
inline constexpr EventType<> TYPE_ON_APP_ACTIVATE{"modelOnAppActivat"};
// The screen that should stand there is to be looked after.
inline constexpr EventType<> TYPE_VERIFY_HOME_AVAILIBLE{"modelVerifyHome"};
inline constexpr EventType<> TYPE_VERIFY_INIT_AVAILIBLE{"modelVerifyInit"};
/// The internet can be reached: a window that says otherwise closes.
inline constexpr EventType<> INTERNET_FOUND{"modelInternetFound"};
/// A reconnect to the game server has begun.
inline constexpr EventType<> TYPE_RELOADED{"modelReloaded"};
/// The player takes part in a running game.
inline constexpr EventType<> TYPE_PLYAER_IN_GAME{"modelPlayerInGame"};

}  // namespace tilvora::GeneralModelEvent

namespace tilvora::GeneralViewEvent {

struct Navigation {
    std::string action;  // "home", "rooms", "vip", "practice", "my_room", "pwf", "exit"
    int param = 0;       // the room category, for "rooms" and "vip"
};
inline constexpr EventType<Navigation> TYPE_UI_NAVIGATE{"generalNavigatorClick"};
struct Login {
    std::string action;  // "guest_login", "fb_login", "fb_action", "logout", "logout_and_delete"
};
inline constexpr EventType<Login> TYPE_UI_LOGIN{"generalLoginClick"};
inline constexpr EventType<> TYPE_NET_RECONNECT{"generalReconnectClick"};
/// Whether the internet is back; the player pressed "Reconnect".
inline constexpr EventType<> TYPE_CHECK_CONNECTION{"generalCheckConnection"};
inline constexpr EventType<> TYPE_STAND_UP{"generalStandUp"};
/// Home from the results; in the background also out of the session.
inline constexpr EventType<> LOGOUT_AND_RESET{"logoutAndReset"};

struct Analytics {
    std::string label;
};
inline constexpr EventType<Analytics> TYPE_UI_SEND_ANALYTICS{"generalSendAnalytics"};

}  // namespace tilvora::GeneralViewEvent
