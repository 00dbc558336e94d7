/*
 * Reads a campaign into a Mission and finds the words for its state. missionOf matches rooms and
 * counted games by position and caps each count at its target; what is left, the percentage and
 * the next room all follow from these counts. Text keys are put together from the title, the
 * number of rooms and the parts of the prize, so a new title needs texts under all these forms.
 * next() and words() read the first and last room and must not be called on a mission without
 * rooms.
 */
#include "game/inbox/Mission.h"

#include <algorithm>

#include "base/TextTools.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

namespace {

constexpr const char* BRIGHT = "COLOR='#FFCC00'";

/// "CreditsLottery": what the sentences about a prize are named after.
std::string partsOf(const Gift& prize) {
    return std::string(prize.credits > 0 ? "Credits" : "") + (prize.boosters > 0 ? "Boosters" : "") +
           (prize.lottery > 0 ? "Lottery" : "");
}

// A prize without parts gives no sentence at all, instead of looking up the bare key.
std::string sentence(const char* key, const Gift& prize) {
    const std::string parts = partsOf(prize);
    return parts.empty() ? "" : text(key + parts);
}

Mission::Room roomOf(const CampaignsDataManager::Campaign::RoomCondition& condition, int games) {
    const RoomType* type = RoomTypesManager::instance().getRoomTypeObj(static_cast<unsigned>(condition.catID));
    // An unknown category and each type with "rooms" in its name share the name "rooms"; an
    // unknown one also has price 0.
    const bool isOrdinary = !type || contains(type->name, "rooms");
    return {.category = condition.catID,
            .name = isOrdinary ? "rooms" : type->name,
            .price = type ? static_cast<int>(type->gamePrice) : 0,
            .fromSkill = type ? static_cast<int>(type->fromSkill) : 0,
            .target = condition.target,
            .games = std::min(games, condition.target)};
}

}  // namespace

Mission missionOf(const CampaignsDataManager::Campaign& campaign) {
    const CampaignsDataManager& missions = CampaignsDataManager::instance();
    Mission mission{.title = campaign.title,
                    .state = missions.getCampaignState(campaign),
                    .rooms = {},
                    .prize = {.credits = campaign.giftCreditsAmount,
                              .boosters = campaign.giftBoostersAmount,
                              .lottery = campaign.giftLotteryAmount}};
    std::vector<int> counted = missions.getCounterFromCachByCampID(campaign.campaignID);
    // The cache may hold fewer counts than there are rooms; the missing ones become 0, so
    // counted[i] below is always valid.
    counted.resize(campaign.rooms.size());
    for (size_t i = 0; i < campaign.rooms.size(); ++i)
        mission.rooms.push_back(
            roomOf(campaign.rooms[i], campaign.timeLeft > 0 ? counted[i] : campaign.rooms[i].counter));
    return mission;
}

// As games are capped, extra games in one room cannot make up for another. Targets 5 and 3 with 7
// and 1 played count as 5 and 1, which leaves 2.
int Mission::gamesLeft() const {
    int left = 0;
    for (const Room& room : rooms) left += room.target - room.games;
    return left;
}

int Mission::percent() const {
    int targets = 0;
    for (const Room& room : rooms) targets += room.target;
    // Whole numbers round down: 2 of 3 games show 66, so 100 appears only when nothing is left.
    // Without targets it is 100, which also avoids a division by zero.
    return targets > 0 ? 100 * (targets - gamesLeft()) / targets : 100;
}

const Mission::Room& Mission::next() const {
    const Room &first = rooms.front(), &last = rooms.back();
    // At equal prices the first room counts as the dearer one. With a single room both references
    // mean that room, and when all is done the cheaper one is returned.
    const bool isLastDearer = last.price > first.price;
    const Room &dear = isLastDearer ? last : first, &cheap = isLastDearer ? first : last;
    return dear.games < dear.target ? dear : cheap;
}

void Mission::finish() {
    state = State::STATE_COLLECT;
    // The counts must follow the state, or percent() would still tell the old progress of a
    // mission ready to collect.
    for (Room& room : rooms) room.games = room.target;
}

Label::Words Mission::words() const {
    const bool isMix = rooms.size() > 1;
    std::string heading = "NOTIF_GreatJob", body;
    const Room* named = &rooms.front();
    int games = named->target;
    if (state == State::STATE_PROGRESS) {
        games = gamesLeft();
        // The singular text names one room, so it has to be the one where the last game is
        // missing, not simply the first.
        if (games == 1) named = &next();
        heading = "NOTIF_HalfWay";
        // For "WinRoom" with two rooms, 3 games left give "NOTIF_JustMoreGamesWinRoomMix", but 1
        // gives "NOTIF_JustMoreGamesWinRoom_single", without "Mix".
        body = text("NOTIF_JustMoreGames" + title + (games == 1 ? "_single" : isMix ? "Mix" : ""));
    } else if (state == State::STATE_COLLECT) {
        body = sentence("NOTIF_Enjoy", prize);
    } else if (state == State::STATE_STAND_BY) {
        body = text("NOTIF_CampaignNote");
    } else {
        heading = "NOTIF_UpForChallenge";
        body = text("NOTIF_Camp" + title + (isMix ? "Mix" : "") + "_1" + (games == 1 ? "_single" : "")) +
               sentence("NOTIF_Prize", prize);
    }
    body = replaceAll(body, "[credits_name]", text("UI_Offers_Coins"));
    // MissionRow::sizeFor cuts the heading off at exactly this "<BR>", so both spellings have to
    // stay the same.
    return {text(heading) + "<BR>" + body,
            {{"[games_amount]", games, BRIGHT},
             {"[games_amount_0]", games, BRIGHT},
             {"[games_amount_1]", rooms.back().target, BRIGHT},
             {"[room_name]", text("UI_" + named->name), BRIGHT},
             {"[room_name_0]", text("UI_" + named->name), BRIGHT},
             {"[room_name_1]", text("UI_" + rooms.back().name), BRIGHT},
             {"[credits_amount]", prize.credits, BRIGHT},
             {"[booster_amount]", prize.boosters, BRIGHT},
             {"[lottery_amount]", prize.lottery, BRIGHT}}};
}

}  // namespace tilvora
