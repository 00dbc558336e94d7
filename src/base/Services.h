#pragma once

#include <memory>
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

class Notifications : public Service {
public:
    /// At once, outside the window.
    virtual void show(const std::string& /*title*/, const std::string& /*text*/) {}
};
class Purchases : public Service {};
class Adverts : public Service {};
class SocialNetwork : public Service {};
class DeepLinks : public Service {};
class Sharing : public Service {
public:
    /// The player chooses with whom.
    virtual void share(const std::string& /*text*/) {}
};
/// No code is ever loaded from the network: a request for a module ends like a failed download.
class RemoteModules : public Service {};

/// Counts the screens and labels that people reach.
class Analytics : public Service {
public:
    struct Hit {
        std::string property;  // whose numbers these are; without one nothing is sent
        std::string appName, appVersion;
        std::string screen;  // "/home_purchase_done"
    };
    virtual void screenView(const Hit& hit);
    bool isAvailable() const override { return !_address.empty(); }
    /// Where hits go.
    void setAddress(std::string address) { _address = std::move(address); }

private:
    std::string _address;
};

/// The silent twin: sends nothing and remembers all.
class RecordedAnalytics final : public Analytics {
public:
    void screenView(const Hit& hit) override { hits.push_back(hit); }
    bool isAvailable() const override { return true; }

    std::vector<Hit> hits;
};

/// All services as this platform has them; a layer that knows better puts its own in their places.
struct Services : Current<Services> {
    std::unique_ptr<Notifications> notifications = std::make_unique<Notifications>();
    std::unique_ptr<Purchases> purchases = std::make_unique<Purchases>();
    std::unique_ptr<Adverts> adverts = std::make_unique<Adverts>();
    std::unique_ptr<SocialNetwork> socialNetwork = std::make_unique<SocialNetwork>();
    std::unique_ptr<DeepLinks> deepLinks = std::make_unique<DeepLinks>();
    std::unique_ptr<Sharing> sharing = std::make_unique<Sharing>();
    std::unique_ptr<RemoteModules> remoteModules = std::make_unique<RemoteModules>();
    std::unique_ptr<Analytics> analytics = std::make_unique<Analytics>();
};

inline Services& services() {
    return Services::current();
}

}  // namespace tilvora
