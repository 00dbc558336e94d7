#include "base/OpenGame.h"

#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/time.h>
#include <sys/un.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <utility>

#include "base/App.h"
#include "base/Files.h"

namespace tilvora {

namespace {

constexpr size_t LONGEST = 2000;  // octets of a link

/// Where programs of this user meet: a file in the storage folder. A path that is too long for one leads nowhere.
sockaddr_un meetingPlace() {
    const std::string path = files().storageDirectory() + "/game.calls";
    sockaddr_un address{};
    if (path.size() >= sizeof address.sun_path) return address;
    address.sun_family = AF_UNIX;
    path.copy(address.sun_path, path.size());
    return address;
}

/// For everything that is waited for at this socket.
void setPatience(int socket, time_t seconds) {
    const timeval patience{.tv_sec = seconds, .tv_usec = 0};
    for (const int wait : {SO_RCVTIMEO, SO_SNDTIMEO})
        ::setsockopt(socket, SOL_SOCKET, wait, &patience, sizeof patience);
}

enum class Answer { Heard, Nobody, Silence };

/// Says one line, the link, and waits for one.
Answer call(const std::string& link) {
    const sockaddr_un place = meetingPlace();
    const std::string words = link.substr(0, LONGEST) + "\n";
    const int line = ::socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0);
    setPatience(line, 10);  // a game's start on a slow machine takes less
    char answer = 0;
    errno = 0;
    const bool isHeard = ::connect(line, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0 &&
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
    const sockaddr_un place = meetingPlace();
    ::unlink(place.sun_path);              // of the game before
    ::fchmod(_socket, S_IRUSR | S_IWUSR);  // the file gets these rights when it is made
    const bool isOpen =
        ::bind(_socket, reinterpret_cast<const sockaddr*>(&place), sizeof place) == 0 && ::listen(_socket, 8) == 0;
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
