#pragma once

#include <memory>
#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "framework/resources/Configuration.h"
#include "framework/resources/LoadingChain.h"
#include "framework/resources/ServerDirectory.h"
#include "framework/resources/StartParameters.h"

namespace tilvora {

class Xml;

/// A critical incident: the logic gives up, and the player is taken home.
inline constexpr EventType<> CRITICAL_INCIDENT{"criticalIncident"};

/// What the client knows before it knows its player: configuration, start parameters, server addresses. One class
/// behind it for each. Its milestones are in ResourceEvent.
class BasicResourceManager : public Owner, public EventSource, public Single<BasicResourceManager> {
public:
    static constexpr unsigned VIP_ROOMS_CAT_ID = 7;  // the first of them

    // What other builds ask of the page around them.
    static constexpr const char* countryCode = "US";
    static constexpr const char* translationProvider = "tarni";

    // In the .cpp, or every file that asks for the instance compiles all members again.
    BasicResourceManager();
    ~BasicResourceManager();

    /// Before anything is loaded: the first look at the network needs to know whom to ask.
    void readPackagedConfiguration();
    /// Begins the loading chain; the session has started by then.
    void init() { _chain.start(); }
    /// No game server answers: they may have moved since the start.
    void renewServers() { _chain.renewServers(); }

    /// As packaged, until the chain has read it anew.
    const Configuration& configuration() const { return _configuration; }
    const Xml& configXML() const { return *_configXML; }
    StartParameters& flashvarsParams() { return _parameters; }

    /// Tells the analytics of something that went wrong.
    void noteIncident(const std::string& incident);
    /// Like noteIncident, after CRITICAL_INCIDENT: the game can't go on as it is.
    void pingServer(const std::string& incident);

    // The servers.
    const std::string& env() const { return _directory.env(); }
    const std::string& logicURL() const { return _directory.logicURL(); }
    int logicPort() const { return _directory.logicPort(); }
    const std::string& restURL() const { return _directory.restURL(); }
    const std::string& namedRestURL() const { return _directory.namedRestURL(); }
    void setRouterUrl(const std::string& address) { _directory.setRouter(address); }
    void setRestURL(const std::string& address) { _directory.setRestURL(address); }
    void switchToOtherRouter() { _directory.switchToOtherRouter(); }
    void settleInEnv() { _directory.settleInEnv(); }
    /// The new environment's id, "-1" when all were tried.
    std::string switchToOtherEnv();

    /// Which campaigns the client takes: "all", or a list of ids.
    std::string activeCampaigns() const;
    bool isNoBannersRoom(unsigned catId) const;

    // Folders for `fetch`.
    std::string resourcesDirectory() const { return "myresources"; }
    std::string generalResourcesDirectory() const;

private:
    friend class LoadingChain;
    void setConfigXML(const Xml& xml);
    void takeConfiguration(const Xml& xml);
    void parseUDDIallEnv(const Xml& directory);
    void renewRouters(const Xml& directory);

    std::unique_ptr<Xml> _configXML;
    Configuration _configuration;
    StartParameters _parameters;
    ServerDirectory _directory;
    LoadingChain _chain{*this};
};

inline const Configuration& configuration() {
    return BasicResourceManager::instance().configuration();
}

}  // namespace tilvora
