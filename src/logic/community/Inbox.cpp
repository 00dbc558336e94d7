/*
 * Loads the player's requests, then the campaigns, and tells the screens through events of
 * GeneralModel. _state leads through it: loadUserRequestList begins, onRequests fills the list and
 * starts the campaigns, onCampaigns makes it Ready, and openInboxUI or giveUp sets it back to
 * Empty. _isWanted and _isByUser decide whether the end of a load opens the inbox, shows a tooltip
 * or only tells news. Collecting a request runs beside this; when its answer is lost, the request
 * waits in _doubtful until a list or the end of the wait settles it.
 */
#include "logic/community/Inbox.h"

#include <algorithm>

#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/records/Conventions.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/InboxEvents.h"
#include "logic/model/CampaignsDataManager.h"

namespace tilvora {

namespace {

constexpr double PATIENCE = 45;  // seconds; two calls without an answer take 40
constexpr const char* NO_ANSWER = "UI_CheckInternet";

using enum CommunityUserRequest::Gift;

void setBadge(size_t count) {
    services().notifications->setBadge(static_cast<int>(count));
}

/// What is given counts as given at once; a player's wish stays open until the friend answers.
std::string statusFor(uint32_t requestType) {
    return requestType == 1 ? "opened" : "given";
}

}  // namespace

void Inbox::loadUserRequestList(AskedBy who) {
    if (ScreenState::isBG()) return;                   // the return begins anew
    time().cancel(this, &Inbox::loadUserRequestList);  // the player was quicker
    // Set even when a load is already on its way: the press joins that load, whose end then opens
    // the inbox or explains why not.
    if (who == AskedBy::Player) _isByUser = _isWanted = true;
    if (_isByUser) _sign.comeSoon();
    const bool isOnItsWay = _state == State::AwaitsRequests || _state == State::AwaitsCampaigns;
    if (isOnItsWay) return;
    // Only a new load gets here. One for the home screen clears the mark of an earlier press, but
    // leaves _isWanted alone, which show may just have set.
    _isByUser = who == AskedBy::Player;
    CommunityManager& community = CommunityManager::instance();
    if (!community.features.admit(ActiveFeatures::REQUESTS_FEATURE)) {
        _sign.go();
        // The wish is dropped in any case, but only a press gets the tooltip.
        if (std::exchange(_isWanted, false) && _isByUser)
            GeneralModel::instance().showWindow("tooltip", "UI_notAvailable");
        return;
    }
    _state = State::AwaitsRequests;
    // One wait for both answers, as onRequests does not restart it: requests that take 30 s leave
    // 15 s for the campaigns.
    time().restart(PATIENCE, this, &Inbox::stopWaiting);
    rest().ask(RestCalls::USER_REQUESTS, {community.userID}, this, &Inbox::onRequests);
}

void Inbox::prepare() {
    if (_state == State::Empty) loadUserRequestList(AskedBy::HomeScreen);
}

// Opens the inbox unasked, at most until it has been opened in this visit. When nothing is ready,
// the wish is kept in _isWanted for the load to fulfil.
void Inbox::show() {
    if (_wasTold || ScreenState::isBG()) return;
    if (_state == State::Ready) {
        track("updateScreen_openInboxUI");
        return openInboxUI();
    }
    _isWanted = true;
    prepare();
}

void Inbox::onRequests(RestReply& reply) {
    // An answer that comes after the wait was given up is dropped.
    if (_state != State::AwaitsRequests) return;
    if (!reply.document) return giveUp(reply.isAnswered ? "UI_ServerProblem" : NO_ANSWER);
    // Must be empty first, since list only fills up what is there.
    _requests.clear();
    _unlisted = parseUserRequestListObject(reply.document);
    list();
    // Only now do both lists hold what the service knows, so doubts can be settled against them.
    settleDoubts();
    track("updateInbox_" + std::to_string(_requests.size()));
    // Set before the campaigns start: onCampaigns opens the inbox only in this state, and giveUp
    // takes it as the sign that the requests have come. If start fails, the inbox therefore still
    // opens with them.
    _state = State::AwaitsCampaigns;
    Campaigns& campaigns = CommunityManager::instance().campaigns;
    campaigns.stop();  // a poll that still runs would make the player wait for its next turn
    if (!campaigns.start()) stopWaiting();
}

// Moves requests from the front of _unlisted until 20 are shown. Of 25, 20 are listed and 5 wait;
// when one is collected, the next moves up and the badge stays at 20. The subtraction is unsigned,
// so _requests must not hold more than 20 here.
void Inbox::list() {
    constexpr size_t MOST_REQUESTS = 20;
    const auto next = _unlisted.begin();
    const auto end = next + std::min(_unlisted.size(), MOST_REQUESTS - _requests.size());
    _requests.insert(_requests.end(), next, end);
    _unlisted.erase(next, end);
    setBadge(_requests.size());
}

void Inbox::onCampaigns(const CommunityUserCampaigns& campaigns) {
    CampaignsDataManager& missions = CampaignsDataManager::instance();
    missions.setCampaigns(campaigns);
    // The campaigns are stored wherever the player is; only the events need home.
    if (ScreenState::isBG() || !ScreenState::atHome()) return;
    CommunityManager::instance().send(CommunityManager::CAMPAIGNS_TOLD);
    const bool isAwaited = _state == State::AwaitsCampaigns;
    track(isAwaited && _isWanted ? "updateCampaigns1" : "updateCampaigns2");
    // Campaigns can also come without a load that waits for them; then an inbox opened before just
    // gets the news.
    if (!isAwaited) return tellNews();
    time().cancel(this, &Inbox::stopWaiting);
    _state = State::Ready;
    _isWanted ? openInboxUI() : tellNews();
}

void Inbox::stopWaiting() {
    giveUp(NO_ANSWER);
}

// Ends a wait. With the requests there and only the campaigns missing, the inbox opens if it is
// wanted, and the reason goes unused. Without them the reason is shown, but only after a press.
void Inbox::giveUp(const char* reason) {
    const bool hasRequests = _state == State::AwaitsCampaigns;
    if (_state == State::Empty || _state == State::Ready) return;
    time().cancel(this, &Inbox::stopWaiting);
    _sign.go();
    _state = State::Empty;
    // If the requests did not come, this judges by the list from before.
    settleDoubts();
    const bool isWanted = std::exchange(_isWanted, false);
    if (hasRequests) {
        isWanted ? openInboxUI() : tellNews();
    } else if (isWanted && _isByUser) {
        GeneralModel::instance().showWindow("tooltip", reason);
    }
}

void Inbox::openInboxUI() {
    _sign.go();
    // Empty although the list stays: the next load asks the service anew.
    _state = State::Empty;
    _isWanted = false;
    _wasTold = true;
    // The event points to the member itself, whose content changes with later answers.
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_INBOX_UPDATE,
                                  {.userReqArr = &_requests, .isByUser = std::exchange(_isByUser, false)});
}

void Inbox::tellNews() {
    // Screens that have not been given the inbox in this visit get no news of it.
    if (!_wasTold) return;
    GeneralModel::instance().send(GeneralModelEvent::TYPE_USER_INBOX_UPDATE,
                                  {.userReqArr = &_requests, .loadingOnlyForAdverts = true});
}

void Inbox::reload() {
    if (ScreenState::atHome()) loadUserRequestList(AskedBy::HomeScreen);
}

void Inbox::stop() {
    time().cancel(this);
    _sign.go();
    _state = State::Empty;
    settleDoubts();
    _isByUser = _isWanted = false;
}

void Inbox::leaveHome() {
    stop();
    // The one difference from stop: show may open the inbox by itself again in the next visit.
    _wasTold = false;
}

void Inbox::forgetPlayer() {
    endStarted();
    // Cleared before leaveHome, whose stop would otherwise show tooltips about requests of a
    // player who has left.
    _doubtful.clear();
    leaveHome();
    _requests.clear();
    _unlisted.clear();
    setBadge(0);
}

// What the player does with a request.

void Inbox::updateUserRequest(const CommunityUserRequest& request, const std::string& newStatus) {
    // The request goes along with the callback, so onUpdated knows which one is meant even when no
    // document comes.
    rest().ask(RestCalls::UPDATE_USER_REQUEST,
               {CommunityManager::instance().userID, toText(request.requestId), newStatus},
               {this, &Inbox::onUpdated, request});
}

void Inbox::onUpdated(const CommunityUserRequest& request, RestReply& reply) {
    CommunityManager& community = CommunityManager::instance();
    GeneralModel& general = GeneralModel::instance();
    if (!reply.document) {
        community.checkBalance();  // only the answer may have been lost
        const bool isListed = std::ranges::count(_requests, request.requestId, &CommunityUserRequest::requestId) > 0;
        if (!isListed) return;  // another press has collected it meanwhile
        // Noted before the reload, which may settle doubts itself.
        _doubtful.push_back(request);
        reload();
        // When no list is awaited, because the reload did not begin or the requests have already
        // come, the lists at hand decide.
        if (_state != State::AwaitsRequests) settleDoubts();  // no news will come, for example in the background
        return;
    }
    const CommunityUserRequest approved = parseUserRequestObject(reply.document);
    const bool isTaken = equalsAnyCase(approved.status, "activated");
    const bool isDeclined = equalsAnyCase(approved.status, "declined");
    // Boosters and tickets need the status "activated", while coins are given unless it is
    // "declined": any other status brings coins but no booster.
    if (request.rsvId == BOOSTER || request.rsvId == LOTTERY) {
        if (isTaken) community.receive({.boosters = request.rsvId == BOOSTER, .lottery = request.rsvId == LOTTERY});
    } else if (request.rsvId == CREDITS || request.rsvId == LOTTERY_WIN) {
        if (!isDeclined) community.receive({.credits = static_cast<int>(request.creditsAmount)});
    } else {
        community.checkBalance();  // a kind of gift that only the service knows
    }
    std::erase_if(_requests, [&](const auto& one) { return one.requestId == request.requestId; });
    // Fills the gap from _unlisted and sets the badge, before the screens hear of the change.
    list();
    // Points to a local object, valid only while send runs.
    general.send(GeneralModelEvent::TYPE_USER_REQUESTS_APPROVE, {&approved});
    tellNews();
}

void Inbox::settleDoubts() {
    GeneralModel& general = GeneralModel::instance();
    // The exchange empties _doubtful before the loop, so each request is settled once even if a
    // receiver leads back here.
    for (const CommunityUserRequest& request : std::exchange(_doubtful, {})) {
        const auto isIt = [&](const CommunityUserRequest& one) { return one.requestId == request.requestId; };
        // Requests beyond the first 20 are in _unlisted; without a look there they would be
        // reported as taken.
        const bool isThere = std::ranges::any_of(_requests, isIt) || std::ranges::any_of(_unlisted, isIt);
        // Another device of the player may have taken it, or only the answer was lost.
        general.showWindow("tooltip", isThere ? "UI_Inbox_Later" : "UI_Inbox_Taken");
        if (isThere) general.send(GeneralModelEvent::TYPE_USER_REQUESTS_APPROVE, {&request, false});
    }
}

void Inbox::createUserRequest(const CommunityUserRequest& request, const std::string& friendIds) {
    if (friendIds.empty()) return;
    rest().tellUntilHeard(RestCalls::CREATE_USER_REQUEST,
                          bodyOf("UserRequestFriends", {{"UserID", CommunityManager::instance().userID},
                                                        {"RequestType", toText(request.requestType)},
                                                        {"Status", statusFor(request.requestType)},
                                                        {"RSV_ID", toText(request.rsvId)},
                                                        {"FBFriendsList", friendIds}}));
}

void Inbox::createUserRequest_pwf(const std::string& friendUserId) {
    constexpr const char* GIVER = "7950";  // the game itself
    constexpr uint32_t INVITATION = 10;
    // The coins come from GIVER, so the player's own id is not in the body. Type 10 is not 1, so
    // statusFor gives "given".
    rest().tellUntilHeard(
        RestCalls::CREATE_USER_REQUEST_BY_ID,
        bodyOf("UserRequestFriendByUserID", {{"UserID", GIVER},
                                             {"RequestType", toText(INVITATION)},
                                             {"Status", statusFor(INVITATION)},
                                             {"RSV_ID", toText(uint32_t{CREDITS})},
                                             {"FriendUserID", friendUserId},
                                             {"Amount", toText(RoomTypesManager::instance().pwf_bonus)}}));
}

}  // namespace tilvora
