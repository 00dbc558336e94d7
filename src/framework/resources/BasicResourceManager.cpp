/*
 * Holds the configuration, the start parameters and the server directory, and passes questions
 * about them on to the class behind each. The packaged configuration is taken first; later the
 * loading chain hands over each document it has brought, through the private methods. The
 * environment can only be picked once a configuration is there, because that names the default
 * one.
 */
#include "framework/resources/BasicResourceManager.h"

#include "base/Address.h"
#include "base/App.h"
#include "base/Errors.h"
#include "base/Files.h"
#include "base/Loose.h"
#include "base/Services.h"
#include "base/Xml.h"
#include "framework/Labels.h"
#include "framework/PARAMETERS.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

// Starts with an empty document, so configXML() has something to refer to before the chain has
// brought the file.
BasicResourceManager::BasicResourceManager() : Single("BasicResourceManager"), _configXML(std::make_unique<Xml>()) {}
BasicResourceManager::~BasicResourceManager() = default;

void BasicResourceManager::noteIncident(const std::string& incident) {
    // The error log is the second choice, for when track returns false.
    if (!track("log_" + incident)) errors().noteTrouble("Incident: " + incident);
}

void BasicResourceManager::pingServer(const std::string& incident) {
    send(CRITICAL_INCIDENT);
    noteIncident(incident);
}

void BasicResourceManager::readPackagedConfiguration() {
    const std::optional<std::string> file = files().readApp("Config.xml");
    // A packaged file that is absent or malformed changes nothing: the defaults of Configuration
    // stay in force.
    const std::optional<Xml> xml = file ? parseXml(*file) : std::nullopt;
    if (xml) takeConfiguration(*xml);
}

void BasicResourceManager::setConfigXML(const Xml& xml) {
    *_configXML = xml;
    takeConfiguration(xml);
}

void BasicResourceManager::takeConfiguration(const Xml& xml) {
    _configuration = readConfiguration(xml, toInt(app().parameter("port")));
    services().analytics->setAddress(_configuration.analyticsURL);
}

void BasicResourceManager::parseUDDIallEnv(const Xml& directory) {
    // A start parameter goes before the environment that the configuration names.
    const std::string& wanted = _parameters.text("Enviroment");
    const bool isFound =
        _directory.parse(directory, wanted.empty() ? _configuration.env : wanted, PARAMETERS::instance().gameTypeID());
    track("Logic_parseUDDI_R_" + logicURL() + "_" + std::to_string(logicPort()));
    track("Logic_parseUDDI_RST_" + restURL());
    if (!isFound) track("Logic_parseUDDI_is_false");
    // Judged by the router's address and not by isFound, since an environment can be listed
    // without one.
    if (!logicURL().empty()) return;
    errors().noteTrouble(publicPart(_configuration.uddiAllEnvPath) + " names no router of environment " + env());
    noteIncident("ENV_NOT_FOUND");
}

void BasicResourceManager::renewRouters(const Xml& directory) {
    _directory.renewRouters(directory, PARAMETERS::instance().gameTypeID());
}

std::string BasicResourceManager::switchToOtherEnv() {
    // A copy is needed: env() refers to the member that the switch is about to overwrite.
    const std::string old = env();
    const std::string next = _directory.switchToOtherEnv();
    noteIncident(next == "-1" ? "NO_ENV_WORKING" : "SWITCH_FROM_ENV_" + old);
    return next;
}

std::string BasicResourceManager::activeCampaigns() const {
    return RoomTypesManager::instance().roomTypesXML().child("general/activeCampaigns").text();
}

bool BasicResourceManager::isNoBannersRoom(unsigned catId) const {
    // Either one is enough: the room's category, or a start parameter that switches banners off
    // everywhere.
    return RoomTypesManager::instance().isNoAddsRoom(catId) || _parameters.text("enableBanners") == "false";
}

std::string BasicResourceManager::generalResourcesDirectory() const {
    const std::string& address = _configuration.generalResourcesURL;
    return address.empty() ? "GeneralResources" : address;
}

}  // namespace tilvora
