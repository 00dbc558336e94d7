#pragma once

#include <string>
#include <vector>

namespace tilvora {

class Xml;

/// The game service's environments, each a group of servers, and the way from one to the next when a connection fails.
class ServerDirectory {
public:
    /// Keeps the environments of the same kind as `environment`, and starts on its addresses. False when the directory
    /// lacks it: then there is no address.
    bool parse(const Xml& directory, const std::string& environment, unsigned gameTypeID);

    const std::string& env() const { return _env; }

    const std::string& logicURL() const { return _router; }
    int logicPort() const { return _port; }
    const std::string& restURL() const { return _community; }
    /// The address that the directory names, whichever is in use by now.
    const std::string& namedRestURL() const { return _start.community; }
    /// The server named another router. It stays known: those of the directory may be gone by then.
    void setRouter(const std::string& address);
    /// Takes over from a newer directory where the routers are now, and stays in the environment.
    void renewRouters(const Xml& directory, unsigned gameTypeID);
    void setRestURL(const std::string& address) { _community = address; }

    /// Moves to the environment's next router, around and around.
    void switchToOtherRouter();
    /// Makes the next untried environment current. Its router comes with the next switch of routers; port and community
    /// address stay. "-1" when none is left: then all may be tried again, beginning with the first one.
    std::string switchToOtherEnv();
    /// The current environment works: when it fails one day, all others may be tried.
    void settleInEnv();

private:
    struct Environment {
        std::string id;
        bool wasTried = false;
        std::vector<std::string> routers;  // in an order of our own, so that players spread over them
        int port = 0;
        size_t next = 0;    // router to try, counted on for ever
        std::string named;  // the last router that the server has named here

        void name(const std::string& router);
    };
    Environment* current();

    std::vector<Environment> _environments;
    int _current = -1;
    std::string _env, _router, _community;
    int _port = 0;
    struct Start {
        int environment = -1;
        std::string env, community;
    } _start;
};

}  // namespace tilvora
