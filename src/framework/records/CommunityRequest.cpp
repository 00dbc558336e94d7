/*
 * Reads the letters of the inbox, one at a time or as a list. The table copies the fields, then
 * the name and the amount are corrected in place. The list goes through the same single parser, so
 * both ways give equal records.
 */
#include "framework/records/CommunityRequest.h"

#include "base/Fields.h"
#include "base/Xml.h"
#include "framework/records/Conventions.h"

namespace tilvora {

namespace {

constexpr Field<CommunityUserRequest> FIELDS[] = {
    {"RequestID", &CommunityUserRequest::requestId},
    {"Status", &CommunityUserRequest::status},
    {"RSV_ID", &CommunityUserRequest::rsvId},
    {"FriendUserID", &CommunityUserRequest::friendUserId},
    {"FriendAvatarUrl", &CommunityUserRequest::friendAvatarURL},
    {"FriendDisplayName", &CommunityUserRequest::friendDisplayName},
    {"FriendFBUserID", &CommunityUserRequest::friendFBUserID},
    {"InitiatorFBUserID", &CommunityUserRequest::initiatorFBUserID},
    {"Amt", &CommunityUserRequest::creditsAmount},
    {"RequestType", &CommunityUserRequest::requestType},
};

}  // namespace

CommunityUserRequest parseUserRequestObject(const Xml& xml) {
    CommunityUserRequest request = readFields(xml, FIELDS);
    request.friendDisplayName = shownName(request.friendDisplayName);
    // The field is unsigned, so a negative amount shows up as a huge one: -5 becomes
    // 4,294,967,291. Amounts up to 2,147,483,647 pass unchanged and still fit an int32_t.
    if (request.creditsAmount > INT32_MAX) request.creditsAmount = 0;  // less than nothing: no letter takes coins
    return request;
}

std::vector<CommunityUserRequest> parseUserRequestListObject(const Xml& list) {
    std::vector<CommunityUserRequest> requests;
    for (const Xml& item : list.children("UserRequest")) requests.push_back(parseUserRequestObject(item));
    return requests;
}

}  // namespace tilvora
