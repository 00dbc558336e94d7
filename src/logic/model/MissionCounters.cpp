/*
 * Counts the games of each mission on this device and keeps the counts in the cache under a key
 * made from the user's name. bind has to come first: it sets key and player and loads what was
 * kept, and without a key save writes nothing. After that, replace, drop, count and claim change
 * the list in memory and write it back as a whole. toValue and missionOf translate between a
 * mission and its cache record.
 */
#include "logic/model/MissionCounters.h"

#include <algorithm>
#include <functional>
#include <numeric>

#include "base/Calendar.h"
#include "base/Loose.h"
#include "framework/GeneralCachManager.h"
#include "framework/Logger.h"

namespace tilvora {

namespace {

Value toValue(const std::vector<int>& numbers) {
    return Value::List(numbers.begin(), numbers.end());
}

// Gives an empty list for anything that is no list, and 0 for an item that is no number, so
// positions stay in step with the other arrays.
std::vector<int> numbersOf(const Value& list) {
    std::vector<int> numbers;
    if (const auto* items = list.get<Value::List>()) {
        for (const Value& item : *items) numbers.push_back(static_cast<int>(item.number().value_or(0)));
    }
    return numbers;
}

// The keys and kinds of value here must match those missionOf reads: a field stored differently
// would come back as its default.
Value toValue(const MissionProgress& mission) {
    return Value::Record{{"title", mission.title},
                         {"campaignId", mission.campaignId},
                         {"catIdArr", toValue(mission.catIdArr)},
                         {"counterArr", toValue(mission.counterArr)},
                         {"conditionAmountArr", toValue(mission.conditionAmountArr)},
                         {"expiration", Moment{mission.expiration}},
                         {"player", mission.player},
                         {"middleStateShowed", mission.middleStateShowed},
                         {"finalStateShowed", mission.finalStateShowed}};
}

MissionProgress missionOf(const Value& record) {
    const auto* expiration = record["expiration"].get<Moment>();
    // A record without an expiration gets 0, which bind then drops as expired.
    MissionProgress mission{.title = record["title"].text(),
                            .campaignId = static_cast<int>(record["campaignId"].number().value_or(0)),
                            .catIdArr = numbersOf(record["catIdArr"]),
                            .counterArr = numbersOf(record["counterArr"]),
                            .conditionAmountArr = numbersOf(record["conditionAmountArr"]),
                            .expiration = expiration ? expiration->milliseconds : 0,
                            .player = record["player"].text(),
                            .middleStateShowed = record["middleStateShowed"].isTrue(),
                            .finalStateShowed = record["finalStateShowed"].isTrue()};
    // One counter for each room: missing ones become 0 and surplus ones go. count uses the
    // position in catIdArr as an index here and relies on that.
    mission.counterArr.resize(mission.catIdArr.size());
    return mission;
}

// True only while the total stands at exactly half, rounded up. Conditions of 3 and 2 games make
// (5 + 1) / 2 = 3, so 3 games played answer yes, 2 or 4 no. The sums are 64 bits wide so that
// large counts cannot overflow.
bool isHalfDone(const MissionProgress& mission) {
    const auto sum = [](const std::vector<int>& games) {
        return std::accumulate(games.begin(), games.end(), int64_t{0});
    };
    const int64_t played = sum(mission.counterArr);
    return played > 0 && (sum(mission.conditionAmountArr) + 1) / 2 == played;
}

// Every room must reach its own number: 3 and 5 games meet conditions of 3 and 4, but 2 and 9 do
// not, although their sum is larger. Lists of different length are never done.
bool isDone(const MissionProgress& mission) {
    return std::ranges::equal(mission.counterArr, mission.conditionAmountArr, std::greater_equal<>());
}

}  // namespace

// Switches to another player's missions. The old list is cleared first, so nothing carries over
// when the cache has none.
void MissionCounters::bind(const std::string& userName, const std::string& player) {
    _player = player;
    _key = userName + "_RoomCampaigns";
    _missions.clear();
    const Value& kept = GeneralCachManager::instance().getValueByKey(_key);
    const auto* stored = kept.get<Value::List>();
    if (!stored && !kept.isNothing()) Logger::instance().sendLog("CampaignsData_CheckCache_ERR", toReal(player));
    if (!stored) return;
    for (const Value& record : *stored) _missions.push_back(missionOf(record));
    // A record that names no player is kept for whoever has this login name. The list is saved
    // afterwards, so dropped missions leave the cache too.
    std::erase_if(_missions, [&, now = wallClock()](const MissionProgress& one) {
        const bool isOfAnother = !one.player.empty() && one.player != player;  // a deleted account had the name
        return isOfAnother || one.expiration <= now;
    });
    save();
}

// The pointer leads into the list and holds only until that changes.
const MissionProgress* MissionCounters::find(int campaignId) const {
    const auto found = std::ranges::find(_missions, campaignId, &MissionProgress::campaignId);
    return found == _missions.end() ? nullptr : &*found;
}

void MissionCounters::replace(std::vector<MissionProgress> missions) {
    _missions = std::move(missions);
    // Stamps the owner on each mission, by which bind later tells apart two accounts with the same
    // name.
    for (MissionProgress& mission : _missions) mission.player = _player;
    save();
}

void MissionCounters::drop(int campaignId) {
    std::erase_if(_missions, [&](const MissionProgress& one) { return one.campaignId == campaignId; });
    save();
}

// One game counts for every mission with that title and category, so the loop does not stop at the
// first match.
void MissionCounters::count(int catId, const std::string& title) {
    for (MissionProgress& mission : _missions) {
        const auto room = std::ranges::find(mission.catIdArr, catId);
        if (mission.title != title || room == mission.catIdArr.end()) continue;
        ++mission.counterArr[static_cast<size_t>(room - mission.catIdArr.begin())];
        save();
    }
}

// The flag passed in also chooses the test: middleStateShowed asks for half, the other for the
// end. It is set and saved on success, so a mission answers yes once for each, also after a
// restart.
bool MissionCounters::claim(int catId, bool MissionProgress::* wasShown) {
    const auto mission = std::ranges::find_if(
        _missions, [&](const MissionProgress& one) { return std::ranges::count(one.catIdArr, catId) > 0; });
    if (mission == _missions.end() || (*mission).*wasShown) return false;
    const bool isHalf = wasShown == &MissionProgress::middleStateShowed;
    if (!(isHalf ? isHalfDone(*mission) : isDone(*mission))) return false;
    (*mission).*wasShown = true;
    save();
    return true;
}

void MissionCounters::save() const {
    GeneralCachManager& cache = GeneralCachManager::instance();
    if (_key.empty()) return;
    // An empty list removes the entry instead of being stored, and bind then finds nothing to
    // load.
    if (_missions.empty()) return cache.invalidate(_key);
    Value::List list;
    for (const MissionProgress& mission : _missions) list.push_back(toValue(mission));
    cache.setValue(std::move(list), _key);
}

}  // namespace tilvora
