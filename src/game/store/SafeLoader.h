#pragma once

#include <string>

#include "base/Callback.h"
#include "device/Node.h"

namespace tilvora {

/// Finds a part of the interface by the name that the service has for it. Every part is built into the program, and no
/// code ever comes from the network: a name that this build does not know is refused.
class SafeLoader : public Owner {
public:
    /// In the next turn of the loop `done` gets the part, or none. A later call takes the place of this one.
    void load(const std::string& name, const Callback<NodePtr>& done);
    void close();

private:
    void finish(const std::string& name);

    Callback<NodePtr> _done;
};

}  // namespace tilvora
