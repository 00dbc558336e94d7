#include "localserver/community/MissionCalls.h"

#include <algorithm>
#include <array>

#include "base/Loose.h"
#include "localserver/Accounts.h"
#include "localserver/Prize.h"
#include "localserver/community/AdvertCampaigns.h"
#include "localserver/community/Call.h"

namespace tilvora::localserver {

namespace {

struct Need {
    const char* counter;  // of the account
    int games;
};
struct Mission {
    int id;
    const char* title;
    std::array<Need, 2> rooms;  // the second may be missing
    Prize prize;
};
constexpr int NO_END = 10 * 365 * 24 * 60;  // minutes; clients count none of them down
constexpr std::string_view ANYWHERE = "playRoomPlusOne", BUNDLE = "timer_purchase_gift";
/// For players who can't pay for a game. Only theirs are counted in the practice room.
constexpr Mission WAY_OUT{300, "PlayRoom", {{{"PlayRoom_12", 1}}}, {10, 0, 0}};
/// Games that are only begun count, too. So their prizes together are less than the games cost.
constexpr Mission MISSIONS[] = {WAY_OUT,
                                {500, "PlayRoom", {{{"PlayRoom_1", 3}}}, {15, 0, 0}},
                                {700, "WinRoom", {{{"WinRoom_1", 2}}}, {30, 1, 0}},
                                {900, "PlayRoom", {{{"PlayRoom_1", 2}, {"PlayRoom_13", 1}}}, {20, 0, 1}},
                                {1100, ANYWHERE.data(), {{{"PlayRoom_1", 2}}}, {0, 1, 0}},
                                {6842, BUNDLE.data(), {}, {0, 3, 0}}};

/// Each round has an id of its own, so that clients count anew.
std::string roundOf(const Mission& mission) {
    return "Round_" + toText(mission.id);
}

int idOf(const Mission& mission, const Account& account) {
    constexpr int ROUND = 10'000;  // above all other ids: no round meets another mission
    return mission.id + ROUND * account.counted(roundOf(mission));
}

/// The count at the last prize: games before it are paid for.
std::string paidOf(const Mission& mission, const Need& room) {
    return "Paid_" + toText(mission.id) + "_" + room.counter;
}

int gamesOf(const Mission& mission, const Need& room, const Account& account) {
    return account.counted(room.counter) - account.counted(paidOf(mission, room));
}

bool isDone(const Mission& mission, const Account& account) {
    return std::ranges::all_of(mission.rooms, [&](const Need& room) {
        return room.games == 0 || gamesOf(mission, room, account) >= room.games;
    });
}

/// The way out ends with the need for it, unless its prize is still to be collected. The gift for players who have
/// bought nothing yet comes once.
bool isOver(const Mission& mission, const Account& account) {
    if (mission.id == WAY_OUT.id) return account.canPlay() && !isDone(mission, account);
    return mission.title == BUNDLE && account.counted(roundOf(mission)) > 0;
}

}  // namespace

std::vector<CallKind> MissionCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    return {
        {"GET", members + "usergiftcampaign/@/*", Headers::Token,
         [](const Call& call) { return campaigns(*call.player); }},
        {"GET", members + "giveusercampaignprize/@/*/*", Headers::Token,
         [this](const Call& call) { return collect(*call.player, toInt(call.parts[0])); }},
    };
}

std::string MissionCalls::campaigns(const Account& player) {
    Xml data("CampaignsData");
    data.add("UserData").addText("IsPaid", "0");
    for (const Mission& mission : MISSIONS) {
        if (isOver(mission, player)) continue;
        const Prize prize = prizeFor(player, mission.prize);
        Xml campaign = data.add("Campaign");
        campaign.set("CampaignID", toText(idOf(mission, player)));
        campaign.addText("Title", mission.title)
            .addText("CreditsAmount", toText(prize.credits))
            .addText("BoostersAmount", toText(prize.boosters))
            .addText("LotteryAmount", toText(prize.lottery))
            .addText("CampaignType", "CompleteMissions")
            .addText("MinToExpire", toText(NO_END))
            .addText("MinToExpireSpecialCampaign", mission.title == ANYWHERE ? "45" : "")
            .addText("FirstSeenDate", "01-01-2026 09:00:00");
        Xml conditions = campaign.add("ConditionsList");
        Xml games = campaign.add(std::string_view(mission.title) == "WinRoom" ? "WinRoom" : "PlayRoom");
        for (const Need& room : mission.rooms) {
            if (room.games == 0) continue;
            if (mission.title != ANYWHERE) conditions.addText(room.counter, toText(room.games));
            games.addText(room.counter, toText(gamesOf(mission, room, player)));
        }
    }
    addAdvertCampaigns(data, player);
    return data.write();
}

std::string MissionCalls::collect(Account account, int id) {
    bool isWon = collectAdvert(id, account);
    if (isWon) _accounts.save(account);
    for (const Mission& mission : MISSIONS) {
        if (id != idOf(mission, account) || isOver(mission, account) || !isDone(mission, account)) continue;
        give(account, mission.prize);
        for (const Need& room : mission.rooms) {
            if (room.games > 0) account.counters[paidOf(mission, room)] = account.counted(room.counter);
        }
        ++account.counters[roundOf(mission)];
        _accounts.save(account);
        isWon = true;
    }
    return Xml("CampaignResult").set("CampaignID", toText(id)).addText("IsWinner", toText(isWon)).write();
}

}  // namespace tilvora::localserver
