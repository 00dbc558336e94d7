#pragma once

namespace tilvora {

/// What phones and shops bring and a desktop lacks. A missing service is an object that answers "not available".
class Service {
public:
    virtual ~Service() = default;
    virtual bool isAvailable() const { return false; }
};

}  // namespace tilvora
