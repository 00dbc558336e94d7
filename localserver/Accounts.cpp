/*
 * Holds the players' accounts in a map by ID and writes each one as XML to a store, from which the
 * constructor reads them back. Lookups give pointers into the map; the methods here change a copy
 * and hand it to save, which renews store and map together. Who is here and who is playing is kept
 * beside that in memory only, and the time played enters the account when playing stops. Methods
 * that take an Account& change just that object, so their caller has to save it.
 */
#include "localserver/Accounts.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/Coding.h"
#include "base/Crypto.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "localserver/AccountFields.h"
#include "localserver/RoomTypes.h"

namespace tilvora::localserver {

namespace {

/// Kept, but not in the profile that others read.
constexpr Field<Account> PRIVATE_FIELDS[] = {{"Birthday", &Account::birthday},     {"Gender", &Account::gender},
                                             {"Username", &Account::userName},     {"Friends", &Account::friends},
                                             {"LastGames", &Account::lastGames},   {"NextBonus", &Account::nextBonus},
                                             {"LadderGift", &Account::ladderGift}, {"LadderTime", &Account::ladderTime},
                                             {"Stake", &Account::stake},           {"IsBoosted", &Account::isBoosted}};

constexpr int FIRST_ID = 1001;
// Shares the store with the accounts, whose keys are numbers, so the two cannot collide.
constexpr std::string_view NEXT_ID = "next";

/// "8-4-4-4-12" hex digits. Eight zeros mark "no player".
std::string newMembershipID() {
    std::string id;
    do {
        id = toHex(randomBytes(16));
        // Each position counts the dashes already inserted, so the order matters; 32 digits become
        // 36 characters.
        for (const size_t dash : {8, 13, 18, 23}) id.insert(dash, "-");
    } while (contains(id, "00000000"));
    return id;
}

// The membership ID goes into the digest, so equal passwords give different digests, and an
// account whose membership ID changed would no longer match its password.
std::string digestOf(const Account& account, std::string_view password) {
    return sha256Hex(account.membershipID + ":" + std::string(password));
}

// Entries look like "won 1700000000000", with the wall clock in milliseconds after the space.
// Those of 24 hours or older are left out of the answer, while the account itself stays as it is.
std::vector<std::string> recentGames(const Account& account) {
    constexpr double DAY = 24 * 60 * 60 * 1000;
    std::vector<std::string> games = split(account.lastGames);
    const double now = static_cast<double>(wallClock());
    std::erase_if(games, [&](const std::string& game) { return now - toReal(game.substr(game.find(' ') + 1)) >= DAY; });
    return games;
}

template <class Test>
const Account* findWhere(const std::map<int, Account>& accounts, Test test) {
    const auto found = std::ranges::find_if(accounts, [&](const auto& entry) { return test(entry.second); });
    return found != accounts.end() ? &found->second : nullptr;
}

/// `gain` is in percent of a level.
Standing standingAfter(const Account& account, int gain) {
    constexpr int FULL = 100;
    const int percent = account.rankPercent + gain;
    // With 95 % and a gain of 10, a player climbs and has 5 % of the next level. On the highest
    // level it stays at 100 %, and a loss stops at 0 % without costing a level.
    const bool climbs = percent >= FULL && account.skill < HIGHEST_SKILL;
    return {account.skill + (climbs ? 1 : 0), std::clamp(climbs ? percent - FULL : percent, 0, FULL)};
}

}  // namespace

bool Account::canPlay() const {
    // What is staked counts as if it were still in the balance.
    return balance + stake >= roomType(ORDINARY_ROOMS).price;
}

std::string isoText(int64_t milliseconds) {
    const Date date = universalDate(milliseconds);
    return format("{0}-{1}-{2}T{3}:{4}:{5}", date.year, twoDigits(date.month), twoDigits(date.day),
                  twoDigits(date.hour), twoDigits(date.minute), twoDigits(date.second));
}

Accounts::Accounts() {
    for (const auto& [key, value] : _store.all()) {
        const auto xml = parseXml(value.text());
        // Not every entry is an account: the number for the next ID lies here as well.
        if (!xml) continue;
        // These three lists are the ones that save writes. A new member of Account that is in none
        // of them, and not handled by hand like the counters, is lost at the next start.
        Account account = readFields(*xml, ACCOUNT_FIELDS);
        readFields(*xml, std::span<const Field<Account>>(WISH_FIELDS), account);
        readFields(*xml, std::span<const Field<Account>>(PRIVATE_FIELDS), account);
        for (const Xml& counter : xml->child("Counters").children())
            account.counters[counter.name()] = toInt(counter.text());
        account.skill = std::min(account.skill, HIGHEST_SKILL);  // earlier versions had no highest one
        account.hash = xml->child("MD5").text();
        account.passwordDigest = xml->child("Password").text();
        // std::move is only a cast here: the key is read from the account before its content
        // moves.
        _accounts[account.id] = std::move(account);
    }
}

const Account* Accounts::withID(int id) const {
    const auto found = _accounts.find(id);
    return found != _accounts.end() ? &found->second : nullptr;
}

const Account* Accounts::named(std::string_view userName) const {
    return findWhere(_accounts, [&](const Account& account) { return account.userName == userName; });
}

const Account* Accounts::member(std::string_view membershipID) const {
    return findWhere(_accounts, [&](const Account& account) { return account.membershipID == membershipID; });
}

// The caller fills in what the player chose; ID, membership ID, hash, joining date and digest are
// set here. The answer refers to the entry in the map, not to the parameter.
const Account& Accounts::open(Account account, std::string_view password) {
    const Value* next = _store.find(NEXT_ID);
    account.id = next && next->number() ? static_cast<int>(*next->number()) : FIRST_ID;
    // Counted on before the account is saved and never set back, so the ID of a removed account is
    // not given out again.
    _store.set(NEXT_ID, account.id + 1);
    account.membershipID = newMembershipID();
    account.hash = toHex(randomBytes(16));
    account.joined = isoText(wallClock());
    // Needs the new membership ID, so it has to come after that.
    account.passwordDigest = digestOf(account, password);
    save(account);
    return _accounts[account.id];
}

void Accounts::save(const Account& account) {
    Xml xml("Account");
    writeFields(xml, account, ACCOUNT_FIELDS);
    writeFields(xml, account, WISH_FIELDS);
    writeFields(xml, account, PRIVATE_FIELDS);
    Xml counters = xml.add("Counters");
    for (const auto& [name, count] : account.counters) counters.addText(name, toText(count));
    xml.addText("MD5", account.hash).addText("Password", account.passwordDigest);
    _store.set(std::to_string(account.id), xml.write());
    // Overwrites an existing entry in place, so pointers from earlier lookups stay valid and show
    // the new state.
    _accounts[account.id] = account;
}

void Accounts::remove(int id) {
    _store.erase(std::to_string(id));
    _accounts.erase(id);
}

bool Accounts::isPassword(const Account& account, std::string_view password) const {
    return account.passwordDigest == digestOf(account, password);
}

// Looks in the first one's list only, so the answer may differ when the two are exchanged.
bool Accounts::areFriends(const Account& one, const Account& other) {
    const std::vector<std::string> friends = split(one.friends);
    return std::ranges::find(friends, toText(other.id)) != friends.end();
}

// Adds to the list of `one` alone; for both sides it takes a second call with the two exchanged.
// Unknown players, oneself and friends already listed change nothing.
void Accounts::accept(int one, int other) {
    const Account *known = withID(one), *added = withID(other);
    if (!known || !added || one == other || areFriends(*known, *added)) return;
    Account account = *known;
    account.friends += toText(other) + ",";
    save(account);
}

bool Accounts::Seen::isOld() const {
    constexpr double SILENCE = 200;  // seconds; clients speak every 180
    return time().now() - at > SILENCE;
}

void Accounts::noteHere(int id, int presence, const std::string& device) {
    auto& devices = _seen[id];
    // Only here are silent devices dropped, and only those of this player; presence() merely
    // passes over them.
    std::erase_if(devices, [](const auto& entry) { return entry.second.isOld(); });
    devices[device] = {time().now(), presence};
}

int Accounts::presence(int id) const {
    const auto devices = _seen.find(id);
    if (devices == _seen.end()) return 0;
    int found = 0;
    for (const auto& [device, seen] : devices->second) {
        // The lowest value among the devices still heard from wins: 3 and 2 give 2. Without such a
        // device the answer is 0.
        if (!seen.isOld()) found = found == 0 ? seen.presence : std::min(found, seen.presence);
    }
    return found;
}

void Accounts::startPlaying(int id) {
    // emplace leaves an existing entry alone, so a second start does not move the first one's
    // time.
    _playing.emplace(id, time().now());
}

void Accounts::stopPlaying(int id) {
    const Account* known = withID(id);
    if (known && _playing.contains(id)) {
        Account account = *known;
        // Has to be read before the entry is erased below, since the running time is counted from
        // it.
        account.ladderTime = playTime(account);
        save(account);
    }
    _playing.erase(id);
}

int Accounts::playTime(const Account& account) const {
    const auto playing = _playing.find(account.id);
    if (playing == _playing.end()) return account.ladderTime;
    // Whole seconds: 300 kept and a start 45.8 seconds ago give 345.
    return account.ladderTime + static_cast<int>(time().now() - playing->second);
}

void Accounts::restartPlayTime(Account& account) {
    account.ladderTime = 0;
    // A game that is going on counts from now; otherwise its earlier part would come back with the
    // next playTime.
    if (const auto playing = _playing.find(account.id); playing != _playing.end()) playing->second = time().now();
}

Accounts::LastDay Accounts::lastDay(const Account& account) {
    LastDay games;
    for (const std::string& game : recentGames(account)) {
        ++games.played;
        games.won += game.starts_with("won");
    }
    return games;
}

void Accounts::noteGame(Account& account, bool isWon) {
    std::string games = (isWon ? "won " : "lost ") + toText(wallClock());
    // The newest game stands in front, and games older than a day fall out, which keeps the list
    // short.
    for (const std::string& game : recentGames(account)) games += "," + game;
    account.lastGames = games;
}

std::array<Standing, Accounts::PLACES> Accounts::forecast(const Account& account) {
    // By place, the winner first; PLACES must not exceed the length of this list. A winner at 80 %
    // would reach 10 % of the next level. Nothing is saved, these are only previews.
    constexpr int GAINS[] = {30, 10, 5, 2};
    std::array<Standing, PLACES> standings;
    for (size_t place = 0; place < standings.size(); ++place) standings[place] = standingAfter(account, GAINS[place]);
    return standings;
}

Standing Accounts::afterLeaving(const Account& account) {
    return standingAfter(account, -10);
}

}  // namespace tilvora::localserver
