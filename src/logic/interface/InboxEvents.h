#pragma once

#include <string>
#include <vector>

#include "base/Events.h"
#include "framework/records/CommunityRequest.h"

namespace tilvora {

struct CampaignResult;

}  // namespace tilvora

// Gifts between friends, and missions. What they bring is in the models already, and the balance is told apart.

namespace tilvora::GeneralModelEvent {

struct InboxUpdate {
    const std::vector<CommunityUserRequest>* userReqArr = nullptr;
    bool isByUser = false;               // the player asked for it
    bool loadingOnlyForAdverts = false;  // nothing is to be opened: it is news for what is open, and for the badges
};
inline constexpr EventType<InboxUpdate> TYPE_USER_INBOX_UPDATE{"modelUserInboxUpdate"};
struct RequestApproved {
    const CommunityUserRequest* userReq = nullptr;
    bool isApproved = true;  // or the service has refused, or was not heard: the request waits as before
};
inline constexpr EventType<RequestApproved> TYPE_USER_REQUESTS_APPROVE{"modelUserRequestsApprove"};
struct CampaignCollected {
    const CampaignResult* resultObj = nullptr;
    bool isLost = false;  // the answer: the service may have paid or not
};
inline constexpr EventType<CampaignCollected> TYPE_USER_CAMPAIGN_COLLECT_RESULT{"modelUserCampaignsCollect"};
inline constexpr EventType<CampaignCollected> TYPE_USER_CAMPAIGN_REWARD_RESULT{"modelUserCampaignsRewardCollect"};

}  // namespace tilvora::GeneralModelEvent

namespace tilvora::GeneralViewEvent {

inline constexpr EventType<> TYPE_UI_INBOX_CLICK{"generalInboxClick"};
struct RequestUpdate {
    CommunityUserRequest request;
    std::string newStatus;
};
inline constexpr EventType<RequestUpdate> TYPE_UI_INBOX_REQUEST_UPDATE{"generalInboxRequestUpdate"};
struct NewRequest {
    CommunityUserRequest reqObject;
    std::vector<std::string> userIds;
};
inline constexpr EventType<NewRequest> TYPE_UI_CREATE_USER_REQUEST{"generalCreateRequest"};
inline constexpr EventType<> TYPE_UI_ASK_BOOSTERS{"generalAskforBoosters"};
inline constexpr EventType<> TYPE_UI_SEND_BOOSTERS{"generalSendBoosters"};
inline constexpr EventType<> TYPE_UI_SEND_LOTTERY{"generalSendLottery"};

inline constexpr EventType<> TYPE_UI_INBOX_CAMPAIGNS{"generalInboxGetCampaigns"};
struct Campaign {
    int campaignID = 0;
};
inline constexpr EventType<Campaign> TYPE_UI_CAMPAIGN_COLLECT{"generalCollectCampaignPrize"};

}  // namespace tilvora::GeneralViewEvent
