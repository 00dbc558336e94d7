/*
 * Keeps one record in the store that holds, for each player, when they were last seen in a game
 * and which one they melded in.
 */
#include "framework/LastGame.h"

#include <utility>

#include "base/Calendar.h"
#include "framework/GeneralCachManager.h"

namespace tilvora {

namespace {

constexpr const char* KEY = "lastInGame";  // one record for all players of the device
constexpr const char *SEEN_AT = "seenAt", *MELDED_IN = "meldedIn";

LastGame read(const Value& kept) {
    const Moment* seen = kept[SEEN_AT].get<Moment>();
    return {seen ? seen->milliseconds : 0, static_cast<int>(kept[MELDED_IN].number().value_or(0))};
}

}  // namespace

LastGame LastGame::of(const std::string& player) {
    const Value& all = GeneralCachManager::instance().getValueByKey(KEY);
    // Older versions kept one moment, of whoever played last.
    if (const Moment* seen = all.get<Moment>()) return {.seenAt = seen->milliseconds};
    return read(all[player]);
}

void LastGame::keepFor(const std::string& player) const {
    constexpr int64_t DAY = 24 * 60 * 60 * 1000;
    GeneralCachManager& cache = GeneralCachManager::instance();
    const auto* known = cache.getValueByKey(KEY).get<Value::Record>();
    // A copy, to be changed and then stored whole. The single moment of older versions is no
    // record, so the first write drops it.
    Value::Record all = known ? *known : Value::Record();
    all[player] = Value::Record{{SEEN_AT, Moment{seenAt}}, {MELDED_IN, meldedIn}};
    // Old games leave only here, at a write, and for all players at once. A `seenAt` of 0 is older
    // than a day too, so keeping an empty LastGame removes the player's entry.
    std::erase_if(all, [](const auto& one) { return read(one.second).seenAt < wallClock() - DAY; });
    cache.setValue(std::move(all), KEY);
}

}  // namespace tilvora
