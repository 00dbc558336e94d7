#include "localserver/community/MissionCalls.h"

#include "base/Loose.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

namespace {

struct Mission {
    int id;
    const char* title;
    const char* games;  // the counter of the account
    int target, credits, boosters;
};
constexpr Mission MISSIONS[] = {{500, "PlayRoom", "PlayRoom_1", 3, 20, 0}, {700, "WinRoom", "WinRoom_1", 2, 30, 1}};

/// Each round has an id of its own, so that clients count anew.
std::string roundOf(const Mission& mission) {
    return "Round_" + toText(mission.id);
}

int valueOf(const Account& account, const std::string& counter) {
    const auto found = account.counters.find(counter);
    return found == account.counters.end() ? 0 : found->second;
}

}  // namespace

std::vector<CallKind> MissionCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    return {
        {"GET", members + "usergiftcampaign/*/*", Headers::Token, [this](const Call& call) { return campaigns(call); }},
        {"GET", members + "giveusercampaignprize/*/*/*", Headers::Token,
         [this](const Call& call) { return collect(call); }},
    };
}

std::string MissionCalls::campaigns(const Call& call) const {
    const Account* account = _accounts.withID(toInt(call.parts[0]));
    if (!account) return errorReply("User not exists");
    Xml data("CampaignsData");
    data.add("UserData").addText("IsPaid", "0");
    for (const Mission& mission : MISSIONS) {
        Xml campaign = data.add("Campaign");
        campaign.set("CampaignID", toText(mission.id + valueOf(*account, roundOf(mission))));
        campaign.addText("Title", mission.title)
            .addText("CreditsAmount", toText(mission.credits))
            .addText("BoostersAmount", toText(mission.boosters))
            .addText("CampaignType", "CompleteMissions")
            .addText("MinToExpire", "1440")
            .addText("FirstSeenDate", "01-01-2026 09:00:00");
        campaign.add("ConditionsList").addText(mission.games, toText(mission.target));
        campaign.add(mission.title).addText(mission.games, toText(valueOf(*account, mission.games)));
    }
    return data.write();
}

std::string MissionCalls::collect(const Call& call) {
    const Account* known = _accounts.withID(toInt(call.parts[0]));
    if (!known) return errorReply("User not exists");
    Account account = *known;
    const int id = toInt(call.parts[1]);
    bool isWon = false;
    for (const Mission& mission : MISSIONS) {
        const bool isAsked = id == mission.id + valueOf(account, roundOf(mission));
        if (!isAsked || valueOf(account, mission.games) < mission.target) continue;
        account.balance += mission.credits;
        account.boosters += mission.boosters;
        account.counters[mission.games] = 0;
        ++account.counters[roundOf(mission)];
        _accounts.save(account);
        isWon = true;
    }
    return Xml("CampaignResult").set("CampaignID", toText(id)).addText("IsWinner", toText(isWon)).write();
}

}  // namespace tilvora::localserver
