#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// What waits in the inbox: a gift, a bonus, or somebody who asks for help.
struct CommunityUserRequest {
    uint32_t requestId = 0;
    std::string status;  // "opened", "given", "activated"
    enum Gift : uint32_t { BOOSTER = 98, LOTTERY = 152, CREDITS = 153, LOTTERY_WIN = 154 };
    uint32_t rsvId = 0;  // the kind of gift
    uint32_t friendUserId = 0;
    std::string friendAvatarURL, friendDisplayName;
    std::string friendFBUserID, initiatorFBUserID;
    uint32_t creditsAmount = 0;
    enum Type : uint32_t { ASKS = 1, GIVES = 2 };  // between friends
    uint32_t requestType = 0;
};

CommunityUserRequest parseUserRequestObject(const Xml& request);
std::vector<CommunityUserRequest> parseUserRequestListObject(const Xml& list);

}  // namespace tilvora
