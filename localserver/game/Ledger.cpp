/*
 * Moves coins, boosters and results between accounts and games. A start turns the price into a
 * stake and a booster into a flag. The end of a game, or leaving it, goes through settle, which
 * clears both, pays the winner and updates skill, rank and strength. Every change is made to a
 * copy of the account and then saved. Stake and flag are saved with it, so the constructor can
 * give them back after a stop.
 */
#include "localserver/game/Ledger.h"

#include <algorithm>
#include <utility>

#include "base/TextTools.h"
#include "localserver/Accounts.h"
#include "localserver/Prize.h"
#include "localserver/RoomTypes.h"
#include "localserver/robots/Robot.h"

namespace tilvora::localserver {

namespace {

// Only tells whether a booster can be used. onGameStarted takes it, and settle uses it up.
bool hasBooster(const RoomType& type, const Account& account) {
    return type.action != "vip" && !account.isGuest() && account.boosters > 0;
}

// The counter in an account that holds the strength for one category: category 3 has "Strength_3".
// settle writes it, and strength reads it.
std::string strengthIn(const RoomType& type) {
    return "Strength_" + toText(type.category);
}

}  // namespace

// A balance of 900 with a stake of 100 becomes 1000 with none. The flag counts as one booster when
// added. Since exchange clears both as it reads them, the next start finds nothing left to give
// back.
Ledger::Ledger(Accounts& accounts) : _accounts(accounts) {
    for (const auto& [id, known] : accounts.all()) {
        if (known.stake == 0 && !known.isBoosted) continue;
        Account account = known;
        account.balance += std::exchange(account.stake, 0);
        account.boosters += std::exchange(account.isBoosted, false);
        accounts.save(account);
    }
}

// Players must not be empty, since minmax needs a value. Those without an account count with the
// lowest strength. Strengths of 2 and 5 give robots of 2 at ordinary tables and of 5 elsewhere.
int Ledger::onGameStarted(const RoomType& type, const std::vector<std::string>& players, int robots) {
    // At ordinary tables friends play for fun, and robots leave them to each other. Where more is at stake, a weak
    // friend brings no easy coins.
    std::vector<int> strengths;
    for (const std::string& player : players) strengths.push_back(strength(type, player));
    const auto [least, best] = std::ranges::minmax(strengths);
    const int robotStrength = type.category == ORDINARY_ROOMS ? least : best;
    for (const std::string& player : players) {
        const Account* known = _accounts.member(player);
        if (!known) continue;
        Account account = *known;
        account.balance -= type.price;
        account.stake = type.price;
        // With 0 robots settle leaves the strength as it is, so games without a price never change
        // it.
        account.robots = type.price > 0 ? robots : 0;
        account.robotStrength = robotStrength;
        if (type.price > 0 || !account.canPlay()) ++account.counters["PlayRoom_" + toText(type.category)];
        if (hasBooster(type, account)) {
            --account.boosters;
            account.isBoosted = true;
        }
        _accounts.save(account);
        if (type.price > 0) _accounts.startPlaying(account.id);
    }
    return robotStrength;
}

// Settles the places in order, so that the index is the place and 0 the winner. Names without an
// account are passed over.
void Ledger::onGameEnded(const RoomType& type, const std::vector<std::string>& places) {
    for (size_t place = 0; place < places.size(); ++place) settle(type, places[place], place);
    const Account* known = places.empty() ? nullptr : _accounts.member(places.front());
    if (!known) return;
    // Read again after settle, which has saved the prize: a copy from before would overwrite it.
    Account winner = *known;
    ++winner.counters["WinRoom_" + toText(type.category)];
    _accounts.save(winner);
}

// An empty place never equals 0, so settle pays nothing and counts the game as played and not won.
void Ledger::onGameLeft(const RoomType& type, const std::string& player) {
    settle(type, player, std::nullopt);
}

int Ledger::robots(const RoomType& type, const std::string& player) const {
    const Account* account = _accounts.member(player);
    return account ? account->counted(type.robot()) : 0;
}

// Takes one from the counter that robots() reads.
void Ledger::onRobotPlays(const RoomType& type, const std::string& player) {
    const Account* known = _accounts.member(player);
    if (!known) return;
    Account account = *known;
    --account.counters[type.robot()];
    _accounts.save(account);
}

// The last value found on the way up to the wanted category counts. With 4 in the first category,
// none in the second and 7 in the third, the second has 4: the loop stops before it sees the 7.
int Ledger::strength(const RoomType& type, const std::string& player) const {
    const Account* account = _accounts.member(player);
    int found = LOWEST_STRENGTH;
    for (const RoomType& room : roomTypes()) {  // from cheap to expensive: new ones begin with that of those before
        if (account && account->counters.contains(strengthIn(room))) found = account->counted(strengthIn(room));
        if (room.category == type.category) break;
    }
    return found;
}

/// Without a place the player has left.
void Ledger::settle(const RoomType& type, const std::string& player, std::optional<size_t> place) {
    const Account* known = _accounts.member(player);
    if (!known) return;
    _accounts.stopPlaying(known->id);
    Account account = *known;
    int coins = place == 0 ? type.prize : 0;
    // The flag is cleared for every place, so a booster is used up by a lost game as well.
    if (account.isBoosted && place == 0) coins += BOOSTER_COINS;  // clients add them by themselves
    account.isBoosted = false;
    account.stake = 0;
    const Standing standing = place ? Accounts::forecast(account)[*place] : Accounts::afterLeaving(account);
    account.skill = standing.skill;
    account.rankPercent = standing.rankPercent;
    account.balance += coins;
    ++account.gamesPlayed;
    account.gamesWon += place == 0;
    // One step for each robot: whoever wins against two keeps the same ones by winning a third of the games. Winning
    // against weaker ones, or losing against stronger ones, tells nothing.
    const int robots = std::exchange(account.robots, 0), before = strength(type, player);
    // From a strength of 5, a win against two robots of 5 or more leads to 7, and a loss against
    // robots of 5 or less to 4. A win against robots of 3 leaves it at 5. The clamp keeps the
    // result within the range of strengths.
    if (robots > 0 && (place == 0 ? account.robotStrength >= before : account.robotStrength <= before))
        account.counters[strengthIn(type)] =
            std::clamp(before + (place == 0 ? robots : -1), LOWEST_STRENGTH, HIGHEST_STRENGTH);
    Accounts::noteGame(account, place == 0);
    _accounts.save(account);
}

}  // namespace tilvora::localserver
