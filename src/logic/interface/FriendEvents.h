#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora::GeneralViewEvent {

struct Chat {
    std::string message;
};
inline constexpr EventType<Chat> TYPE_UI_SEND_CHAT{"generalSendMessage"};

/// The link to the player's own room.
struct RoomLink {
    std::string channel;  // "email", "sms", "whatsapp", "twitter" or anything that shares
};
inline constexpr EventType<RoomLink> SHARE_PWF{"share_pwf"};
struct Share {
    std::string eventName;  // "NEW_SKILL", "WINNER" or "DAILY_BONUS"
    std::string eventValue;
};
inline constexpr EventType<Share> TYPE_UI_SHARE_EVENT{"generalShareEvent"};
inline constexpr EventType<> TYPE_UI_INVITE_FRIENDS{"generalInviteFriends"};
inline constexpr EventType<> TYPE_UI_FRIEND_IS_ONLINE_CANCELED{"generalFriendIsOnlineCanceled"};

inline constexpr EventType<> SEND_EMAIL{"send_email"};  // to those who help players
inline constexpr EventType<> OPEN_APP_IN_STORE{"openAppInStore"};

}  // namespace tilvora::GeneralViewEvent
