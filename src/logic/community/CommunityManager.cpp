/*
 * Joins the parts of the community code: it starts the REST service, announces the player's coming
 * and leaving, books gifts and moves to another REST address when the present one fails. A gift is
 * added to the account at once, shown after a pause and then checked against the service by
 * loading the player's profile. The switch of address happens at most once; a later failure only
 * stops processes and pings the server.
 */
#include "logic/community/CommunityManager.h"

#include "base/Time.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/FriendsOnline.h"
#include "logic/community/ProfileLoads.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void CommunityManager::init(const std::string& userName) {
    rest().init(BasicResourceManager::instance().restURL(), userName);
}

void CommunityManager::onPlayerKnown() {
    // The campaign data get their player before PLAYER_KNOWN goes out, so listeners can already
    // use them.
    CampaignsDataManager::instance().init(rest().authorName, userID);
    registration.mobilePlayerDataUpdate();
    send(PLAYER_KNOWN);
}

void CommunityManager::forgetPlayer() {
    rest().forgetPlayer();
    self.forgetPlayer();
    rooms.giveUp();
    inbox.forgetPlayer();
    campaigns.forgetPlayer();
    bonuses.forgetPlayer();
    registration.forgetPlayer();
    FriendsOnline::instance().forgetPlayer();
    // Drops gifts still waiting to be shown and the balance check, which would otherwise run for a
    // player who has left.
    time().cancel(this);
    // Cleared before the event, so that listeners of PLAYER_LEFT find no player.
    userID.clear();
    send(PLAYER_LEFT);
}

// What the player gets.

void CommunityManager::receive(const Gift& gift, double shownAfter) {
    UserAccount& account = models().game.account;
    // Only the showing waits. With 500 credits and a pause of 1.5 seconds the account has them
    // now, the screen after 1.5 seconds, and the check follows 3 seconds later.
    account.activeBoosters += gift.boosters;
    account.activeLottery += gift.lottery;
    account.updateUserBalanceAdded(gift.credits);
    time().after(shownAfter, this, &CommunityManager::showGift, gift);
}

void CommunityManager::showGift(const Gift& gift) {
    const UserAccount& account = models().game.account;
    GeneralModel::instance().updateUserBalance({.userBalance = account.userBalance,
                                                .isDailyBonusCollect = gift.isDailyBonus,
                                                .playCreditsUpSound = gift.credits > 0 && !gift.isDailyBonus,
                                                .boosters = account.activeBoosters,
                                                .lottery = account.activeLottery});
    // The balance here may be wrong by now: a profile that came earlier has counted the gift already, an older one has
    // overwritten it since, or the service has counted bought coins a little late.
    constexpr double COINS_HAVE_FLOWN = 3;  // seconds
    // Restarting puts the check off: gifts shown less than 3 seconds apart share one, after the
    // last of them.
    time().restart(COINS_HAVE_FLOWN, this, &CommunityManager::checkBalance);
}

void CommunityManager::checkBalance() {
    self.activateSelfUserProcess(true);
}

void CommunityManager::showBalance() {
    // An empty gift adds nothing and plays no sound; the totals of the account are shown, and the
    // check follows as usual.
    showGift({});
}

void CommunityManager::switchREST(const std::string& process) {
    BasicResourceManager& resources = BasicResourceManager::instance();
    const Configuration& settings = resources.configuration();
    const std::string& other = settings.getOtherREST(resources.restURL());
    // With -1 the failure is only noted, and the running processes are left as they are.
    if (settings.switchToREST == -1) {
        return resources.noteIncident("ERR_NO_REST_RESPONSE_original_" + process);
    }
    self.activateSelfUserProcess(false);
    if (_wasRESTswitched) {
        rooms.activateUserRoomProcess(false);
        return resources.pingServer("ERR_NO_REST_WROKING_" + process);
    }
    self.activateUserBalanceProcess(false);
    if (settings.switchToREST == 0 || other.empty()) {
        rooms.activateUserRoomProcess(false);
        return resources.pingServer("ERR_NO_REST_RESPONSE_no_switch_" + process);
    }
    _wasRESTswitched = true;
    resources.setRestURL(other);
    // The address changes but the author name is kept, so the player stays the same for the
    // service.
    rest().init(other, rest().authorName);
    const UserAccount& account = models().game.account;
    // Only what has never been loaded is asked for again at the new address.
    if (!account.wasSelfUserLoaded()) self.activateSelfUserProcess(true);
    if (!account.wasUserBalanceLoaded()) self.activateUserBalanceProcess(true);
    // Once rules were known, a search for those of the next room simply goes on at the new address.
    if (process != "userRoom" && (!rooms.isAsking() || models().game.userRoomDataLoaded)) return;
    rooms.activateUserRoomProcess(false);
    rooms.activateUserRoomProcess(true);
}

void CommunityManager::loadPlayerProfileDataByPM(PlayerModel& player) {
    // The player's own profile is taken from the loaded record without a call. Others need a
    // membership ID, and without one nothing is loaded.
    if (player.isPlayerSelf() && models().game.account.selfUser) return player.updateCommunityWithSelf();
    if (player.membershipID.empty()) return;
    ProfileLoads::instance().load(player.membershipID);
}

}  // namespace tilvora
