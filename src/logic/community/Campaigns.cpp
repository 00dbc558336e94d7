/*
 * Polls the service for the player's campaigns until a list comes, hands the list to the inbox,
 * and collects prizes one call at a time. A collected prize is dropped from CampaignsDataManager
 * and its gift goes to CommunityManager::receive. When an ordinary prize is not confirmed, a new
 * list decides what the player is told. A reward for a watched video that could not be sent is
 * kept in _owed and asked for again once the service answers.
 */
#include "logic/community/Campaigns.h"

#include <algorithm>
#include <utility>

#include "base/Loose.h"
#include "framework/Labels.h"
#include "framework/Logger.h"
#include "framework/records/CommunityCampaigns.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/InboxEvents.h"
#include "logic/model/CampaignsDataManager.h"

namespace tilvora {

namespace {

bool isListed(int campaignID) {
    using Campaign = CampaignsDataManager::Campaign;
    return std::ranges::count(CampaignsDataManager::instance().userCampaigns(), campaignID, &Campaign::campaignID) > 0;
}

}  // namespace

bool Campaigns::start() {
    if (!CommunityManager::instance().features.admit(ActiveFeatures::CAMPAIGNS_FEATURE)) return false;
    // A start while the polling runs is no new try and is not counted.
    if (!_process.isRunning()) ++_tries;
    _process.start(RHYTHM);
    return true;
}

void Campaigns::load() {
    rest().ask(RestCalls::CAMPAIGNS, {CommunityManager::instance().userID}, this, &Campaigns::onCampaigns);
}

void Campaigns::onCampaigns(RestReply& reply) {
    Inbox& inbox = CommunityManager::instance().inbox;
    if (!reply.document) return inbox.stopWaiting();
    stop();
    // From now on a round of polling that ends without a list is logged at once, with no extra
    // call.
    _tries = ENOUGH;
    inbox.onCampaigns(parseUserCampaignsObject(reply.document));
}

void Campaigns::onEnd() {
    // Starts and ends both count. If nothing ever comes, the first start makes 1 and its end 2,
    // the second round 3 and 4, and the third start 5, so the third end writes the log. The
    // earlier ends make one more call each.
    if (_tries < ENOUGH) {
        ++_tries;
        return load();
    }
    Logger::instance().sendLog("NO_REST_WORKING_campaigns", toReal(CommunityManager::instance().userID),
                               std::string("site=") + BasicResourceManager::translationProvider +
                                   ";country=" + BasicResourceManager::countryCode);
}

/// The prize goes along with the call: until the answer the list may have changed.
void Campaigns::getCollectCampaign(int campaignID) {
    collect({campaignID, CampaignsDataManager::instance().prizeOf(campaignID)});
}

void Campaigns::collect(const Prize& prize) {
    rest().ask(RestCalls::COLLECT_CAMPAIGN, {CommunityManager::instance().userID, toText(prize.campaignID)},
               {this, &Campaigns::onCollected, prize});
}

void Campaigns::onServiceBack() {
    // One answer is enough to try everything owed; onCollected listens again if a call still can't
    // be sent.
    rest().unlisten(REST_ANSWERED, this, &Campaigns::onServiceBack);
    // The list is emptied before the loop, so a prize that fails again goes into a fresh list and
    // not into the one being walked through.
    for (const Prize& prize : std::exchange(_owed, {})) collect(prize);
}

void Campaigns::onCollected(const Prize& prize, RestReply& reply) {
    const int campaignID = prize.campaignID;
    GeneralModel& general = GeneralModel::instance();
    CommunityManager& community = CommunityManager::instance();
    CampaignsDataManager& missions = CampaignsDataManager::instance();
    CampaignResult result{.campaignID = campaignID};
    if (reply.document) result.isWinner = parseCampaignResult(reply.document).isWinner;
    const bool isReward = missions.rewardCampaign() && missions.rewardCampaign()->campaignID == campaignID;
    if (isReward) track("updateCollectCamp_reward_" + toText(result.isWinner));
    // Only an unsent call is kept. If it was sent and the answer got lost, the prize may have been
    // granted already, and the balance check further down finds that out.
    if (isReward && reply.isUnsent) {  // a video is watched once, so nobody can ask again
        _owed.push_back(prize);
        rest().listen(REST_ANSWERED, this, &Campaigns::onServiceBack);
        return general.showWindow("tooltip", "UI_CheckInternet");
    }
    if (!result.isWinner && !isReward) {
        community.checkBalance();  // only the answer may have been lost
        if (isListed(campaignID))  // else another press has collected it meanwhile
            rest().ask(RestCalls::CAMPAIGNS, {community.userID}, {this, &Campaigns::onDoubt, campaignID});
        return;
    }
    if (result.isWinner) {
        missions.drop(campaignID);
        constexpr double COINS_HAVE_FLOWN = 1.8;  // seconds; a watched video's window sends them to the balance
        community.receive(prize.gift, isReward ? COINS_HAVE_FLOWN : 0);
    } else {
        // Only a video reward gets here: it was refused, or its answer was lost after sending.
        general.showWindow("tooltip", "UI_Inbox_Later");
        community.checkBalance();  // only the answer may have been lost
    }
    // The event points to the local result, which is gone when this method returns.
    general.send(isReward ? GeneralModelEvent::TYPE_USER_CAMPAIGN_REWARD_RESULT
                          : GeneralModelEvent::TYPE_USER_CAMPAIGN_COLLECT_RESULT,
                 {&result, reply.isLost});
    result.isWinner ? community.inbox.tellNews() : community.inbox.reload();
}

/// The prize did not come. When a new list lacks it, another device of the player has collected it, or only the answer
/// was lost.
void Campaigns::onDoubt(int campaignID, RestReply& reply) {
    // The new list has to be in place before isListed looks. Without a document the check uses the
    // list as it stands.
    if (reply.document) CommunityManager::instance().inbox.onCampaigns(parseUserCampaignsObject(reply.document));
    GeneralModel& general = GeneralModel::instance();
    const bool isThere = isListed(campaignID);
    general.showWindow("tooltip", isThere ? "UI_Inbox_Later" : "UI_Inbox_Taken");
    const CampaignResult none{.campaignID = campaignID};
    if (isThere) general.send(GeneralModelEvent::TYPE_USER_CAMPAIGN_COLLECT_RESULT, {&none});
}

void Campaigns::forgetPlayer() {
    stop();
    // collect() takes the user ID at the time of the call, so a prize left here would be claimed
    // for the next player.
    _owed.clear();
    endStarted();
}

}  // namespace tilvora
