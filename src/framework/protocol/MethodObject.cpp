/*
 * Keeps the parameters of a message as text and converts them only when they are read. The typed
 * getters all go through getStringParam, so a missing name takes the same path as an empty text.
 * Lookups walk the vector from the front and compare names exactly.
 */
#include "framework/protocol/MethodObject.h"

#include <algorithm>

#include "base/Loose.h"
#include "base/TextTools.h"

namespace tilvora {

// If a name is held twice, only the first one is replaced, which is also the one the getters read.
void MethodObject::set(const MethodParam& param) {
    const auto found = std::ranges::find(methodParams, param.name, &MethodParam::name);
    if (found == methodParams.end()) {
        methodParams.push_back(param);
    } else {
        *found = param;
    }
}

// Tells a missing parameter from one sent with an empty text, which the getters cannot.
bool MethodObject::has(std::string_view name) const {
    return std::ranges::find(methodParams, name, &MethodParam::name) != methodParams.end();
}

std::string MethodObject::getStringParam(std::string_view name) const {
    const auto found = std::ranges::find(methodParams, name, &MethodParam::name);
    return found == methodParams.end() ? "" : found->value;
}

int32_t MethodObject::getIntParam(std::string_view name) const {
    return toInt(getStringParam(name));
}

int32_t MethodObject::getTimeParam(std::string_view name) const {
    constexpr int32_t DAY = 86'400;
    // A value of 90,000 gives 86,400, and a negative one gives 0.
    return std::clamp(getIntParam(name), 0, DAY);
}

double MethodObject::getNumberParam(std::string_view name) const {
    return toReal(getStringParam(name));
}

bool MethodObject::getBooleanParam(std::string_view name) const {
    return toFlag(getStringParam(name));
}

std::optional<std::vector<std::string>> MethodObject::getArrayParam(std::string_view name, char delimiter) const {
    const std::string text = getStringParam(name);
    if (text.empty()) return std::nullopt;
    // The length is given because a single char has no terminating zero.
    return split(text, std::string_view(&delimiter, 1));
}

}  // namespace tilvora
