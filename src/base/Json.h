#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace tilvora {

/// A value of a JSON text, cheap to copy. What is absent, null or of another type reads as "" or false;
/// only a number or a flag can also be read as text.
class Json {
public:
    Json() = default;

    Json operator[](std::string_view key) const;

    std::string text() const;
    bool flag() const;

private:
    friend std::optional<Json> parseJson(std::string_view);
    Json(std::shared_ptr<const void> document, const void* value);

    std::shared_ptr<const void> _document;
    const void* _value = nullptr;
};

/// None when the text is broken, larger than 16 MiB or nested deeper than 200.
std::optional<Json> parseJson(std::string_view text);

}  // namespace tilvora
