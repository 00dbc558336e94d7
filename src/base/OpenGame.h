#pragma once

#include <mutex>
#include <stdexcept>
#include <string>
#include <thread>
#include <vector>

#include "base/Events.h"
#include "base/Loop.h"

namespace tilvora {

// One game at a time has a storage folder. Whoever starts another there is led to the open one: it comes to the front,
// and takes the friend's link that they came by.

/// This start has done its work: the open game has heard of it.
struct GameIsOpen : std::runtime_error {
    using std::runtime_error::runtime_error;
};
/// Makes the storage folder this game's own. Throws GameIsOpen when another one has it and has taken the link, which
/// may be "", and std::runtime_error when that one does not answer.
void claimStorageOrCall(const std::string& link);

/// The app tells of another start, with what stood there in place of a link, or with "". It comes from outside.
inline constexpr EventType<std::string> STARTED_AGAIN{"startedAgain"};

/// Hears of other starts in this game's folder. A thread of its own waits for them: the game sleeps meanwhile.
class OpenGame final : public LoopPart {
public:
    OpenGame();
    ~OpenGame();
    OpenGame(const OpenGame&) = delete;

    void turn() override;

private:
    struct Call {
        int caller;  // a socket
        std::string link;
    };
    void hear();

    int _socket;
    std::mutex _mutex;  // guards the calls
    std::vector<Call> _calls;
    std::thread _listener;
};

}  // namespace tilvora
