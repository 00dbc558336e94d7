/*
 * Answers calls whose replies are the same for each player, from fixed values, without reading the
 * request or keeping any state.
 */
#include "localserver/community/ServiceCalls.h"

#include "localserver/community/Call.h"

namespace tilvora::localserver {

namespace {

// Yields one Feature element per ID, in the order of the list.
std::string features() {
    Xml list("ArrayOfFeature");
    for (const char* id : {"1", "2", "3", "11"}) list.add("Feature").addText("ID", id);
    return list.write();
}

// Its empty reply acknowledges a call whose data is not kept here.
std::string nothing(const Call&) {
    return "";
}

}  // namespace

std::vector<CallKind> serviceCalls() {
    const std::string members = "api/membership.ashx/";
    return {
        {"GET", members + "ActiveFeatures", Headers::Token, [](const Call&) { return features(); }},
        {"POST", members + "MobileUserData/*", Headers::Service, nothing},
        {"POST", members + "UpdateAppNotification", Headers::Service, nothing},
        {"POST", members + "mobileinit", Headers::Service,
         [](const Call&) {
             return Xml("MobileInitData")
                 .addText("IsActive", "true")
                 .addText("CountryCode", "US")
                 .addText("CountryName", "United States")
                 .addText("Text", "")
                 .write();
         }},
    };
}

}  // namespace tilvora::localserver
