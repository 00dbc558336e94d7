/*
 * Tells listeners when the network comes or goes, by comparing each look at the system's
 * interfaces with the last known state.
 */
#include "base/Reachability.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <sys/socket.h>

#include "base/Time.h"

namespace tilvora {

namespace {
constexpr double BETWEEN_LOOKS = 5;
}

void Reachability::setNetwork(bool hasNetwork) {
    if (hasNetwork == _hasNetwork) return;
    _hasNetwork = hasNetwork;
    send(NETWORK_CHANGED);
}

SystemReachability::SystemReachability() {
    look();
}

bool SystemReachability::hasNetwork() const {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return true;
    bool isFound = false;
    for (const ifaddrs* one = all; one; one = one->ifa_next) {
        if (!one->ifa_addr || (one->ifa_addr->sa_family != AF_INET && one->ifa_addr->sa_family != AF_INET6)) continue;
        // Loopback is up even on a machine without any network, so it proves nothing.
        if (one->ifa_flags & IFF_LOOPBACK) continue;
        isFound |= (one->ifa_flags & IFF_UP) && (one->ifa_flags & IFF_RUNNING);
    }
    freeifaddrs(all);
    return isFound;
}

void SystemReachability::look() {
    setNetwork(hasNetwork());
    // Each look orders the next one; the chain ends with this owner.
    time().after(BETWEEN_LOOKS, this, &SystemReachability::look);
}

}  // namespace tilvora
