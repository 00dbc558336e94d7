#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/Calendar.h"
#include "base/Xml.h"

namespace tilvora {

/// What a request brings. The service knows more kinds.
namespace GiftKind {
inline constexpr uint32_t BOOSTER = 98, LOTTERY = 152, COINS = 153, LOTTERY_WIN = 154;
}

/// What a player does by a request. The game's own gifts of coins have further types, one for each occasion.
namespace RequestType {
inline constexpr uint32_t ASKS = 1, SENDS = 2, INVITATION = 10;
}

/// What waits in the inbox: a gift, a bonus, or somebody who asks for help.
struct CommunityUserRequest {
    uint32_t requestId = 0;
    std::string status;  // "opened", "given", "activated"
    uint32_t gift = 0;   // a GiftKind
    uint32_t friendUserId = 0;
    std::string friendAvatarURL, friendDisplayName;
    std::optional<Date> createdDate;
    uint32_t daysPassed = 0, hoursPassed = 0;  // since it changed
    uint32_t initiatorUserID = 0;
    std::string friendFBUserID, initiatorFBUserID;
    uint32_t creditsAmount = 0;
    uint32_t requestType = 0;  // a RequestType
};

CommunityUserRequest parseUserRequestObject(const Xml& request);
std::vector<CommunityUserRequest> parseUserRequestListObject(const Xml& list);

}  // namespace tilvora
