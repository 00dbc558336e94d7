#pragma once

#include <string>
#include <vector>

#include "base/Current.h"

namespace tilvora {

// What phones and shops bring and a desktop lacks. A missing service is an object that answers "not available".
// Whoever builds the first feature on one gives its interface its operations.

class Service {
public:
    virtual ~Service() = default;
    virtual bool isAvailable() const { return false; }
};

class Notifications : public Service {};
class Purchases : public Service {};
class Adverts : public Service {};
class SocialNetwork : public Service {};
class DeepLinks : public Service {};
class Sharing : public Service {};
/// No code is ever loaded from the network: a request for a module ends like a failed download.
class RemoteModules : public Service {};

/// Counts which screens and labels people reach.
class Analytics : public Service {
public:
    /// `path` as "/UI_home_label". Sent only when there is a property to send it to.
    virtual void screenView(const std::string& path);

    /// Where the hits go and for which property; without both nothing is sent.
    struct Property {
        std::string address, id, appName, appVersion;
    };
    void setProperty(Property property) { _property = std::move(property); }
    bool isAvailable() const override { return !_property.id.empty() && !_property.address.empty(); }

private:
    Property _property;
};

/// All of them, as this platform has them.
struct Services : public Current<Services> {
    Notifications* notifications;
    Purchases* purchases;
    Adverts* adverts;
    SocialNetwork* socialNetwork;
    DeepLinks* deepLinks;
    Sharing* sharing;
    RemoteModules* remoteModules;
    Analytics* analytics;

    Services();
};

inline Services& services() { return Services::current(); }

}  // namespace tilvora
