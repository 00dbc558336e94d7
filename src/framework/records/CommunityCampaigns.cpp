/*
 * Reads the service's campaigns and works out the room conditions of missions. Conditions and
 * player counts arrive as separate lists of named entries, which readCampaign joins by name into
 * one RoomCondition per matching condition. The raw lists stay in the record for lookups by name.
 * Facts about the player that stand beside the campaigns are gathered into one map.
 */
#include "framework/records/CommunityCampaigns.h"

#include <algorithm>

#include "base/Fields.h"
#include "base/Xml.h"
#include "framework/records/Conventions.h"

namespace tilvora {

namespace {

using Campaign = CommunityUserCampaignsProperties;

constexpr Field<Campaign> FIELDS[] = {
    {"@CampaignID", &Campaign::campaignID},          {"Title", &Campaign::title},
    {"Description", &Campaign::description},         {"CreditsAmount", &Campaign::giftCreditsAmount},
    {"LotteryAmount", &Campaign::giftLotteryAmount}, {"BoostersAmount", &Campaign::giftBoostersAmount},
};

constexpr Field<CampaignResult> RESULT[] = {
    {"@CampaignID", &CampaignResult::campaignID},
    {"IsWinner", &CampaignResult::isWinner},
};

// Element names become keys. Order and repeated names are kept, which a map would lose.
Campaign::Entries entriesOf(const Xml& list) {
    Campaign::Entries entries;
    for (const Xml& entry : list.children()) entries.emplace_back(entry.name(), entry.text());
    return entries;
}

// The first entry of that name wins. A missing one gives 0, just like an entry that says 0.
int valueOf(const Campaign::Entries& entries, const std::string& name) {
    const auto found = std::ranges::find(entries, name, &Campaign::Entries::value_type::first);
    return found == entries.end() ? 0 : toInt(found->second);
}

Campaign readCampaign(const Xml& xml) {
    Campaign campaign = readFields(xml, FIELDS);
    campaign.timeLeft = secondsOf(xml.child("MinToExpire"));
    campaign.showTimeLeft = secondsOf(xml.child("MinToExpireSpecialCampaign"));
    campaign.isFirstSeenDateEmpty = xml.child("FirstSeenDate").text().empty();
    campaign.conditionsList = entriesOf(xml.child("ConditionsList"));
    campaign.campaignUserData = entriesOf(xml.child("UserData"));

    // Games played and games won share this map; their names carry the kind, as in "PlayRoom_14"
    // and "WinRoom_14". Should a name stand in both lists, the count from WinRoom replaces the
    // other.
    std::map<std::string, int> counters;
    int played = 0;
    for (const auto& [name, games] : entriesOf(xml.child("PlayRoom"))) {
        counters[name] = toInt(games);
        // Negative counts add nothing to the sum, though the map keeps them as sent.
        played += std::max(toInt(games), 0);
    }
    for (const auto& [name, games] : entriesOf(xml.child("WinRoom"))) counters[name] = toInt(games);
    // This kind is recast as a PlayRoom mission with an added condition, "PlayRoom_1000" with
    // target 2. With 3 games in one room and 2 in another, its counter is 5. The recasting has to
    // precede isMission and the loop below, which go by the new title and the longer list.
    if (campaign.title == "playRoomPlusOne") {
        campaign.title = "PlayRoom";
        const std::string name = "PlayRoom_" + std::to_string(Campaign::ANY_ROOM);
        campaign.conditionsList.emplace_back(name, "2");
        counters[name] = played;
    }
    const bool isMission = campaign.title == "PlayRoom" || campaign.title == "WinRoom";
    for (const auto& [name, target] : campaign.conditionsList) {
        if (!isMission || !contains(name, campaign.title)) continue;
        // In "WinRoom_14" the title has 7 characters, so the number starts at 8 and reads 14. A
        // name that is just "WinRoom" would put the start past its end, where substr throws; the
        // minimum keeps it at 7 and leaves an empty text.
        const size_t category = std::min(campaign.title.size() + 1, name.size());  // "WinRoom_14"
        // A condition without a count gets 0, since the map creates the missing entry.
        campaign.rooms.push_back({toInt(name.substr(category)), toInt(target), counters[name]});
    }
    return campaign;
}

}  // namespace

int Campaign::getConditionByName(const std::string& name) const {
    return valueOf(conditionsList, name);
}

int Campaign::getUserDataByName(const std::string& name) const {
    return valueOf(campaignUserData, name);
}

CommunityUserCampaigns parseUserCampaignsObject(const Xml& data) {
    CommunityUserCampaigns all;
    for (const Xml& campaign : data.children("Campaign")) all.campaigns.push_back(readCampaign(campaign));
    for (const Xml& facts : data.children("UserData")) {
        // When a name comes again, the later value replaces the earlier one.
        for (const auto& [name, value] : entriesOf(facts)) all.userdata[name] = value;
    }
    return all;
}

CampaignResult parseCampaignResult(const Xml& result) {
    return readFields(result, RESULT);
}

}  // namespace tilvora
