#pragma once

#include <string>
#include <string_view>

#include "base/Events.h"
#include "base/Loop.h"
#include "base/Value.h"

namespace tilvora {

/// The device refused to write what changed.
inline constexpr EventType<> SAVE_FAILED{"saveFailed"};

/// Values by name that survive the run, with their types. Read whole at the start, written before the turn of the loop
/// in which something changed ends, and at the end: a crash or a kill finds the old or the new state, never a broken
/// one. A damaged file is kept aside as "NAME.store.damaged", or with a number behind it, and the store starts empty.
/// A file that is there and can't be read is left alone: then this run keeps nothing.
class LocalStore : public EventSource, public LoopPart {
public:
    explicit LocalStore(std::string name);
    ~LocalStore();
    LocalStore(const LocalStore&) = delete;
    LocalStore& operator=(const LocalStore&) = delete;

    /// Null when there is none.
    const Value* find(std::string_view key) const;
    void set(std::string_view key, Value value);
    void erase(std::string_view key);
    const Value::Record& all() const { return *_values.get<Value::Record>(); }

    /// Whether this run had what was kept; false after damage, or when the file could not be read.
    bool isWhole() const { return !_wasDamaged && !_isUnreadable; }

    /// Writes now, if anything changed; false when the device refuses. The loop tries again with the next change.
    bool save();

    void turn() override;
    double rest() const override { return _isChanged && !_hasFailed ? 0 : FOREVER; }

private:
    Value::Record& record() { return *_values.get<Value::Record>(); }

    void noteTrouble(const std::string& what) const;

    std::string _file;
    Value _values = Value::Record();
    bool _isChanged = false;
    bool _hasFailed = false;
    bool _wasDamaged = false, _isUnreadable = false;
};

}  // namespace tilvora
