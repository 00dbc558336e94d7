#include "logic/community/CommunityManager.h"

#include "base/Device.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/ProfileLoads.h"
#include "logic/general/GeneralController.h"
#include "logic/general/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr double KEEP_ALIVE = 180;  // seconds

GameModel& game() {
    return models().game;
}

PollingProcess::Rhythm mandatoryRhythm() {
    const Configuration& settings = BasicResourceManager::instance().configuration();
    return {settings.mandatoryDataProcessInterval, settings.mandatoryDataProcessRepeat};
}

/// Where the player is, as the service counts it; 0 says nothing.
int presence() {
    const std::string& screen = ScreenState::currentScreen();
    if (screen == ScreenState::SCREEN_HOME) return 2;
    if (screen != ScreenState::SCREEN_GAME) return 0;
    const PlayerModel* self = models().table.selfPlayer();
    const bool isPlaying = self && self->playerInGame && game().isGameProgressStatus();
    return ScreenState::isPWFmode && !isPlaying ? -3 : 1;  // -3: a friend may join
}

}  // namespace

CommunityManager::CommunityManager()
    : Single("CommunityManager"),
      // The first answer stops it: when it runs out there was none, and nobody gets into that room without.
      _room([this] { loadRoomSettings(); }, [this] { switchREST("userRoom"); }),
      _selfUser([this] { loadSelfUserData(); },
                [this] {
                    if (!game().account.wasSelfUserLoaded()) switchREST("selfUser");
                }),
      _skill([this] { getSelfUserSkillData(); }, [] {}),
      _balance([this] { loadUserBalance(); },
               [this] {
                   if (!game().account.wasUserBalanceLoaded()) switchREST("userBalance");
               }) {}

void CommunityManager::init(const std::string& userName) {
    rest().init(BasicResourceManager::instance().restURL(), userName);
}

// The processes.

void CommunityManager::activateUserRoomProcess(bool isOn) {
    const Configuration& settings = BasicResourceManager::instance().configuration();
    if (isOn) {
        _room.start({settings.userRoomProcessInterval, settings.userRoomProcessRepeat});
    } else {
        _room.stop();
    }
}

void CommunityManager::activateSelfUserProcess(bool isOn) {
    if (isOn) {
        _selfUser.start(mandatoryRhythm());
    } else {
        _selfUser.stop();
    }
}

void CommunityManager::activateUserBalanceProcess(bool isOn) {
    if (!isOn) return _balance.stop();
    if (!_balance.isRunning()) _lastUserBalance = game().account.userBalance;
    _balance.start(mandatoryRhythm());
}

void CommunityManager::activateSelfUserInfoProcess(bool isOn) {
    if (isOn) {
        _skill.start({.interval = 8, .repeat = 5}, PollingProcess::First::AfterInterval);
    } else {
        _skill.stop();
    }
}

void CommunityManager::switchREST(const std::string& process) {
    BasicResourceManager& resources = BasicResourceManager::instance();
    const Configuration& settings = resources.configuration();
    const std::string& other = settings.getOtherREST(resources.restURL());
    if (settings.switchToREST == -1) {
        return resources.pingServer("ERR_NO_REST_RESPONSE_original_" + process, false);
    }
    if (settings.switchToREST == 0 || other.empty()) {
        _selfUser.stop();
        _balance.stop();
        _room.stop();
        return resources.pingServer("ERR_NO_REST_RESPONSE_no_switch_" + process);
    }
    if (_wasRESTswitched) {
        _selfUser.stop();
        _room.stop();
        return resources.pingServer("ERR_NO_REST_WROKING_" + process);
    }
    // Once rules were known, a search for those of the next room simply goes on at the new address.
    const bool asksForRoomAnew = process == "userRoom" || (_room.isRunning() && !logic().entry.userRoomDataLoaded);
    _selfUser.stop();
    _balance.stop();
    if (asksForRoomAnew) _room.stop();
    _wasRESTswitched = true;
    resources.setRestURL(other);
    rest().init(other, rest().authorName);
    if (!game().account.wasSelfUserLoaded()) activateSelfUserProcess(true);
    if (!game().account.wasUserBalanceLoaded()) activateUserBalanceProcess(true);
    if (asksForRoomAnew) activateUserRoomProcess(true);
}

// The player.

void CommunityManager::loadSelfUserData() {
    rest().ask(RestCalls::USER_DATA, {userID}, this, &CommunityManager::onSelfUser);
}

void CommunityManager::takeSelf(const CommunityUser& user) {
    UserAccount& account = game().account;
    account.updateActiveProducts(user);
    account.updateUserBalance(user.userBalance);
    if (_balance.isRunning() && user.userBalance != _lastUserBalance) _balance.stop();
    GeneralModel::instance().updateUserBalance(
        {.userBalance = user.userBalance, .boosters = user.activatedBoosters, .lottery = user.activatedLottery});
}

void CommunityManager::onSelfUser(RestReply& reply) {
    if (!reply.document) return;
    _selfUser.stop();
    const CommunityUser user = parseUserData(reply.document);
    game().account.updateSelfUser(user);
    takeSelf(user);
    GeneralModel::instance().updateUserSkill(user.gameSkill, user.rankPercent);
}

void CommunityManager::loadUserBalance() {
    rest().ask(RestCalls::USER_DATA, {userID}, this, &CommunityManager::onBalance);
}

void CommunityManager::onBalance(RestReply& reply) {
    if (!reply.document) return;
    const CommunityUser user = parseUserData(reply.document);
    game().account.updateSelfUserInfo(user);
    takeSelf(user);
}

void CommunityManager::getSelfUserSkillData() {
    rest().ask(RestCalls::USER_DATA, {userID}, this, &CommunityManager::onSkill);
}

void CommunityManager::onSkill(RestReply& reply) {
    if (!reply.document || !game().account.selfUser) return;
    const CommunityUser user = parseUserData(reply.document), &known = *game().account.selfUser;
    if (user.gameSkill == known.gameSkill && user.rankPercent == known.rankPercent) return;
    _skill.stop();
    GeneralModel::instance().updateUserSkill(user.gameSkill, user.rankPercent);
    game().account.updateSelfUserInfo(user);
}

void CommunityManager::checkFutureSkill() {
    int ranks = 0;
    for (const PlayerModel& player : models().table.players()) {
        if (player.playerIsSitting && player.profile()) ranks += player.profile()->rank;
    }
    rest().ask(RestCalls::FUTURE_SKILL, {logic().membershipID, toText(ranks)}, this, &CommunityManager::onFutureSkill);
}

void CommunityManager::onFutureSkill(RestReply& reply) {
    game().account.futureSkillVector = parsePlayersSkills(reply.document);
}

void CommunityManager::saveSelfUserInfo(const CommunityUser& user) {
    rest().tell(RestCalls::SET_USER, {toText(user.id)}, parseUserInfoToXML(user));
}

void CommunityManager::keepAlive() {
    time().cancel(this, &CommunityManager::keepAlive);
    const int where = presence();
    if (where == 0 || userID.empty()) return;
    rest().tell(RestCalls::KEEP_ALIVE, {userID, toText(where), device().id()});
    time().after(KEEP_ALIVE, this, &CommunityManager::keepAlive);
}

// Rooms and the others there.

void CommunityManager::loadRoomSettings() {
    const std::string& room = game().room.roomID;
    if (room.empty()) return;
    const RestCall& call = ScreenState::isPWFmode ? RestCalls::ROOM_UNCACHED : RestCalls::ROOM;
    rest().ask(call, {room}, this, &CommunityManager::onRoom);
}

void CommunityManager::onRoom(RestReply& reply) {
    if (!reply.document) return;
    _room.stop();
    game().updateUserRoomSettings(parseUserRoomSettingsObject(reply.document));
}

void CommunityManager::saveUserRoom(const CommunityUserRoom& room) {
    rest().ask(RestCalls::SET_ROOM, {}, this, &CommunityManager::onRoom, parseRoomToXML(room));
}

void CommunityManager::createSelfUserRoomId() {
    rest().ask(RestCalls::OWN_ROOMS, {userID}, this, &CommunityManager::onOwnRooms);
}

void CommunityManager::onOwnRooms(RestReply& reply) {
    // "PRIVATE,PRACTICE"
    const std::vector<std::string> ids = split(reply.document.child("Values").text());
    if (reply.document && ids.size() > 1) GeneralController::instance().goToRoom(toInt(ids[1]));
}

void CommunityManager::loadPlayerProfileDataByPM(PlayerModel& player) {
    if (player.isPlayerSelf() && game().account.selfUser) return player.updateCommunityWithSelf();
    if (player.membershipID.empty()) return;
    ProfileLoads::instance().load(player.membershipID);
}

}  // namespace tilvora
