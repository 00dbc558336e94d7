#include "localserver/game/Ledger.h"

#include <utility>

#include "base/TextTools.h"
#include "localserver/Accounts.h"
#include "localserver/Prize.h"
#include "localserver/RoomTypes.h"

namespace tilvora::localserver {

namespace {

bool hasBooster(const RoomType& type, const Account& account) {
    return type.action != "vip" && !account.isGuest() && account.boosters > 0;
}

}  // namespace

Ledger::Ledger(Accounts& accounts) : _accounts(accounts) {
    for (const auto& [id, known] : accounts.all()) {
        if (known.stake == 0 && !known.isBoosted) continue;
        Account account = known;
        account.balance += std::exchange(account.stake, 0);
        account.boosters += std::exchange(account.isBoosted, false);
        accounts.save(account);
    }
}

void Ledger::onGameStarted(const RoomType& type, const std::vector<std::string>& players) {
    for (const std::string& player : players) {
        const Account* known = _accounts.member(player);
        if (!known) continue;
        Account account = *known;
        account.balance -= type.price;
        account.stake = type.price;
        ++account.counters["PlayRoom_" + toText(type.category)];
        if (hasBooster(type, account)) {
            --account.boosters;
            account.isBoosted = true;
        }
        _accounts.save(account);
        if (type.price > 0) _accounts.startPlaying(account.id);
    }
}

void Ledger::onGameEnded(const RoomType& type, const std::vector<std::string>& places) {
    for (size_t place = 0; place < places.size(); ++place) settle(places[place], place, place == 0 ? type.prize : 0);
    const Account* known = places.empty() ? nullptr : _accounts.member(places.front());
    if (!known) return;
    Account winner = *known;
    ++winner.counters["WinRoom_" + toText(type.category)];
    _accounts.save(winner);
}

void Ledger::onGameLeft(const std::string& player) {
    settle(player, Accounts::PLACES - 1, 0);
}

int Ledger::robots(const RoomType& type, const std::string& player) const {
    const Account* account = _accounts.member(player);
    return account ? account->counted(type.robot()) : 0;
}

void Ledger::onRobotPlays(const RoomType& type, const std::string& player) {
    const Account* known = _accounts.member(player);
    if (!known) return;
    Account account = *known;
    --account.counters[type.robot()];
    _accounts.save(account);
}

void Ledger::settle(const std::string& player, size_t place, int coins) {
    const Account* known = _accounts.member(player);
    if (!known) return;
    _accounts.stopPlaying(known->id);
    Account account = *known;
    if (account.isBoosted && place == 0) coins += BOOSTER_COINS;  // clients add them by themselves
    account.isBoosted = false;
    account.stake = 0;
    const Standing standing = Accounts::forecast(account)[place];
    account.skill = standing.skill;
    account.rankPercent = standing.rankPercent;
    account.balance += coins;
    ++account.gamesPlayed;
    account.gamesWon += place == 0;
    Accounts::noteGame(account, place == 0);
    _accounts.save(account);
}

}  // namespace tilvora::localserver
