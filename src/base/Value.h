#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace tilvora {

/// A moment as a value of its own kind, in milliseconds since 1970, universal time.
struct Moment {
    int64_t milliseconds = 0;
    bool operator==(const Moment&) const = default;
};

/// What the local store keeps, with its type: nothing, a flag, a number, a text, a moment, a list or a record.
/// Asking for the wrong type gives nothing.
class Value {
public:
    using List = std::vector<Value>;
    using Record = std::map<std::string, Value, std::less<>>;

    Value() = default;
    Value(bool flag) : _value(flag) {}
    Value(int number) : _value(int64_t{number}) {}
    Value(int64_t number) : _value(number) {}
    Value(double number) : _value(number) {}
    Value(const char* text) : _value(std::string(text)) {}
    Value(std::string text) : _value(std::move(text)) {}
    Value(Moment moment) : _value(moment) {}
    Value(List list) : _value(std::move(list)) {}
    Value(Record record) : _value(std::move(record)) {}

    /// `value.get<std::string>()`; null when it is of another type. Types: bool, int64_t, double, std::string, Moment,
    /// List, Record.
    template <class T>
    const T* get() const {
        return std::get_if<T>(&_value);
    }
    template <class T>
    T* get() {
        return std::get_if<T>(&_value);
    }
    bool isNothing() const { return std::holds_alternative<std::monostate>(_value); }
    /// "" when it is none.
    std::string text() const;
    /// A whole or a real number.
    std::optional<double> number() const;
    /// Nothing, false, 0, not-a-number and "" are false, all else is true.
    bool isTrue() const;
    /// A field of a record; nothing when it is none or lacks it.
    const Value& operator[](std::string_view key) const;

    bool operator==(const Value&) const = default;

private:
    std::variant<std::monostate, bool, int64_t, double, std::string, Moment, List, Record> _value;
};

/// Compact bytes that read back to the same value, and nothing else does. What is nested deeper than 100 is left out.
std::string toBytes(const Value& value);
std::optional<Value> fromBytes(std::string_view bytes);

}  // namespace tilvora
