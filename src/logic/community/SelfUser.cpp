/*
 * Polls the service for the player's profile, coins and skill, stores what is new in the account
 * model, and tells the service where the player is. The three polls share one counter: ask numbers
 * each question, newsIn drops answers that bring no news, and take stores the coins and marks the
 * questions up to that one as outdated. So an answer taken for one poll also silences older
 * answers to the other two. Turn times stay on the device while they are being saved, so that
 * saveAgain can send them after a later login.
 */
#include "logic/community/SelfUser.h"

#include <utility>

#include "base/Device.h"
#include "base/Loose.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/TurnTimes.h"

namespace tilvora {

namespace {

constexpr double KEEP_ALIVE = 180;  // seconds
constexpr double TABLE_STANDS = 5;  // seconds; then the service hears it again, since friends look for those who wait
constexpr int WAITS_FOR_FRIENDS = -3;

UserAccount& account() {
    return models().game.account;
}

// Read from the configuration at each start of a poll, for the profile and the coins alike.
PollingProcess::Rhythm mandatoryRhythm() {
    const Configuration& settings = configuration();
    return {settings.mandatoryDataProcessInterval, settings.mandatoryDataProcessRepeat};
}

/// Where the player is, as the service counts it; 0 says nothing.
int presence() {
    const std::string& screen = ScreenState::currentScreen();
    if (screen == ScreenState::SCREEN_HOME) return 2;
    if (screen != ScreenState::SCREEN_GAME) return 0;
    const bool isPlaying = models().table.isSelfInGame() && models().game.isGameProgressStatus();
    // In this mode the player counts as waiting until they are in a running game. In other modes
    // the game screen gives 1 even before the game begins.
    return ScreenState::isPWFmode && !isPlaying ? WAITS_FOR_FRIENDS : 1;
}

/// Where the device keeps turn times that are on their way to the service.
std::string unsavedKey() {
    // The player's ID is part of the key, so two players on one device do not send each other's
    // turn times.
    return "round_time_unsaved_" + CommunityManager::instance().userID;
}

}  // namespace

SelfUser::SelfUser()
    : _selfUser([this] { loadSelfUserData(); }, [this] { onSelfUserEnd(); }),
      _balance([this] { loadUserBalance(); }, [this] { onBalanceEnd(); }),
      _skill([this] { getSelfUserSkillData(); }, [] {}) {}

// The counters are not reset: question numbers go on rising across logins.
void SelfUser::forgetPlayer() {
    for (PollingProcess* process : {&_selfUser, &_balance, &_skill}) process->stop();
    endStarted();
}

void SelfUser::ask(const RestCall& call, void (SelfUser::*operation)(int, RestReply&)) {
    rest().ask(call, {CommunityManager::instance().userID}, {this, operation, ++_asked});
}

// With _outdated at 7, an answer to question 7 is dropped and one to question 8 is read. A late
// answer with 500 coins passes when 400 are known; one with 400 or 300 does not.
std::optional<CommunityUser> SelfUser::newsIn(const CommunityUser& told, int question) const {
    if (question <= _outdated || toText(told.id) != CommunityManager::instance().userID) return std::nullopt;
    // Without the last game it is no news, unless the player has bought coins.
    if (account().isLate(told) && told.userBalance <= account().userBalance) return std::nullopt;
    return account().withLastGame(told);
}

// Profile and coins.

void SelfUser::activateSelfUserProcess(bool isOn) {
    _selfUser.stop();
    if (!isOn) return;
    // Set before the start, which asks at once: with _asked at 7, the new question is 8 and
    // counts. The other way round it would be outdated itself. Questions for coins and skill that
    // are still open are outdated as well.
    _outdated = _asked;
    _selfUser.start(mandatoryRhythm());
}

void SelfUser::outdateAnswers() {
    _outdated = _asked;
    if (_selfUser.isRunning()) activateSelfUserProcess(true);
}

void SelfUser::loadSelfUserData() {
    ask(RestCalls::SELF_DATA, &SelfUser::onSelfUser);
}

void SelfUser::onSelfUser(int question, RestReply& reply) {
    const CommunityUser told = parseUserData(reply.document);
    const std::optional<CommunityUser> user = newsIn(told, question);
    if (!user) return;
    // Judged before the account is updated, since isLate weighs the answer against the account. A
    // late answer that brings more coins is used, but the poll goes on.
    if (!account().isLate(told)) _selfUser.stop();  // else it is asked for again
    account().updateSelfUser(*user);
    take(question, *user);
    GeneralModel::instance().updateUserSkill(user->gameSkill, user->rankPercent);
}

/// The service cannot be reached. Its next answer to any call tells that it is back. At home there may be no other
/// call, so the profile is asked for again after a pause.
void SelfUser::onSelfUserEnd() {
    constexpr double PAUSE = 30;  // seconds
    rest().listen(REST_ANSWERED, this, &SelfUser::onServiceBack);
    if (account().wasSelfUserLoaded()) return time().restart(PAUSE, this, &SelfUser::onServiceBack);
    CommunityManager::instance().switchREST("selfUser");
}

// Reached through an answer to any call or through the timer, whichever comes first. Both are
// taken back, or later answers would start the poll afresh again and again.
void SelfUser::onServiceBack() {
    rest().unlisten(REST_ANSWERED, this, &SelfUser::onServiceBack);
    time().cancel(this, &SelfUser::onServiceBack);
    activateSelfUserProcess(true);
}

void SelfUser::take(int question, const CommunityUser& user) {
    _outdated = question;
    account().updateActiveProducts(user);
    // Worked out before the balance is replaced, or it would be 0. With 500 known and 350 told,
    // 150 are missing; with 600 told, it is -100. The 64 bits keep the subtraction from
    // overflowing.
    int missing = limited(int64_t{account().userBalance} - user.userBalance);
    account().updateUserBalance(user.userBalance);
    // The coins are compared with those at the start of the balance poll, so news from the profile
    // or the skill can end that poll too.
    if (_balance.isRunning() && user.userBalance != _lastUserBalance) _balance.stop();
    GeneralModel::instance().updateUserBalance(
        {.userBalance = user.userBalance, .boosters = user.activatedBoosters, .lottery = user.activatedLottery});
    CommunityManager::instance().send(CommunityManager::COINS_TOLD, missing);
}

void SelfUser::activateUserBalanceProcess(bool isOn) {
    isOn ? awaitCoins(mandatoryRhythm()) : _balance.stop();
}

void SelfUser::awaitCoins(PollingProcess::Rhythm rhythm) {
    // A poll that is already running keeps the balance it began with, so a second call does not
    // lose a change that is still awaited.
    if (!_balance.isRunning()) _lastUserBalance = account().userBalance;
    _balance.start(rhythm);
}

void SelfUser::loadUserBalance() {
    ask(RestCalls::SELF_BALANCE, &SelfUser::onBalance);
}

void SelfUser::onBalance(int question, RestReply& reply) {
    const std::optional<CommunityUser> user = newsIn(parseUserData(reply.document), question);
    if (!user) return;
    account().updateSelfUserInfo(*user);
    take(question, *user);
}

// Coins that simply did not change let the poll run out as well, which is no reason to switch.
void SelfUser::onBalanceEnd() {
    if (!account().wasUserBalanceLoaded()) CommunityManager::instance().switchREST("userBalance");
}

void SelfUser::saveSelfUserInfo(const CommunityUser& user) {
    // Stored before the request goes out, so the turn times outlast a program that ends before
    // onSaved.
    GeneralCachManager::instance().setValue(TurnTimes{user.playNowMinPref, user.playNowMaxPref}.text(), unsavedKey());
    rest().ask(RestCalls::SET_USER, {toText(user.id)}, this, &SelfUser::onSaved, parseUserInfoToXML(user));
}

void SelfUser::saveAgain() {
    const auto wish = GeneralCachManager::instance().getStringValueByKey(unsavedKey());
    if (!wish) return;
    CommunityUser& self = *account().selfUser;
    // The text "30-60" gives 30 and 60. Without a dash, find returns npos and npos + 1 wraps to 0,
    // so both take the whole text.
    self.playNowMinPref = toInt(wish->substr(0, wish->find('-')));
    self.playNowMaxPref = toInt(wish->substr(wish->find('-') + 1));
    saveSelfUserInfo(self);
}

void SelfUser::onSaved(RestReply& reply) {
    // Removed after a failure too: the player is told of it, and the next login does not send the
    // request again.
    GeneralCachManager::instance().invalidate(unsavedKey());
    if (!reply.isAnswered || !reply.error.empty())
        GeneralModel::instance().showWindow("tooltip", "UI_Settings_round_time_failed");
    activateSelfUserProcess(true);  // tells which turn times are in force; an older profile may have come since
}

// Skill.

void SelfUser::activateSelfUserInfoProcess(bool isOn) {
    if (!isOn) return _skill.stop();
    _skill.start({.interval = 8, .repeat = 5}, PollingProcess::First::AfterInterval);
}

void SelfUser::getSelfUserSkillData() {
    ask(RestCalls::SELF_SKILL, &SelfUser::onSkill);
}

void SelfUser::onSkill(int question, RestReply& reply) {
    // This refers to the account itself, so the comparison has to come before the update. While
    // skill and rank are both unchanged, the poll goes on and the coins in the answer are not
    // taken.
    const std::optional<CommunityUser>& known = account().selfUser;
    const std::optional<CommunityUser> user = newsIn(parseUserData(reply.document), question);
    if (!user || !known) return;
    if (user->gameSkill == known->gameSkill && user->rankPercent == known->rankPercent) return;
    _skill.stop();
    account().updateSelfUserInfo(*user);
    take(question, *user);  // coins and won games are counted together
    GeneralModel::instance().updateUserSkill(user->gameSkill, user->rankPercent);
}

void SelfUser::checkFutureSkill(const std::string& membershipID) {
    int64_t ranks = 0;
    for (const PlayerModel& player : models().table.players()) {
        // A sitting player without a profile adds nothing to the sum.
        if (player.playerIsSitting && player.profile()) ranks += player.profile()->rank;
    }
    rest().ask(RestCalls::FUTURE_SKILL, {membershipID, toText(ranks)}, this, &SelfUser::onFutureSkill);
}

void SelfUser::onFutureSkill(RestReply& reply) {
    account().futureSkillVector = parsePlayersSkills(reply.document);
}

// Presence.

void SelfUser::keepAlive() {
    time().cancel(this, &SelfUser::keepAlive);
    const int before = std::exchange(_presence, presence());
    const std::string& id = CommunityManager::instance().userID;
    // No timer is set on this way out, so the messages pause until keepAlive is called again.
    if (_presence == 0 || id.empty()) return;
    rest().tell(RestCalls::KEEP_ALIVE, {id, toText(_presence), device().id()});
    // Going from home (2) to waiting (-3) is told at once and again after 5 seconds. By then
    // before is -3 as well, so the next message follows after 180.
    const bool beginsToWait = _presence == WAITS_FOR_FRIENDS && before != _presence;
    time().after(beginsToWait ? TABLE_STANDS : KEEP_ALIVE, this, &SelfUser::keepAlive);
}

}  // namespace tilvora
