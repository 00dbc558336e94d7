#include "base/OpenGame.h"

#include <fcntl.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdio>

#include "base/App.h"
#include "base/Files.h"

namespace tilvora {

namespace {

constexpr size_t LONGEST = 2000;  // bytes of a link

/// Programs of this user meet at a file in the storage folder. An address has no room for a long path: it goes through
/// the open folder.
struct MeetingPlace {
    MeetingPlace() { std::snprintf(name.sun_path, sizeof name.sun_path, "/proc/self/fd/%d/game.calls", folder); }
    ~MeetingPlace() { ::close(folder); }
    MeetingPlace(const MeetingPlace&) = delete;
    const sockaddr* address() const { return reinterpret_cast<const sockaddr*>(&name); }

    int folder = ::open(files().storageDirectory().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    sockaddr_un name{.sun_family = AF_UNIX, .sun_path = {}};
};

/// For everything that is waited for at this socket.
void setPatience(int socket, time_t seconds) {
    const timeval patience{.tv_sec = seconds, .tv_usec = 0};
    for (const int wait : {SO_RCVTIMEO, SO_SNDTIMEO})
        ::setsockopt(socket, SOL_SOCKET, wait, &patience, sizeof patience);
}

enum class Answer { Heard, Nobody, Silence };

/// Says one line, the link, and waits for one.
Answer call(const std::string& link) {
    const MeetingPlace place;
    const std::string words = (link.size() > LONGEST ? "" : link) + "\n";  // a part of it could name somebody else
    const int line = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    setPatience(line, 10);  // a game's start on a slow machine takes less
    char answer = 0;
    errno = 0;
    const bool isHeard = ::connect(line, place.address(), sizeof place.name) == 0 &&
                         ::send(line, words.data(), words.size(), MSG_NOSIGNAL) > 0 && ::recv(line, &answer, 1, 0) > 0;
    const bool isSilent = errno == EAGAIN;
    ::close(line);
    return isHeard ? Answer::Heard : isSilent ? Answer::Silence : Answer::Nobody;
}

}  // namespace

void claimStorageOrCall(const std::string& link) {
    constexpr auto PAUSE = std::chrono::milliseconds(50);
    constexpr int MOST_CALLS = 100;  // a game that has only just begun, or ends, takes a moment
    for (int calls = 1; !files().claimStorage("game"); ++calls) {
        const Answer answer = call(link);
        const std::string open = "Tilvora is open already, with " + files().storageDirectory();
        if (answer == Answer::Heard)
            throw GameIsOpen(open + ": it comes to the front. A second player needs a folder of their own");
        if (answer == Answer::Silence || calls == MOST_CALLS)
            throw std::runtime_error(open + ", but does not answer. Close it and start again");
        std::this_thread::sleep_for(PAUSE);
    }
}

OpenGame::OpenGame() : _socket(::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
    const MeetingPlace place;
    ::unlink(place.name.sun_path);         // of the game before
    ::fchmod(_socket, S_IRUSR | S_IWUSR);  // the file gets these rights when it is made
    const bool isOpen = ::bind(_socket, place.address(), sizeof place.name) == 0 && ::listen(_socket, 8) == 0;
    if (isOpen) _listener = std::thread([this] { hear(); });
    loop().join(Phase::Network, this);
}

OpenGame::~OpenGame() {
    loop().leave(this);
    ::shutdown(_socket, SHUT_RDWR);
    if (_listener.joinable()) _listener.join();
    ::close(_socket);
    for (const Call& call : _calls) ::close(call.caller);
}

/// On its own thread.
void OpenGame::hear() {
    for (int caller; (caller = ::accept4(_socket, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
        setPatience(caller, 1);
        std::string line(LONGEST + 1, '\0');
        const ssize_t size = ::recv(caller, line.data(), line.size(), 0);
        line.resize(size > 0 ? static_cast<size_t>(size) - 1 : 0);  // without its end
        const std::lock_guard lock(_mutex);
        _calls.push_back({caller, line});
        loop().wake();
    }
}

void OpenGame::turn() {
    // Whoever calls a game that ends gets no answer, and becomes the next one.
    if (loop().isQuitting()) return;
    std::vector<Call> calls;
    {
        const std::lock_guard lock(_mutex);
        calls.swap(_calls);
    }
    for (Call& call : calls) {
        app().send(STARTED_AGAIN, call.link);
        ::send(call.caller, "\n", 1, MSG_NOSIGNAL);
        ::close(call.caller);
    }
}

}  // namespace tilvora
