#include "base/Value.h"

#include <bit>
#include <cmath>

namespace tilvora {

namespace {

constexpr int DEPTH_LIMIT = 100;

// The first byte tells the type; new ones go to the end.
enum class Type : char { Nothing, False, True, Whole, Real, Text, Moment, List, Record };

void writeNumber(std::string& bytes, uint64_t number) {  // seven bits a byte, the lowest first
    for (; number >= 0x80; number >>= 7) bytes += static_cast<char>(number | 0x80);
    bytes += static_cast<char>(number);
}

void writeSigned(std::string& bytes, int64_t number) {  // small ones of either sign are short
    writeNumber(bytes, static_cast<uint64_t>(number) << 1 ^ static_cast<uint64_t>(number >> 63));
}

void writeText(std::string& bytes, std::string_view text) {
    writeNumber(bytes, text.size());
    bytes += text;
}

void write(std::string& bytes, const Value& value, int depth = 0) {
    const auto type = [&](Type type) { bytes += static_cast<char>(type); };
    if (depth >= DEPTH_LIMIT) {
        type(Type::Nothing);
    } else if (const bool* flag = value.get<bool>()) {
        type(*flag ? Type::True : Type::False);
    } else if (const int64_t* whole = value.get<int64_t>()) {
        type(Type::Whole);
        writeSigned(bytes, *whole);
    } else if (const double* real = value.get<double>()) {
        type(Type::Real);
        writeNumber(bytes, std::bit_cast<uint64_t>(*real));
    } else if (const std::string* text = value.get<std::string>()) {
        type(Type::Text);
        writeText(bytes, *text);
    } else if (const Moment* moment = value.get<Moment>()) {
        type(Type::Moment);
        writeSigned(bytes, moment->milliseconds);
    } else if (const Value::List* list = value.get<Value::List>()) {
        type(Type::List);
        writeNumber(bytes, list->size());
        for (const Value& item : *list) write(bytes, item, depth + 1);
    } else if (const Value::Record* record = value.get<Value::Record>()) {
        type(Type::Record);
        writeNumber(bytes, record->size());
        for (const auto& [key, field] : *record) {
            writeText(bytes, key);
            write(bytes, field, depth + 1);
        }
    } else {
        type(Type::Nothing);
    }
}

class Reader {
public:
    explicit Reader(std::string_view bytes) : _bytes(bytes) {}

    bool isFine() const { return _isFine; }
    bool isAtEnd() const { return _bytes.empty(); }

    Value value(int depth = 0) {
        if (depth > DEPTH_LIMIT) return fail();
        switch (static_cast<Type>(byte())) {
            case Type::Nothing: return {};
            case Type::False: return false;
            case Type::True: return true;
            case Type::Whole: return signedNumber();
            case Type::Real: return std::bit_cast<double>(number());
            case Type::Text: return text();
            case Type::Moment: return Moment{signedNumber()};
            case Type::List: {
                Value::List list;
                for (uint64_t left = count(); left > 0 && _isFine; --left) list.push_back(value(depth + 1));
                return list;
            }
            case Type::Record: {
                Value::Record record;
                for (uint64_t left = count(); left > 0 && _isFine; --left) {
                    std::string key = text();
                    record.insert_or_assign(record.end(), std::move(key), value(depth + 1));
                }
                return record;
            }
        }
        return fail();
    }

private:
    Value fail() {
        _isFine = false;
        _bytes = {};
        return {};
    }
    char byte() {
        if (_bytes.empty()) {
            _isFine = false;
            return 0;
        }
        const char first = _bytes.front();
        _bytes.remove_prefix(1);
        return first;
    }
    uint64_t number() {
        uint64_t number = 0;
        for (int shift = 0; shift < 64; shift += 7) {
            const auto part = static_cast<unsigned char>(byte());
            number |= uint64_t{part & 0x7Fu} << shift;
            if (part < 0x80) return number;
        }
        fail();
        return 0;
    }
    int64_t signedNumber() {
        const uint64_t folded = number();
        return static_cast<int64_t>(folded >> 1 ^ (~(folded & 1) + 1));
    }
    /// Of things that take at least a byte each.
    uint64_t count() {
        const uint64_t count = number();
        if (count <= _bytes.size()) return count;
        fail();
        return 0;
    }
    std::string text() {
        const uint64_t size = count();
        std::string text(_bytes.substr(0, size));
        _bytes.remove_prefix(text.size());
        return text;
    }

    std::string_view _bytes;
    bool _isFine = true;
};

}  // namespace

std::string Value::text() const {
    const auto* text = get<std::string>();
    return text ? *text : "";
}

std::optional<double> Value::number() const {
    if (const int64_t* whole = get<int64_t>()) return static_cast<double>(*whole);
    if (const double* real = get<double>()) return *real;
    return std::nullopt;
}

bool Value::isTrue() const {
    if (const bool* flag = get<bool>()) return *flag;
    if (const std::string* text = get<std::string>()) return !text->empty();
    if (const std::optional<double> amount = number()) return *amount != 0 && !std::isnan(*amount);
    return !isNothing();
}

const Value& Value::operator[](std::string_view key) const {
    static const Value NOTHING;
    const Record* record = get<Record>();
    if (!record) return NOTHING;
    const auto found = record->find(key);
    return found == record->end() ? NOTHING : found->second;
}

std::string toBytes(const Value& value) {
    std::string bytes;
    write(bytes, value);
    return bytes;
}

std::optional<Value> fromBytes(std::string_view bytes) {
    Reader reader(bytes);
    Value value = reader.value();
    if (!reader.isFine() || !reader.isAtEnd()) return std::nullopt;
    return value;
}

}  // namespace tilvora
