/*
 * Pays players for coming back after a day, for joining the social network and for time spent
 * playing. Rows from kinds() lead each call to its handler; those that collect work on a copy of
 * the account and save it only when something is due. The daily report and the daily collection
 * share the same test and amount, so they agree on what is due. The ladder moves one step per gift
 * and begins again after the last.
 */
#include "localserver/community/BonusCalls.h"

#include <cstdlib>

#include "base/Calendar.h"
#include "base/Loose.h"
#include "base/TextTools.h"
#include "localserver/Accounts.h"
#include "localserver/Prize.h"
#include "localserver/RoomTypes.h"
#include "localserver/community/Call.h"

namespace tilvora::localserver {

namespace {

constexpr const char* CONNECTED = "ConnectBonus";          // counts the coins for joining the social network: once
constexpr double MINUTE = 60'000, DAY = 24 * 60 * MINUTE;  // milliseconds
constexpr double NEXT = 20 * 60 * MINUTE;                  // players come a bit earlier than the day before, too

struct Step {
    int seconds;
    Prize prize;
};
/// Each is worth more than the one before, as a tip at the table says.
constexpr Step LADDER[] = {{300, {2, 0, 0}}, {300, {3, 0, 0}}, {420, {0, 0, 2}},
                           {600, {0, 1, 0}}, {900, {6, 0, 0}}, {1200, {8, 0, 0}}};

// ladderGift counts from 1, so 1 is the first row and 6 the last. The unsigned remainder keeps
// whatever number is stored inside the table.
const Step& stepOf(const Account& account) {
    return LADDER[static_cast<size_t>(account.ladderGift - 1) % std::size(LADDER)];
}

// A new player has 0 here, which lies far in the past, so the bonus is due at once. Collecting
// sets the time 20 hours ahead, so more than 48 hours left cannot be a normal wait; without the
// second test such a player would be locked out until the clock caught up.
bool isBonusDue(const Account& player) {
    const double left = player.nextBonus - static_cast<double>(wallClock());
    return left <= 0 || left > 2 * DAY;  // the clock was ahead when the last one was collected
}

/// Clients read more than 20 coins as the bonus of a new player.
int dailyCoins(const Account& player) {
    const bool isFirst = player.nextBonus == 0;
    return isFirst ? 25 : 20;
}

std::string daily(const Account& player) {
    const bool isDue = isBonusDue(player);
    // When the bonus is due, the timer shows the wait that follows its collection, 1200 minutes.
    // Otherwise it is what is left: 5,400,000 milliseconds give 90 minutes.
    const double minutes = (isDue ? NEXT : player.nextBonus - static_cast<double>(wallClock())) / MINUTE;
    Xml bonus("DailyBonusData");
    bonus.add("HasDailyBonusToCollect").set("amount", toText(isDue ? dailyCoins(player) : 0)).setText(toText(isDue));
    return bonus.addText("TimerToNextDailyBonus", toText(minutes))
        .addText("receivedFbConnectBonus", toText(player.counters.contains(CONNECTED)))
        .write();
}

}  // namespace

// The first three paths hold "@", for which the server refuses calls without a known player, so
// their handlers may dereference call.player. The two for the ladder have no such mark and must
// check for null themselves. Most rows capture this object, which therefore has to outlive them.
std::vector<CallKind> BonusCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    return {
        {"GET", members + "userdailybonus/@", Headers::Player, [](const Call& call) { return daily(*call.player); }},
        {"GET", members + "collectdailybonus/@", Headers::Player,
         [this](const Call& call) { return collectDaily(*call.player); }},
        {"GET", members + "CheckUserService/@/FbConnect/true", Headers::Player,
         [this](const Call& call) { return collectConnect(*call.player); }},
        {"POST", members + "TimerGift_SetData", Headers::Service, [this](const Call& call) { return ladder(call); }},
        {"POST", members + "TimerGift_Collect", Headers::Service,
         [this](const Call& call) { return collectGift(call); }},
    };
}

std::string BonusCalls::collectDaily(Account player) {
    if (!isBonusDue(player)) return Xml("DailyBonusCollected").addText("Result", "USRC_TOO_EARLY").write();
    // Must be read before nextBonus is set below, since the 0 there is what marks a first bonus:
    // 25 coins instead of 20.
    const int coins = dailyCoins(player);
    player.balance += coins;
    player.nextBonus = static_cast<double>(wallClock()) + NEXT;
    _accounts.save(player);
    return Xml("DailyBonusCollected").addText("Result", "USRC_OK").addText("DailyBonusAmount", toText(coins)).write();
}

std::string BonusCalls::collectConnect(Account player) {
    constexpr int COINS = 20;
    const bool isDue = !player.counters.contains(CONNECTED);
    // Coins and counter are saved together, so a repeated call finds the counter, pays nothing and
    // answers false.
    if (isDue) {
        player.balance += COINS;
        player.counters[CONNECTED] = 1;
        _accounts.save(player);
    }
    return Xml("CheckUserServiceResponseSerialized").addText("result", toText(isDue)).write();
}

/// Clients tell how long they have played. That holds when the service has counted about as long itself.
int BonusCalls::playTime(const Call& call) const {
    // With 299 seconds counted, a client that tells 302 is believed, as 3 is within the 5 allowed,
    // and reaches a step of 300. One that tells 400 is not, and stays at 299. A told time of 0 or
    // less also falls back to the count.
    constexpr int TRAVEL = 5;  // seconds; over a slow connection either hears late of a game's begin
    const int told = toInt(call.body.child("PlayTime").text()), counted = _accounts.playTime(*call.player);
    return told > 0 && std::abs(told - counted) <= TRAVEL ? told : counted;
}

std::string BonusCalls::ladder(const Call& call) const {
    const Account* account = call.player;
    if (!account) return errorReply("User not exists");
    Xml data("TimerBonus_UserDataPrizes");
    Xml prizes = data.add("TimerBonus_Prizes");
    int id = 0;
    // The ids count up from 1 in the order of the table, which is also how ladderGift points into
    // it. Reordering the steps would change which gift a player is waiting for.
    for (const Step& step : LADDER) {
        const Prize prize = prizeFor(*account, step.prize);
        prizes.add("TimerBonus_Prize")
            .addText("GiftID", toText(++id))
            .addText("PlayTime", toText(step.seconds))
            .addText("Credits", toText(prize.credits))
            .addText("Booster", toText(prize.boosters))
            .addText("Lottery", toText(prize.lottery))
            .addText("FreeSpin", "0");
    }
    data.add("CurrentUserData")
        .addText("CurrentGiftID", toText(account->ladderGift))
        .addText("PlayTime", toText(playTime(call)))
        .addText("CurrentScenarioID", "1");
    std::vector<std::string> rooms;
    for (const RoomType& type : roomTypes()) {
        // Only rooms that cost something to enter are named.
        if (type.price > 0) rooms.push_back(toText(type.category));
    }
    return data.addText("Rooms", join(rooms)).write();
}

std::string BonusCalls::collectGift(const Call& call) {
    if (!call.player) return errorReply("User not exists");
    Account account = *call.player;
    // The reference points into the constant table and not into the account, so it still names the
    // reached step after ladderGift has moved on.
    const Step& step = stepOf(account);
    const bool isReached = playTime(call) >= step.seconds;
    if (isReached) {
        give(account, step.prize);
        // Steps 1 to 5 lead to the next one, and 6 % 6 + 1 leads back to 1.
        account.ladderGift = account.ladderGift % static_cast<int>(std::size(LADDER)) + 1;
        // The played time begins anew with each gift; otherwise the same minutes would count
        // towards the next step too.
        _accounts.restartPlayTime(account);
        _accounts.save(account);
    }
    return Xml("TimerGift_CollectResult")
        .addText("Result", toText(isReached))
        .addText("Message", isReached ? "" : "Too early")
        .write();
}

}  // namespace tilvora::localserver
