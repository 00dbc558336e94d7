#include "localserver/game/Ledger.h"

#include "localserver/Accounts.h"
#include "localserver/RoomTypes.h"

namespace tilvora::localserver {

namespace {

constexpr int BOOSTER_COINS = 5;  // more for a win; clients add them by themselves

/// Friends send them, so guests have none that count.
bool hasBooster(const RoomType& type, const Account& account) {
    return type.action != "vip" && account.userName.ends_with("_fb") && account.boosters > 0;
}

}  // namespace

void Ledger::onGameStarted(const RoomType& type, const std::vector<std::string>& players) {
    for (const std::string& player : players) {
        const Account* known = _accounts.member(player);
        if (!known) continue;
        Account account = *known;
        account.balance -= type.price;
        ++account.counters["PlayRoom_" + toText(type.category)];
        if (hasBooster(type, account)) {
            --account.boosters;
            _boosted.insert(player);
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

void Ledger::settle(const std::string& player, size_t place, int coins) {
    const Account* known = _accounts.member(player);
    if (!known) return;
    if (_boosted.erase(player) > 0 && place == 0) coins += BOOSTER_COINS;
    _accounts.stopPlaying(known->id);
    Account account = *known;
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
