#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

/// One parameter of a message; every value travels as text.
struct MethodParam {
    std::string name, value;

    MethodParam(std::string_view itsName, std::string_view text) : name(itsName), value(text) {}
    MethodParam(std::string_view itsName, const char* text) : name(itsName), value(text) {}
    MethodParam(std::string_view itsName, int number) : name(itsName), value(std::to_string(number)) {}
    MethodParam(std::string_view itsName, bool truth) : name(itsName), value(truth ? "true" : "false") {}
    bool operator==(const MethodParam&) const = default;
};

/// One message of the game channel: a method's name and its parameters, in order.
/// Missing parameters read as empty, 0 or false.
struct MethodObject {
    std::string methodName;
    std::vector<MethodParam> methodParams;

    /// Replaces the parameter of that name, or adds it.
    void set(const MethodParam& param);
    bool has(std::string_view name) const;

    std::string getStringParam(std::string_view name) const;
    int32_t getIntParam(std::string_view name) const;
    /// A wait in seconds or minutes: from 0 to 86,400, whatever was sent.
    int32_t getTimeParam(std::string_view name) const;
    double getNumberParam(std::string_view name) const;
    bool getBooleanParam(std::string_view name) const;
    /// None when the text is missing or empty; one delimiter at the very end is dropped.
    std::optional<std::vector<std::string>> getArrayParam(std::string_view name, char delimiter = ',') const;

    /// The server says of each of its messages whether it carries what was asked for.
    bool isOk() const { return getStringParam("Result") == "OK"; }
    bool isError() const { return getStringParam("Result") == "Error"; }

    bool operator==(const MethodObject&) const = default;
};

}  // namespace tilvora
