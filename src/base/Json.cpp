/*
 * Turns a JSON text into a tree of nlohmann::json values and reads them through small handles.
 * parseJson limits size and depth before the library sees the text, then answers a handle to the
 * root. Looking up a key gives another handle that shares ownership of the whole document, so a
 * part stays valid after the root handle is gone. A handle without a value reads like null, so
 * lookups can be chained without checks between them.
 */
#include "base/Json.h"

#include <nlohmann/json.hpp>

#include "base/Loose.h"

namespace tilvora {

using Value = nlohmann::json;

namespace {

constexpr size_t SIZE_LIMIT = 16 << 20;
constexpr int DEPTH_LIMIT = 200;

/// Asked before the parsing: the library's own way to watch looks at all values again for each one.
bool isTooDeep(std::string_view text) {
    int depth = 0;
    bool isInText = false;
    for (size_t i = 0; i < text.size(); ++i) {
        const char c = text[i];
        // The character behind a backslash is skipped, so the quote in "a\"[" doesn't end the text
        // and its bracket isn't counted.
        if (isInText && c == '\\') {
            ++i;
        } else if (c == '"') {
            isInText = !isInText;
        } else if (!isInText && (c == '[' || c == '{')) {
            // 200 open brackets still pass; the 201st ends the scan.
            if (++depth > DEPTH_LIMIT) return true;
        } else if (!isInText && (c == ']' || c == '}')) {
            --depth;
        }
    }
    return false;
}

const Value& valueOf(const void* value) {
    static const Value NOTHING;
    return value ? *static_cast<const Value*>(value) : NOTHING;
}

}  // namespace

Json::Json(std::shared_ptr<const void> document, const void* value) : _document(std::move(document)), _value(value) {}

std::optional<Json> parseJson(std::string_view text) {
    if (text.size() > SIZE_LIMIT || isTooDeep(text)) return std::nullopt;
    const auto value = std::make_shared<const Value>(Value::parse(text, nullptr, /*allow_exceptions=*/false));
    // Without exceptions, the library marks broken text by a discarded value.
    if (value->is_discarded()) return std::nullopt;
    return Json(value, value.get());
}

Json Json::operator[](std::string_view key) const {
    const Value& value = valueOf(_value);
    if (!value.is_object()) return {};
    const auto found = value.find(key);
    return found == value.end() ? Json() : Json(_document, &*found);
}

std::string Json::text() const {
    const Value& value = valueOf(_value);
    if (value.is_string()) return value.get<std::string>();
    if (value.is_number_integer()) return value.dump();  // long ids would lose digits as real numbers
    if (value.is_number()) return toText(value.get<double>());
    return value.is_boolean() ? toText(value.get<bool>()) : "";
}

bool Json::flag() const {
    const Value& value = valueOf(_value);
    return value.is_boolean() && value.get<bool>();
}

}  // namespace tilvora
