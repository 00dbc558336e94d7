/*
 * Finds this user's servers on the loopback address, or starts them, and then keeps a connection
 * to them. The constructor does the search and blocks meanwhile: first it tries a row of ports for
 * servers that run, then it starts some where the ports are free. Afterwards a thread sleeps on
 * the open connection, and connects again or restarts the servers when it breaks. The destructor
 * ends that thread through a pipe before it closes what the thread uses.
 */
#include "device/OwnServers.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <string_view>
#include <thread>
#include <utility>

#include "base/LocalServers.h"
#include "device/RunBeside.h"

namespace tilvora {

namespace {

constexpr int NEXT_USER = 10;  // ports further on

sockaddr_in placeOf(int port) {
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_port = htons(static_cast<uint16_t>(port));
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    return address;
}

bool isTaken(int port) {
    const sockaddr_in address = placeOf(port);
    const int yes = 1, socket = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    ::setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    // Only a port in use counts; other failures mean not taken. The answer is kept before the
    // socket closes, since closing may change errno.
    const bool isTaken =
        ::bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 && errno == EADDRINUSE;
    ::close(socket);
    return isTaken;
}

/// Whether a program of this user listens there. The system knows: another user's could say anything.
bool isHeldByUs(const sockaddr_in& address) {
    char place[16] = {};
    std::snprintf(place, sizeof place, "%08X:%04X", address.sin_addr.s_addr, unsigned{ntohs(address.sin_port)});
    std::ifstream table("/proc/net/tcp");
    for (std::string row; std::getline(table, row);) {
        std::istringstream words(row);
        std::string number, from, to, state, skipped;
        uid_t user = 0;
        words >> number >> from >> to >> state >> skipped >> skipped >> skipped >> user;
        // 0A is the listening state; connections from the same port have rows too. The check of
        // the stream matters because a failed read leaves 0, which is root's number.
        if (from == place && state == "0A") return words && user == ::getuid();
    }
    return false;
}

}  // namespace

// Leaves the new connection open in _line whatever the answer, and closes the one before.
OwnServers::Answer OwnServers::call(int patience) {
    const sockaddr_in address = placeOf(_port + LocalServers::DOOR);
    if (_line >= 0) ::close(_line);
    _line = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (::connect(_line, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) return Answer::None;
    if (!isHeldByUs(address)) return Answer::Others;
    // A patience of 0 would mean no limit at all.
    const timeval limit{.tv_sec = patience, .tv_usec = 0};
    ::setsockopt(_line, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    char greeting[16] = {};
    const ssize_t size = ::recv(_line, greeting, sizeof greeting, 0);
    if (size < 0 && errno != EAGAIN) return Answer::None;  // servers that end
    // Silence until the limit gives -1 with EAGAIN, and a closed line gives 0. Both become an
    // empty text, which is no greeting, so the answer is Others.
    const std::string_view heard(greeting, static_cast<size_t>(std::max<ssize_t>(size, 0)));
    const bool areGames = heard == LocalServers::GAMES_GREETING;
    if (!areGames && heard != LocalServers::GREETING) return Answer::Others;
    // Set only for servers that answered, so after a break watch still knows which kind it lost.
    _areGames = areGames;
    return Answer::Ours;
}

OwnServers::Answer OwnServers::look() {
    constexpr int PATIENCE = 3, SLOW_DISK = 10;  // seconds
    const Answer answer = call(PATIENCE);
    const int taken = int{isTaken(_port)} + isTaken(_port + 1) + isTaken(_port + 2);
    if (answer == Answer::Ours || taken == 0) return answer;
    // Another program may have the last port and never speak. Ours have all of them, and speak at once unless they
    // wait for the disk. Whoever takes them for others begins with a new account elsewhere.
    const bool mayBeOurs = taken == 3;
    // If the door refuses but one of the three ports is taken, None is asked again; a second None
    // becomes Others, because the servers could not start here.
    if (answer == Answer::Others && !mayBeOurs) return answer;
    const Answer again = call(mayBeOurs ? SLOW_DISK : PATIENCE);  // they may have begun in between
    return again == Answer::None ? Answer::Others : again;
}

bool OwnServers::find() {
    constexpr int MOST_USERS = 10;
    const int first = _port;
    // From 5000 this tries 5000, 5010 and so on to 5090. A hit returns before the step, so _port
    // is the one that answered.
    for (int user = 0; user < MOST_USERS; ++user, _port += NEXT_USER) {
        if (call(1) == Answer::Ours) return true;
    }
    _port = first;
    return false;
}

void OwnServers::start() {
    _areGames =
        runBeside(R"(exec setsid "$@")", {_program, "--with-games", "--port", std::to_string(_port), "--log", _log});
}

bool OwnServers::startAndFind() {
    constexpr auto PAUSE = std::chrono::milliseconds(20);
    constexpr int MOST_TRIES = 250, TRIES_A_START = 50;  // servers that are about to end keep others from starting
    // The pauses add up to 5 s, with a start at tries 0, 50, 100, 150 and 200, about one a second.
    // A start is reached only after None, with the three ports free.
    for (int tries = 0; tries < MOST_TRIES; ++tries) {
        Answer answer = look();
        for (; answer == Answer::Others; answer = look()) _port += NEXT_USER;
        if (answer == Answer::Ours) return true;
        if (tries % TRIES_A_START == 0) start();
        std::this_thread::sleep_for(PAUSE);
    }
    return false;
}

void OwnServers::watch(bool isThere) {
    constexpr int PAUSE = 1000;  // ms between two looks for servers that are gone
    while (true) {
        // The pipe needs no events, as poll reports a hang-up anyway. The line is waited for only
        // while it is good; a broken one would wake poll at once, again and again.
        pollfd waits[] = {{.fd = _ending[0], .events = 0, .revents = 0}, {.fd = _line, .events = POLLIN, .revents = 0}};
        ::poll(waits, isThere ? 2 : 1, isThere ? -1 : PAUSE);
        if (waits[0].revents != 0) return;
        // The first wake only marks the servers as gone and goes back to wait a pause on the pipe
        // alone. Then each round calls once, until Ours brings back the wait without limit.
        if (std::exchange(isThere, false)) continue;  // when the system shuts down, this game ends within the pause
        const Answer answer = call(1);
        isThere = answer == Answer::Ours;
        if (answer == Answer::None && _areGames) start();
    }
}

OwnServers::OwnServers(int port, const std::string& log) : _port(port), _log(log) {
    std::error_code none;
    _program = std::filesystem::read_symlink("/proc/self/exe", none).parent_path() / "localserver";
    if (!std::filesystem::exists(_program, none)) return;
    const bool isThere = find() || startAndFind();
    // Comes last, when the fields are settled. The pipe must not pass to the servers that start: a
    // copy of its writing end there would keep it open, and the destructor would wait for the
    // thread in vain.
    if (::pipe2(_ending, O_CLOEXEC) == 0) _watcher = std::thread(&OwnServers::watch, this, isThere);
}

OwnServers::~OwnServers() {
    // Closing the writing end wakes the thread. It may still be in a call, so the reading end and
    // the line stay open until it has been joined.
    if (_ending[1] >= 0) ::close(_ending[1]);
    if (_watcher.joinable()) _watcher.join();
    if (_ending[0] >= 0) ::close(_ending[0]);
    if (_line >= 0) ::close(_line);
}

}  // namespace tilvora
