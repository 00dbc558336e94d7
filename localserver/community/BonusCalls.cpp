#include "localserver/community/BonusCalls.h"

#include "base/Calendar.h"
#include "localserver/Accounts.h"
#include "localserver/RoomTypes.h"

namespace tilvora::localserver {

namespace {

constexpr const char* CONNECTED = "ConnectBonus";          // counts the coins for joining the social network: once
constexpr double MINUTE = 60'000, DAY = 24 * 60 * MINUTE;  // milliseconds

struct Step {
    int seconds, credits, boosters, lottery;
};
constexpr Step LADDER[] = {{300, 2, 0, 0}, {300, 0, 0, 2}, {420, 0, 1, 0},
                           {600, 3, 0, 0}, {900, 4, 0, 0}, {1200, 6, 0, 0}};

const Step& stepOf(const Account& account) {
    return LADDER[static_cast<size_t>(account.ladderGift - 1) % std::size(LADDER)];
}

}  // namespace

std::vector<CallKind> BonusCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    return {
        {"GET", members + "userdailybonus/*", Headers::Player, [this](const Call& call) { return daily(call); }},
        {"GET", members + "collectdailybonus/*", Headers::Player,
         [this](const Call& call) { return collectDaily(call); }},
        {"GET", members + "CheckUserService/*/FbConnect/true", Headers::Player,
         [this](const Call& call) { return collectConnect(call); }},
        {"POST", members + "TimerGift_SetData", Headers::Service, [this](const Call& call) { return ladder(call); }},
        {"POST", members + "TimerGift_Collect", Headers::Service,
         [this](const Call& call) { return collectGift(call); }},
    };
}

bool BonusCalls::isBonusDue(double nextBonus) const {
    return _dailyBonus > 0 && static_cast<double>(wallClock()) >= nextBonus;
}

std::string BonusCalls::daily(const Call& call) const {
    const Account* account = _accounts.withID(toInt(call.parts[0]));
    if (!account) return errorReply("User not exists");
    const double now = static_cast<double>(wallClock());
    const bool isDue = isBonusDue(account->nextBonus);
    const double minutes = (isDue || _dailyBonus == 0 ? DAY : account->nextBonus - now) / MINUTE;
    Xml bonus("DailyBonusData");
    bonus.add("HasDailyBonusToCollect").set("amount", toText(isDue ? _dailyBonus : 0)).setText(toText(isDue));
    return bonus.addText("TimerToNextDailyBonus", toText(minutes))
        .addText("receivedFbConnectBonus", toText(account->counters.contains(CONNECTED)))
        .write();
}

std::string BonusCalls::collectDaily(const Call& call) {
    const Account* known = _accounts.withID(toInt(call.parts[0]));
    if (!known) return errorReply("User not exists");
    if (!isBonusDue(known->nextBonus)) return Xml("DailyBonusCollected").addText("Result", "USRC_TOO_EARLY").write();
    Account account = *known;
    account.balance += _dailyBonus;
    account.nextBonus = static_cast<double>(wallClock()) + DAY;
    _accounts.save(account);
    return Xml("DailyBonusCollected")
        .addText("Result", "USRC_OK")
        .addText("DailyBonusAmount", toText(_dailyBonus))
        .write();
}

std::string BonusCalls::collectConnect(const Call& call) {
    constexpr int COINS = 20;
    const Account* known = _accounts.withID(toInt(call.parts[0]));
    const bool isDue = known && !known->counters.contains(CONNECTED);
    if (isDue) {
        Account account = *known;
        account.balance += COINS;
        account.counters[CONNECTED] = 1;
        _accounts.save(account);
    }
    return Xml("CheckUserServiceResponseSerialized").addText("result", toText(isDue)).write();
}

std::string BonusCalls::ladder(const Call& call) const {
    // Clients tell how long they have played; the service goes by its own count.
    const Account* account = _accounts.withID(toInt(call.body.child("UserID").text()));
    if (!account) return errorReply("User not exists");
    Xml data("TimerBonus_UserDataPrizes");
    Xml prizes = data.add("TimerBonus_Prizes");
    int id = 0;
    for (const Step& step : LADDER) {
        prizes.add("TimerBonus_Prize")
            .addText("GiftID", toText(++id))
            .addText("PlayTime", toText(step.seconds))
            .addText("Credits", toText(step.credits))
            .addText("Booster", toText(step.boosters))
            .addText("Lottery", toText(step.lottery))
            .addText("FreeSpin", "0");
    }
    data.add("CurrentUserData")
        .addText("CurrentGiftID", toText(account->ladderGift))
        .addText("PlayTime", toText(_accounts.playTime(*account)))
        .addText("CurrentScenarioID", "1");
    std::vector<std::string> rooms;
    for (const RoomType& type : roomTypes()) {
        if (type.price > 0) rooms.push_back(toText(type.category));
    }
    return data.addText("Rooms", join(rooms)).write();
}

std::string BonusCalls::collectGift(const Call& call) {
    const Account* known = _accounts.withID(toInt(call.body.child("UserID").text()));
    if (!known) return errorReply("User not exists");
    Account account = *known;
    const Step& step = stepOf(account);
    constexpr int TRAVEL = 5;  // seconds; a slow connection makes a client's count the longer one
    const bool isReached = _accounts.playTime(account) + TRAVEL >= step.seconds;
    if (isReached) {
        account.balance += step.credits;
        account.boosters += step.boosters;
        account.lottery += step.lottery;
        account.ladderGift = account.ladderGift % static_cast<int>(std::size(LADDER)) + 1;
        _accounts.restartPlayTime(account);
        _accounts.save(account);
    }
    return Xml("TimerGift_CollectResult")
        .addText("Result", toText(isReached))
        .addText("Message", isReached ? "" : "Too early")
        .write();
}

}  // namespace tilvora::localserver
