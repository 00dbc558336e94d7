/*
 * Keeps the environments a client may use and the routers of each, and chooses among them when one
 * fails. parse builds the list and settles on the wanted environment; after that the switches walk
 * through routers and environments, and renewRouters refreshes the addresses without losing the
 * place. An index marks the current environment, and below 0 there is none, so methods ask
 * current() before they use it.
 */
#include "framework/resources/ServerDirectory.h"

#include <algorithm>
#include <utility>

#include "base/Loose.h"
#include "base/Random.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/PARAMETERS.h"

namespace tilvora {

namespace {

/// Environments for tests; they only mix with each other, whatever their names.
bool isSpecial(const std::string& id) {
    constexpr int IDS[] = {66, 5, 19, 54, 63, 41, 42, 43, 44};
    return std::ranges::find(IDS, toInt(id)) != std::end(IDS);
}

std::string idOf(const Xml& environment) {
    // Going through a number gives each id one spelling, so that ids can be compared as text: "05"
    // becomes "5".
    return toText(toInt(environment.attribute("id")));
}

std::vector<std::string> routersOf(const Xml& servers) {
    std::vector<std::string> routers;
    for (const char* name : {"Router", "Router2", "Router3"}) {
        std::string address = servers.childWhere("Server", "name", name).attribute("address");
        if (!address.empty()) routers.push_back(std::move(address));
    }
    // A random order spreads the clients over the routers once the first one fails.
    dice().shuffle(routers);
    return routers;
}

}  // namespace

bool ServerDirectory::parse(const Xml& directory, const std::string& environment, unsigned gameTypeID) {
    *this = {};
    _env = environment;
    const std::vector<Xml> all = directory.children("Env");
    // Needs a pass of its own: the wanted environment may stand last in the directory, yet its
    // flag decides which of the others are let in.
    bool isVipWanted = false;
    for (const Xml& xml : all) {
        if (idOf(xml) == _env) isVipWanted = toFlag(xml.attribute("vip"));
    }
    const char* word = gameTypeID == PARAMETERS::GAME_DOMINOES ? "domino" : "production";
    for (const Xml& xml : all) {
        const std::string id = idOf(xml);
        const bool isOfTests = isSpecial(_env) && isSpecial(id);
        const bool isVip = toFlag(xml.attribute("vip"));
        const bool isOfGame = contains(toLower(xml.attribute("name")), word) && isVip == isVipWanted;
        // An inactive environment is left out even if it is the wanted one; parse then returns
        // false.
        if (!toFlag(xml.attribute("active")) || !(isOfTests || isOfGame)) continue;

        const Xml servers = xml.child("Servers");
        const Xml router = servers.childWhere("Server", "name", "Router");
        const int port = std::clamp(toInt(router.attribute("port")), 0, 65535);
        const bool isStart = id == _env;
        std::vector<std::string> routers = routersOf(servers);
        if (isStart) {
            // The index that the entry will have, as it is added at the end of this round.
            _current = static_cast<int>(_environments.size());
            _router = router.attribute("address");
            _port = port;
            // The router in use comes first, so that the next one is another.
            const auto inUse = std::ranges::find(routers, _router);
            // With A in use, [B, C, A] becomes [A, B, C]. `next` starts at 1 for this environment,
            // so the first switch goes to B.
            if (inUse != routers.end()) std::ranges::rotate(routers, inUse);
            _community = trimWhite(servers.childWhere("Server", "name", "WebSite").attribute("address"));
        }
        _environments.push_back(
            {.id = id, .wasTried = isStart, .routers = std::move(routers), .port = port, .next = isStart ? 1U : 0U});
    }
    // Remembered for the way back, when all environments have been tried.
    _start = {_current, _env, _community};
    return _current >= 0;
}

ServerDirectory::Environment* ServerDirectory::current() {
    return _current < 0 ? nullptr : &_environments[_current];
}

void ServerDirectory::Environment::name(const std::string& router) {
    named = router;
    // A router named from outside joins the list only once, so the rotation can come back to it.
    if (std::ranges::find(routers, router) == routers.end()) routers.push_back(router);
}

void ServerDirectory::setRouter(const std::string& address) {
    _router = address;
    if (Environment* environment = current()) environment->name(address);
}

void ServerDirectory::renewRouters(const Xml& directory, unsigned gameTypeID) {
    // Parsed into a second directory, because parse wipes its object, and with it the marks of
    // what was tried.
    ServerDirectory newer;
    newer.parse(directory, _start.env, gameTypeID);
    if (newer._port > 0) _port = newer._port;
    for (Environment& environment : _environments) {
        const auto found = std::ranges::find(newer._environments, environment.id, &Environment::id);
        // An environment that the new directory lacks keeps its old routers; one that is new there
        // is not added.
        if (found == newer._environments.end()) continue;
        environment.routers = found->routers;
        // The new list has replaced the old one, so the named router has to be put in again.
        if (!environment.named.empty()) environment.name(environment.named);
    }
    const Environment* environment = current();
    // The router in use is only given up if its environment no longer lists it.
    const bool isGone = environment && std::ranges::find(environment->routers, _router) == environment->routers.end();
    if (isGone) switchToOtherRouter();
}

void ServerDirectory::switchToOtherRouter() {
    Environment* environment = current();
    if (!environment || environment->routers.empty()) return;
    // The counter just grows, and the remainder makes it go round: with three routers, 1, 2 and 3
    // give the entries 1, 2 and 0.
    const auto next = [&] { return environment->routers[environment->next++ % environment->routers.size()]; };
    const std::string failed = std::exchange(_router, next());
    if (_router == failed) _router = next();    // the list has changed since the last choice
    if (_port == 0) _port = environment->port;  // the environment to start on was not there
}

std::string ServerDirectory::switchToOtherEnv() {
    // The first untried one in the directory's order. Only the environment changes here; the
    // router stays the old one until switchToOtherRouter or setRouter is called.
    const auto next = std::ranges::find(_environments, false, &Environment::wasTried);
    if (next == _environments.end()) {
        _current = _start.environment;
        _env = _start.env;
        // Leaves only the starting environment marked as tried, so a later round can go through
        // the others again.
        settleInEnv();
        return "-1";
    }
    next->wasTried = true;
    _current = static_cast<int>(next - _environments.begin());
    return _env = next->id;
}

void ServerDirectory::settleInEnv() {
    // Compares addresses, so exactly the current entry is marked. Without a current environment,
    // none is.
    for (Environment& environment : _environments) environment.wasTried = &environment == current();
}

}  // namespace tilvora
