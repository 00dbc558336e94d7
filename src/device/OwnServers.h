#pragma once

#include <filesystem>
#include <string>
#include <thread>

namespace tilvora {

/// This user's servers on this machine, for a game that is packaged for them. When none answer, those beside the
/// program start. They stay until the last game of this user ends, however it does, and some minutes longer when its
/// player was at a running table. When they break off earlier, the open games start them again.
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
    Answer call(int patience);  // seconds
    Answer look();              // also for another program that has a port which the servers need
    bool find();                // ours, which may have begun further on while others had the first ports
    void start();
    bool startAndFind();
    void watch(bool isThere);

    std::filesystem::path _program;
    int _port;
    std::string _log;
    bool _areGames = false;     // not those that somebody runs by hand
    int _line = -1;             // the servers know by it that this game runs
    int _ending[2] = {-1, -1};  // a pipe, whose end ends the thread
    std::thread _watcher;       // alone has all of this once it runs
};

}  // namespace tilvora
