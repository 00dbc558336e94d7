/*
 * Reads the configuration document into one record, on top of the defaults that the record is born
 * with. Most values go through a table of paths and members. The rest follow by hand, because they
 * need a rule of their own: switches that lean to one side, lists, and a number with a lower
 * bound. Last of all, addresses of servers on this machine are moved to the ports in use, so this
 * has to come after the table has filled them.
 */
#include "framework/resources/Configuration.h"

#include <algorithm>

#include "base/Fields.h"
#include "base/LocalServers.h"
#include "base/TextTools.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

// Each path is a section and an element below it. A new plain setting needs only a member with its
// default and a line here; one with a rule of its own belongs in readConfiguration.
constexpr Field<Configuration> FIELDS[] = {
    {"debug/compressionMode", &Configuration::compressionMode},
    {"debug/serverDebug", &Configuration::serverDebug},
    {"version/productsVersion", &Configuration::productsVersion},
    {"version/loadUDDIonSchedualeTimer", &Configuration::loadUDDIonSchedualeTimer},
    {"version/playNowWithNavigate", &Configuration::playNowWithNavigate},
    {"version/generalResourcesURL", &Configuration::generalResourcesURL},
    {"version/uiAssetsVersion", &Configuration::uiAssetsVersion},
    {"uddi/allEnvPath", &Configuration::uddiAllEnvPath},
    {"uddi/env", &Configuration::env},
    {"game/autoReconnectSec", &Configuration::autoReconnectSec},
    {"game/socketConnectionTimeout", &Configuration::socketConnectionTimeout},
    {"game/originalEnvMAXconAttempts", &Configuration::originalEnvMAXconAttempts},
    {"game/askStillInGameDelay", &Configuration::askStillInGameDelay},
    {"community/mandatoryDataProcessInterval", &Configuration::mandatoryDataProcessInterval},
    {"community/mandatoryDataProcessRepeat", &Configuration::mandatoryDataProcessRepeat},
    {"community/userRoomProcessInterval", &Configuration::userRoomProcessInterval},
    {"community/userRoomProcessRepeat", &Configuration::userRoomProcessRepeat},
    {"community/switchToREST", &Configuration::switchToREST},
    {"community/restURL1", &Configuration::restURL_1},
    {"community/restURL2", &Configuration::restURL_2},
    {"community/onErrorPageURL", &Configuration::onErrorPageURL},
    {"ui/showLonelyPopupAfter", &Configuration::showLonelyPopupAfter},
    {"service/resourcesURL", &Configuration::resourcesURL},
    {"service/restServiceUser", &Configuration::restServiceUser},
    {"service/restServicePassword", &Configuration::restServicePassword},
    {"service/fixedRestURL", &Configuration::fixedRestURL},
    {"service/restFallbackKey", &Configuration::restFallbackKey},
    {"service/guestMailDomain", &Configuration::guestMailDomain},
    {"service/socialPasswordPrefix", &Configuration::socialPasswordPrefix},
    {"service/socialPasswordSuffix", &Configuration::socialPasswordSuffix},
    {"service/socialPicturesURL", &Configuration::socialPicturesURL},
    {"service/advertAccount", &Configuration::advertAccount},
    {"service/passwordSeparator", &Configuration::passwordSeparator},
    {"service/passwordSalt", &Configuration::passwordSalt},
    {"service/messageLink", &Configuration::messageLink},
    {"service/postLink", &Configuration::postLink},
    {"service/supportMail", &Configuration::supportMail},
    {"service/storePage", &Configuration::storePage},
    {"service/storeKey", &Configuration::storeKey},
    {"service/urlMonitorAddress", &Configuration::urlMonitorAddress},
    {"service/errorLogURL", &Configuration::errorLogURL},
    {"service/analyticsURL", &Configuration::analyticsURL},
    {"service/analyticsId", &Configuration::analyticsId},
};

/// A slip in the file must not send messages in the clear: only a plain no does.
bool saysNo(const std::string& text) {
    constexpr const char* WORDS[] = {"false", "0", "no", "n", "off", "disabled"};
    // Letter case does not matter, so "OFF" and "False" count as well. Whatever is not in the
    // list, such as "flase", is no refusal and leaves encryption on.
    return std::ranges::any_of(WORDS, [&text](const char* word) { return equalsAnyCase(text, word); });
}

std::vector<std::string> listOf(const Xml& element) {
    // Each item loses the white space around it, so a list may be spread over several lines or
    // have blanks after its separators.
    std::vector<std::string> items = split(element.text());
    for (std::string& item : items) item = trim(item);
    return items;
}

}  // namespace

Configuration readConfiguration(const Xml& xml, int port) {
    Configuration read;
    // `read` already holds the defaults, which is why the fields are read into it and not into a
    // new record.
    readGivenFields(xml, FIELDS, read);
    read.encryptMode = !saysNo(xml.child("debug/encryptMode").text());
    // Zero and negative numbers would make no sensible delay, so the default of 30 seconds comes
    // back: -1 becomes 30, while 5 stays 5.
    if (read.showLonelyPopupAfter <= 0) read.showLonelyPopupAfter = Configuration().showLonelyPopupAfter;
    read.robotsGUIList = listOf(xml.child("game/robotsGUIList"));
    // Assigned only if the element is there. The difference must survive, because a missing list
    // and an empty one mean opposite things to whoever checks the keys.
    if (const Xml keys = xml.child("service/routerKeys")) read.routerKeys = listOf(keys);
    // The table's switches know one word each; all others leave them as they are.
    read.multipleDragging = xml.child("ui/multipleDragging").text() == "true";
    // Only the exact word switches these two on; "True" or "1" leaves them off. The next two work
    // the other way round and stay on unless the text is exactly "false".
    read.holidayPromotions = xml.child("version/holidayPromotions").text() == "true";
    read.showAlerts = xml.child("ui/showAlerts").text() != "false";
    read.showTileEffects = xml.child("ui/showTileEffects").text() != "false";
    for (std::string* address :
         {&read.uddiAllEnvPath, &read.resourcesURL, &read.fixedRestURL, &read.restURL_1, &read.restURL_2}) {
        // The two ports after the base port are moved, each by its distance from it. With `port`
        // 9000, an address at LocalServers::PORT + 1 goes to 9001 and one at LocalServers::PORT +
        // 2 goes to 9002. Addresses on other hosts don't contain the pattern and stay as they are,
        // and with port 0 the loop does not run.
        for (int next = 1; port > 0 && next <= 2; ++next)
            *address = replaceAll(*address, "//127.0.0.1:" + toText(LocalServers::PORT + next),
                                  "//127.0.0.1:" + toText(port + next));
    }
    return read;
}

const std::string& Configuration::getOtherREST(const std::string& current) const {
    // An address that is neither of the two gives the first. The result refers to a member, so it
    // must not outlive this configuration.
    return current == restURL_1 ? restURL_2 : restURL_1;
}

}  // namespace tilvora
