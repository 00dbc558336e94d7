/*
 * Keeps the player's own account: profile, balance, active products, and the welcome and daily
 * bonus marks in the cache. Profiles from the service go through store(), which fills gaps from
 * what is known. The service may count a finished game late, so countGame notes the local result
 * and withLastGame lays it over an older answer for a while. Balance changes are stored first and
 * shown only when the app is not in the background.
 */
#include "logic/model/UserAccount.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/Loose.h"
#include "base/Services.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/PictureAddress.h"
#include "framework/RoomTypesManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {
constexpr int FLICKER = 16;        // coins at once that deserve some sparkle
constexpr double MINUTE = 60'000;  // of the wall clock
constexpr const char *FIRST_STEP = "firstStep_", *NEXT_BONUS = "nextDailyBonus_";  // and the player's id
}  // namespace

void UserAccount::updateSelfUser(const CommunityUser& user) {
    // Has to be read before store(), which sets selfUser.
    const bool isFirst = !selfUser;
    store(user);
    if (!isFirst) return;
    RoomTypesManager::instance().userName = user.userName;
    _game.send(GameModelEvent::USER_INFO_FIRST_INIT);
}

void UserAccount::store(CommunityUser user) {
    // An answer without a name must not wipe out the one already known.
    if (selfUser && user.userName.empty()) user.userName = selfUser->userName;
    if (user.avatarURL.empty()) user.avatarURL = socialPicture(services().socialNetwork->userId());
    // Read before the move below, which leaves user without reliable contents.
    level = {user.gameSkill, user.rankPercent};
    selfUser = std::move(user);
}

void UserAccount::updateSelfUserInfo(const CommunityUser& user) {
    store(user);
    informUIwithPlayerSkill();
}

void UserAccount::informUIwithPlayerSkill() {
    if (!ScreenState::isBackground) _game.send(GameModelEvent::UPDATE_USER_SKILL);
}

std::optional<FutureSkill> UserAccount::showFeatureSkillUpdate(int place) {
    if (futureSkillVector.empty()) {
        track("coffee_err12_noNewSkillVector");
        return std::nullopt;
    }
    // Takes the whole list, so it serves one result only: a second call finds it empty and is
    // tracked, even if the first asked for a place out of range.
    const std::vector<FutureSkill> skills = std::exchange(futureSkillVector, {});
    if (place < 1 || place > static_cast<int>(skills.size())) return std::nullopt;
    // Places count from 1: the winner's skill is element 0.
    return skills[static_cast<size_t>(place - 1)];
}

bool UserAccount::updateUserBalance(int balance, BalanceShow show) {
    // Subtracts in 64 bits, as the difference of two ints may not fit into one, and then limits
    // it. It must be taken before the old balance is overwritten.
    const int change = limited(int64_t{balance} - userBalance);
    userBalance = balance;
    if (selfUser) selfUser->userBalance = balance;
    // From 100 to 116 coins sparkles by itself, to 115 does not. A delayed animation gets no
    // sparkle from this rule, but keeps one the caller asked for.
    if (!show.withAnimationDelay && change >= FLICKER) show.forceFlicker = true;
    if (!ScreenState::isBackground) {
        _game.queue(GameModelEvent::UPDATE_USER_BALANCE, {.userBalance = balance,
                                                          .forceFlicker = show.forceFlicker,
                                                          .withAnimationDelay = show.withAnimationDelay,
                                                          .activatedBoosters = activeBoosters,
                                                          .activatedLottery = activeLottery});
        _game.refresh();
    }
    return change != 0;
}

void UserAccount::updateActiveProducts(const CommunityUser& user) {
    // A negative count leaves the known one alone, while 0 replaces it.
    if (user.activatedBoosters > -1) activeBoosters = user.activatedBoosters;
    if (user.activatedLottery > -1) activeLottery = user.activatedLottery;
}

int UserAccount::updateUserBalanceAdded(int amount) {
    // Any gain sparkles here, even a single coin, because the caller's wish does not depend on
    // FLICKER.
    updateUserBalance(limited(int64_t{userBalance} + amount), {.forceFlicker = amount > 0});
    return userBalance;
}

// Changes the numbers without an event. The profile's balance gets the amount added to its own
// value, not a copy of userBalance.
void UserAccount::updateUserBalanceAdded_logicOnly(int amount) {
    userBalance = limited(int64_t{userBalance} + amount);
    if (selfUser) selfUser->userBalance = limited(int64_t{selfUser->userBalance} + amount);
}

// Needs a selfUser. The copy is made after counting, so that _lastPlayer includes this game.
void UserAccount::countGame(bool isWon) {
    selfUser->countGame(isWon);
    _lastPlayer = *selfUser;
    _countedAt = time().now();
}

bool UserAccount::isLate(const CommunityUser& told) const {
    constexpr double LATEST = 45;  // seconds; a game that the service has not counted by then, it never will
    const bool isSame = told.id == _lastPlayer.id && told.id == known().id;
    // If 21 games are known here and the service says 20, its answer is late for 45 seconds after
    // the count. From then on the service is believed.
    return isSame && told.totalGames < known().totalGames && time().now() < _countedAt + LATEST;
}

CommunityUser UserAccount::withLastGame(CommunityUser told) const {
    if (!isLate(told)) return told;
    // These fields belong together and are taken over as a group, so that totals, last game and
    // skill tell the same story.
    for (const auto field : {&CommunityUser::totalGames, &CommunityUser::totalWin, &CommunityUser::lastPlayed,
                             &CommunityUser::lastWon, &CommunityUser::gameSkill, &CommunityUser::rankPercent}) {
        told.*field = known().*field;
    }
    // The higher balance wins: told 500 and known 450 gives 500, so coins credited elsewhere are
    // not lost.
    told.userBalance = std::max(told.userBalance, known().userBalance);
    return told;
}

bool UserAccount::mayReturnToGame() const {
    const int seconds = RoomTypesManager::instance().mobile().checkOpenSessionInLast;
    return ScreenState::wasLastInGamePresenceInTheLast() || ScreenState::wasLastInGamePresenceInTheLast(seconds) ||
           (selfUser && selfUser->totalGames == _gamesBefore);
}

void UserAccount::forget() {
    // Saves the latest state before selfUser is dropped, but only if the last counted game was
    // this player's.
    if (selfUser && selfUser->id == _lastPlayer.id) _lastPlayer = *selfUser;
    selfUser.reset();
    // No real count of games equals -1, so mayReturnToGame cannot match on it.
    _gamesBefore = -1;
    // Resets just the Wallet part of this object; the members declared outside it keep their
    // values.
    static_cast<Wallet&>(*this) = {};
}

void UserAccount::setFirstStep(FirstStep step, int gift) const {
    GeneralCachManager::instance().setValue(Value::Record{{"step", static_cast<int>(step)}, {"gift", gift}},
                                            FIRST_STEP + toText(selfUser->id));
}

int UserAccount::welcome(std::string_view field) const {
    const Value& stored = GeneralCachManager::instance().getValueByKey(FIRST_STEP + toText(selfUser->id));
    // Nothing stored reads as 0. Needs a selfUser, whose id is part of the key, so each player on
    // the device has their own record.
    return static_cast<int>(stored[field].number().value_or(0));
}

UserAccount::FirstStep UserAccount::firstStep() const {
    return selfUser ? static_cast<FirstStep>(welcome("step")) : FirstStep::None;
}

int UserAccount::welcomeGift() const {
    return welcome("gift");
}

double UserAccount::timeToDailyBonus() const {
    if (!selfUser) return 0;
    const Value& at = GeneralCachManager::instance().getValueByKey(NEXT_BONUS + toText(selfUser->id));
    // The cache holds the moment the bonus is due, not the time left, so it also runs down while
    // the app is closed. Set to 10 minutes, it gives 6 after 4 have passed. A moment in the past
    // or none at all gives 0.
    return std::max(0.0, (at.number().value_or(0) - static_cast<double>(wallClock())) / MINUTE);
}

void UserAccount::setTimeToDailyBonus(double minutes) const {
    const double at = static_cast<double>(wallClock()) + minutes * MINUTE;
    if (selfUser) GeneralCachManager::instance().setValue(at, NEXT_BONUS + toText(selfUser->id));
}

int UserAccount::gamePrice() const {
    return static_cast<int>(RoomTypesManager::instance().getRoomGamePrice(_game.room.catID, _game.isOwner()));
}

}  // namespace tilvora
