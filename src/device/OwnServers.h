#pragma once

#include <string>

namespace tilvora {

/// This user's servers on this machine, for a game that is packaged for them. When none answer, those beside the
/// program start. They stay until the last game of this user ends, however it does.
class OwnServers {
public:
    /// Waits for them, a few seconds as a rule. They are at `port`, or at a later one where other users have theirs,
    /// or other programs have one of their ports. `log` is for those that start.
    OwnServers(int port, const std::string& log);
    ~OwnServers();
    OwnServers(const OwnServers&) = delete;

    int port() const { return _port; }

private:
    enum class Answer { Ours, Others, None };
    Answer call();
    bool find();    // ours, which may have begun further on while others had the first ports
    Answer look();  // also for another program that has a port which the servers need

    int _port;
    int _line = -1;  // the servers know by it that this game runs
};

}  // namespace tilvora
