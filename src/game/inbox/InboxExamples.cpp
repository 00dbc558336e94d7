/*
 * Builds inboxes with fixed contents, from a full one down to an empty one. Each goes through
 * inboxOf, which hands over the letters in the update itself but puts the missions into
 * CampaignsDataManager, where the inbox window looks for them. A new example therefore replaces
 * the missions of the one before.
 */
#include "game/inbox/InboxExamples.h"

#include <vector>

#include "framework/records/CommunityRequest.h"
#include "logic/model/CampaignsDataManager.h"

namespace tilvora {

namespace {

using Campaign = CommunityUserCampaignsProperties;

const std::vector<CommunityUserRequest> LETTERS = {
    {.requestId = 1, .status = "given", .rsvId = 98, .friendDisplayName = "Kenji", .friendFBUserID = "1"},
    {.requestId = 2, .status = "askforhelp", .rsvId = 152, .friendDisplayName = "Maximilian", .friendFBUserID = "2"},
    {.requestId = 3, .status = "given", .rsvId = 153, .creditsAmount = 20, .requestType = 12},
    {.requestId = 4, .status = "given", .rsvId = 154, .creditsAmount = 2},
    {.requestId = 5, .status = "given", .rsvId = 152, .friendDisplayName = "Tomás"}};

GeneralModelEvent::InboxUpdate inboxOf(size_t letters, std::vector<Campaign> missions = {}) {
    // The update carries only a pointer, so the list must outlive this call. All examples share
    // it: making another changes what an earlier update points to.
    static std::vector<CommunityUserRequest> shown;
    // `letters` must not be more than LETTERS holds; 1 takes just the first, and 0 leaves the list
    // empty.
    shown.assign(LETTERS.begin(), LETTERS.begin() + static_cast<std::ptrdiff_t>(letters));
    CampaignsDataManager::instance().setCampaigns({.campaigns = std::move(missions)});
    return {.userReqArr = &shown, .isByUser = true};
}

Campaign mission(int id, const char* title, std::vector<Campaign::RoomCondition> rooms) {
    Campaign campaign{.campaignID = id, .title = title, .giftCreditsAmount = 40, .timeLeft = 12029};
    campaign.rooms = std::move(rooms);
    return campaign;
}

}  // namespace

GeneralModelEvent::InboxUpdate fullInbox() {
    Campaign mix = mission(3, "PlayRoom", {{1, 3, 0}, {8, 2, 0}});
    mix.giftBoostersAmount = 1;
    mix.giftLotteryAmount = 2;
    // Without rooms a campaign is shown as a letter, so this one and the news cover that kind of
    // row.
    Campaign bundle = mission(4, "timer_purchase_gift", {});
    bundle.giftBoostersAmount = 3;
    bundle.conditionsList = {{"PurchasesAmount_2", "1"}};
    Campaign news = mission(5, "summer", {});
    news.description = "A new room opens on Friday.";
    return inboxOf(LETTERS.size(),
                   {mission(1, "PlayRoom", {{7, 3, 3}}), mission(2, "WinRoom", {{14, 5, 3}}), mix, bundle, news});
}

GeneralModelEvent::InboxUpdate giftsOnly() {
    return inboxOf(LETTERS.size());
}

GeneralModelEvent::InboxUpdate oneLetter() {
    return inboxOf(1);
}

GeneralModelEvent::InboxUpdate emptyInbox() {
    return inboxOf(0);
}

}  // namespace tilvora
