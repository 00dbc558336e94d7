#include "logic/community/Inbox.h"

#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/records/Conventions.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/store/CampaignsDataManager.h"

namespace tilvora {

namespace {

constexpr double PATIENCE = 45;  // seconds; two calls that end by themselves take 40
constexpr size_t MOST_REQUESTS = 20;

// Kinds of gifts.
constexpr uint32_t BOOSTER = 98, LOTTERY = 152, CREDITS = 153, LOTTERY_WIN = 154;

void setBadge(size_t count) {
    services().notifications->setBadge(static_cast<int>(count));
}

/// The answer to a wish: who only asks has nothing to give yet.
std::string statusFor(uint32_t requestType) {
    return requestType == 1 ? "opened" : "given";
}

}  // namespace

void Inbox::loadUserRequestList(AskedBy who) {
    if (who == AskedBy::Player) _isByUser = _isWanted = true;
    const bool isOnItsWay = _state == State::AwaitsRequests || _state == State::AwaitsCampaigns;
    if (isOnItsWay) return;
    _isByUser = who == AskedBy::Player;
    CommunityManager& community = CommunityManager::instance();
    if (!community.features.isActiveFeature(ActiveFeatures::REQUESTS_FEATURE)) {
        _isWanted = false;
        return;
    }
    _state = State::AwaitsRequests;
    time().restart(PATIENCE, this, &Inbox::stopWaiting);
    rest().ask(RestCalls::USER_REQUESTS, {community.userID}, this, &Inbox::onRequests);
}

void Inbox::prepare() {
    if (_state == State::Empty) loadUserRequestList(AskedBy::HomeScreen);
}

void Inbox::show() {
    if (_state == State::Ready) return openInboxUI();
    _isWanted = true;
    prepare();
}

void Inbox::onRequests(RestReply& reply) {
    if (_state != State::AwaitsRequests) return;
    if (!reply.document) return stopWaiting();
    _requests = parseUserRequestListObject(reply.document);
    if (_requests.size() > MOST_REQUESTS) _requests.resize(MOST_REQUESTS);
    track("updateInbox_" + std::to_string(_requests.size()));
    setBadge(_requests.size());
    _state = State::AwaitsCampaigns;
    Campaigns& campaigns = CommunityManager::instance().campaigns;
    campaigns.stop();  // one that still runs would make the player wait for its next turn
    if (!campaigns.start()) stopWaiting();
}

void Inbox::onCampaigns(const CommunityUserCampaigns& campaigns) {
    CampaignsDataManager& missions = CampaignsDataManager::instance();
    missions.setCampaigns(campaigns);
    if (ScreenState::isBG() || ScreenState::currentScreen() != ScreenState::SCREEN_HOME) return;
    if (missions.rewardCampaign()) services().adverts->prepareRewardedVideo();
    time().cancel(this, &Inbox::stopWaiting);
    _state = State::Ready;
    // Once the player has opened it, later campaigns are news for the open window.
    if (_isWanted || _isByUser) openInboxUI();
    loadingOnlyForAdverts = false;
}

void Inbox::stopWaiting() {
    const bool hasRequests = _state == State::AwaitsCampaigns;
    if (_state == State::Empty || _state == State::Ready) return;
    time().cancel(this, &Inbox::stopWaiting);
    _state = State::Empty;
    const bool isWanted = std::exchange(_isWanted, false);
    if (isWanted && hasRequests) {
        openInboxUI();
    } else if (isWanted && _isByUser) {
        GeneralModel::instance().showWindow("tooltip", "UI_CheckInternet");
    }
    loadingOnlyForAdverts = false;
}

void Inbox::openInboxUI() {
    track("updateScreen_openInboxUI");
    _state = State::Empty;
    _isWanted = false;
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_INBOX_UPDATE,
                                  {.userReqArr = &_requests,
                                   .isByUser = _isByUser,
                                   .loadingOnlyForAdverts = std::exchange(loadingOnlyForAdverts, false)});
}

void Inbox::leaveHome() {
    time().cancel(this);
    _state = State::Empty;
    _isByUser = _isWanted = loadingOnlyForAdverts = false;
}

void Inbox::forgetPlayer() {
    endStarted();
    leaveHome();
    _requests.clear();
}

// What the player does with a request.

void Inbox::updateUserRequest(const CommunityUserRequest& request, const std::string& newStatus) {
    rest().ask(RestCalls::UPDATE_USER_REQUEST,
               {CommunityManager::instance().userID, toText(request.requestId), newStatus},
               {this, &Inbox::onUpdated, request});
}

void Inbox::onUpdated(const CommunityUserRequest& request, RestReply& reply) {
    if (!reply.document) return CommunityManager::instance().checkBalance();
    const CommunityUserRequest approved = parseUserRequestObject(reply.document);
    const bool isTaken = equalsAnyCase(approved.status, "activated");
    const bool isDeclined = equalsAnyCase(approved.status, "declined");
    if (request.rsvId == CREDITS || request.rsvId == LOTTERY_WIN) {
        if (!isDeclined) CommunityManager::instance().receive({.credits = static_cast<int>(request.creditsAmount)});
    } else if (isTaken) {
        CommunityManager::instance().receive(
            {.boosters = request.rsvId == BOOSTER ? 1 : 0, .lottery = request.rsvId == LOTTERY ? 1 : 0});
    }
    std::erase_if(_requests, [&](const auto& one) { return one.requestId == request.requestId; });
    setBadge(_requests.size());
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_REQUESTS_APPROVE, {&approved});
}

void Inbox::createUserRequest(const CommunityUserRequest& request, const std::string& friendIds) {
    if (friendIds.empty()) return;
    rest().tell(RestCalls::CREATE_USER_REQUEST, {},
                bodyOf("UserRequestFriends", {{"UserID", CommunityManager::instance().userID},
                                              {"RequestType", toText(request.requestType)},
                                              {"Status", statusFor(request.requestType)},
                                              {"RSV_ID", toText(request.rsvId)},
                                              {"FBFriendsList", friendIds}}));
}

void Inbox::createUserRequest_pwf(const std::string& friendUserId) {
    constexpr const char* GIVER = "7950";  // the game itself
    constexpr uint32_t INVITATION = 10;
    rest().tell(RestCalls::CREATE_USER_REQUEST_BY_ID, {},
                bodyOf("UserRequestFriendByUserID", {{"UserID", GIVER},
                                                     {"RequestType", toText(INVITATION)},
                                                     {"Status", statusFor(INVITATION)},
                                                     {"RSV_ID", toText(CREDITS)},
                                                     {"FriendUserID", friendUserId},
                                                     {"Amount", toText(RoomTypesManager::instance().pwf_bonus)}}));
}

}  // namespace tilvora
