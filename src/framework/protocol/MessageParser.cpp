/*
 * Builds a `PKT` element with an `Id` and a `Method` whose `P` children hold names and values, and
 * reads that form back. Client messages go through `getMessage`, which fills the `Id`; `getReply`
 * leaves it bare, and `parseMessage` does not look at it.
 */
#include "framework/protocol/MessageParser.h"

#include "base/Calendar.h"
#include "base/Loose.h"
#include "base/Xml.h"
#include "framework/protocol/MethodName.h"

namespace tilvora {

namespace {

/// The longest message, a turn played for us, has a hundred. What another player adds beyond is not read.
constexpr size_t MOST_PARAMS = 1000;

void addMethod(Xml packet, const MethodObject& method) {
    Xml element = packet.add("Method").set("n", method.methodName);
    for (const MethodParam& param : method.methodParams) element.add("P").set("n", param.name).set("v", param.value);
}

std::string timeOfDay() {
    const int64_t now = wallClock();
    const Date date = localDate(now);
    return twoDigits(date.hour) + ":" + twoDigits(date.minute) + ":" + twoDigits(date.second) + " " + zoneOffset(now);
}

}  // namespace

std::string MessageParser::getMessage(const MethodObject& method) {
    Xml packet("PKT");
    // The number is used and then raised: unless `clientID` has set another, the first message
    // carries -1000 and the next -999. Methods outside the game list carry "0" in place of the
    // game type.
    packet.add("Id")
        .set("mid", MethodName::isGameMethod(method.methodName) ? std::to_string(_gameType) : "0")
        .set("cid", std::to_string(_clientID++));
    if (_isDebug) {
        // A copy takes the extra parameter, so the caller's method is unchanged and does not
        // gather a second "Debug" when it is sent again.
        MethodObject debugged = method;
        debugged.methodParams.emplace_back("Debug", timeOfDay());
        addMethod(packet, debugged);
    } else {
        addMethod(packet, method);
    }
    return packet.write();
}

std::string MessageParser::getReply(const MethodObject& method) {
    Xml packet("PKT");
    packet.add("Id");
    addMethod(packet, method);
    return packet.write();
}

std::optional<MethodObject> MessageParser::parseMessage(std::string_view text) {
    const std::optional<Xml> packet = parseXml(text);
    if (!packet) return std::nullopt;
    const Xml element = packet->child("Method");
    if (!element) return std::nullopt;
    std::vector<Xml> params = element.children("P");
    if (params.size() > MOST_PARAMS) params.erase(params.begin() + MOST_PARAMS, params.end());
    MethodObject method{element.attribute("n"), {}};
    for (const Xml& param : params) method.set({param.attribute("n"), param.attribute("v")});
    return method;
}

}  // namespace tilvora
