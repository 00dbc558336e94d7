/*
 * Keeps a value in the local store as a record of the value and the time it was set; reads take
 * the value out again, and `isValid` judges its age. A refused write shows in two ways: the first
 * `setValue` of a run saves at once and looks at the answer, later failures come through the
 * store's event. Both set `_wasRefused`, which nothing here clears, so `isSound` stays false for
 * the rest of the run.
 */
#include "framework/GeneralCachManager.h"

#include <algorithm>
#include <utility>

#include "base/Calendar.h"
#include "base/TextTools.h"

namespace tilvora {

namespace {

constexpr const char* VALUE = "val";
constexpr const char* STORE_TIME = "storeTime";

Value entry(Value value) {
    return Value::Record{{VALUE, std::move(value)}, {STORE_TIME, Moment{wallClock()}}};
}

// Anything but a number counts as 0, and `calcDayDiff` takes a year of 0 for no date.
int wholeOf(const Value& record, const char* key) {
    return static_cast<int>(record[key].number().value_or(0));
}

}  // namespace

GeneralCachManager::GeneralCachManager() : Single("CacheManager") {
    _store.listen(SAVE_FAILED, this, &GeneralCachManager::onSaveFailed);
}

void GeneralCachManager::setValue(Value value, const std::string& key) {
    _store.set(key, entry(std::move(value)));
    // `exchange` marks the probe as done before it runs, so only the first call goes past this
    // line.
    if (std::exchange(_wasProbed, true)) return;
    // The first write of a run shows whether this device keeps anything.
    _store.set("checkString", entry("TestCheckString"));
    if (_store.save()) return;
    // Set before the event goes out: a listener that asks `isSound` already gets false, and a
    // later `onSaveFailed` stays silent.
    _wasRefused = true;
    send(CACHE_ERROR);
}

/// Told once a run, though every change may fail.
void GeneralCachManager::onSaveFailed() {
    if (!std::exchange(_wasRefused, true)) send(CACHE_FAILED);
}

void GeneralCachManager::invalidate(const std::string& key) {
    _store.erase(key);
}

bool GeneralCachManager::valueExists(const std::string& key) const {
    return _store.find(key) != nullptr;
}

const Value& GeneralCachManager::getValueByKey(const std::string& key) const {
    // Static, because the answer is a reference and must outlive the call.
    static const Value NOTHING;
    const Value* entry = _store.find(key);
    return entry ? (*entry)[VALUE] : NOTHING;
}

std::optional<std::string> GeneralCachManager::getStringValueByKey(const std::string& key) const {
    const std::string* text = getValueByKey(key).get<std::string>();
    return text ? std::optional(*text) : std::nullopt;
}

std::optional<Moment> GeneralCachManager::getDateValueByKey(const std::string& key) const {
    const Moment* moment = getValueByKey(key).get<Moment>();
    return moment ? std::optional(*moment) : std::nullopt;
}

bool GeneralCachManager::getBooleanValueByKey(const std::string& key) const {
    return getValueByKey(key).isTrue();
}

bool GeneralCachManager::isValid(int days, const std::string& key) const {
    const Value* entry = _store.find(key);
    // With 0 days the age does not matter; with a limit, an entry that has no time in it is not
    // valid.
    if (!entry || days == 0) return entry != nullptr;
    const Moment* stored = (*entry)[STORE_TIME].get<Moment>();
    return stored && daysBetween(stored->milliseconds, wallClock()) < days;
}

Value GeneralCachManager::getNowDateObj() {
    const Date today = localDate(wallClock());
    return Value::Record{{"day", today.day}, {"month", today.month - 1}, {"year", today.year}};
}

int GeneralCachManager::calcDayDiff(const Value& then) {
    if (wholeOf(then, "year") == 0) return 0;  // no date
    const Value now = getNowDateObj();
    const int years = wholeOf(now, "year") - wholeOf(then, "year");
    const int months = wholeOf(now, "month") - wholeOf(then, "month");
    const int days = wholeOf(now, "day") - wholeOf(then, "day");
    // Past a new year the months run on through December: from day 20 of month 10 to day 5 of
    // month 0 in the next year it is 0 * 365 + (12 - 10 - 1) * 30 + 30 - 15 = 45.
    if (years > 0) return (years - 1) * 365 + (12 + months - 1) * 30 + 30 + days;
    if (years == 0 && months > 0) return (months - 1) * 30 + 30 + days;
    return years == 0 && months == 0 ? std::max(days, 0) : 0;
}

std::string GeneralCachManager::saveUserId(const std::string& id) {
    std::vector<std::string> ids = split(getStringValueByKey(USER_IDS).value_or(""));
    if (std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    std::string list = join(ids);
    // Written for a known id too, which renews the entry's time.
    setValue(list, USER_IDS);
    return list;
}

}  // namespace tilvora
