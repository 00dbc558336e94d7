#pragma once

#include <string>

#include "base/Current.h"
#include "base/Events.h"
#include "base/Http.h"

namespace tilvora {

/// The device gained or lost its network.
inline constexpr EventType<> NETWORK_CHANGED{"networkChanged"};

/// Whether the device has a network at all, and whether an address answers.
class Reachability : public Owner, public EventSource, public Current<Reachability> {
public:
    virtual ~Reachability() = default;

    /// True where the system cannot tell.
    virtual bool hasNetwork() const { return _hasNetwork; }
    /// For the device that notices it, and for tests.
    void setNetwork(bool hasNetwork);

    /// Asks the address once; `operation(HttpReply&)` hears the verdict: `reply.failure` is None when anything
    /// answered. Connecting and answering may take that long each.
    template <class Class, class Member>
    void probe(const std::string& address, double seconds, Class* owner, Member operation) {
        http().send({.address = address,
                     .isRepeatable = true,
                     .connectLimit = seconds,
                     .silenceLimit = seconds,
                     .limit = 2 * seconds},
                    owner, operation);
    }

private:
    bool _hasNetwork = true;
};

/// Looks at the system's network interfaces: when asked, and every few seconds to notice changes.
class SystemReachability final : public Reachability {
public:
    SystemReachability();
    bool hasNetwork() const override;
    void look();
};

inline Reachability& reachability() {
    return Reachability::current();
}

}  // namespace tilvora
