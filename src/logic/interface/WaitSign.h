#pragma once

#include "base/Owner.h"

namespace tilvora {

/// Shows players who wait for a server that their press was heard, when its answer takes long.
class WaitSign : public Owner {
public:
    /// In 1.5 s, counted from the first call, and with words from 4 s on. It stays for 15 s at most.
    void comeSoon();
    void go();

private:
    void come();
    void say();

    bool _isShown = false;
};

}  // namespace tilvora
