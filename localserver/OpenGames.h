#pragma once

#include <functional>
#include <memory>

#include "base/Network.h"
#include "base/Owner.h"

namespace tilvora::localserver {

/// Each game on this machine holds a line to its servers for as long as it runs, and is greeted there.
class OpenGames final : public Owner {
public:
    /// Throws std::system_error when other servers have the port.
    explicit OpenGames(uint16_t port);

    /// Ends the program as soon as no game is left, or when none comes, unless somebody is awaited who has closed
    /// theirs and may open it again.
    void leaveWithTheLast(std::function<bool()> isAnybodyAwaited);

private:
    class Line;
    void onClosed();
    void waitForGames();
    void leaveIfAlone();

    int _count = 0;
    std::function<bool()> _isAnybodyAwaited;  // none: the program stays
    std::unique_ptr<Network::Listening> _port;
};

}  // namespace tilvora::localserver
