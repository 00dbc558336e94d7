#include "device/OwnServers.h"

#include <netinet/in.h>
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
        if (from == place && state == "0A") return words && user == ::getuid();
    }
    return false;
}

}  // namespace

OwnServers::Answer OwnServers::call() {
    const sockaddr_in address = placeOf(_port + LocalServers::DOOR);
    if (_line >= 0) ::close(_line);
    _line = ::socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    if (::connect(_line, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0) return Answer::None;
    if (!isHeldByUs(address)) return Answer::Others;
    const timeval patience{.tv_sec = 10, .tv_usec = 0};  // on a busy machine ours begin slowly
    ::setsockopt(_line, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    char greeting[16] = {};
    const ssize_t size = ::recv(_line, greeting, sizeof greeting, 0);
    if (size < 0 && errno != EAGAIN) return Answer::None;  // servers that end
    const std::string_view heard(greeting, static_cast<size_t>(std::max<ssize_t>(size, 0)));
    return heard == LocalServers::GREETING ? Answer::Ours : Answer::Others;
}

OwnServers::Answer OwnServers::look() {
    const Answer answer = call();
    if (answer != Answer::None || !(isTaken(_port) || isTaken(_port + 1) || isTaken(_port + 2))) return answer;
    const Answer again = call();  // ours may have begun in between
    return again == Answer::None ? Answer::Others : again;
}

bool OwnServers::find() {
    constexpr int MOST_USERS = 10;
    const int first = _port;
    for (int user = 0; user < MOST_USERS; ++user, _port += NEXT_USER) {
        if (call() == Answer::Ours) return true;
    }
    _port = first;
    return false;
}

OwnServers::OwnServers(int port, const std::string& log) : _port(port) {
    constexpr auto PAUSE = std::chrono::milliseconds(20);
    constexpr int MOST_TRIES = 250, TRIES_A_START = 50;  // servers that are about to end keep others from starting
    std::error_code none;
    const std::filesystem::path program =
        std::filesystem::read_symlink("/proc/self/exe", none).parent_path() / "localserver";
    if (!std::filesystem::exists(program, none) || find()) return;
    for (int tries = 0; tries < MOST_TRIES; ++tries) {
        Answer answer = look();
        for (; answer == Answer::Others; answer = look()) _port += NEXT_USER;
        if (answer == Answer::Ours) return;
        if (tries % TRIES_A_START == 0)
            runBeside(R"(exec setsid "$@")", {program, "--with-games", "--port", std::to_string(_port), "--log", log});
        std::this_thread::sleep_for(PAUSE);
    }
}

OwnServers::~OwnServers() {
    if (_line >= 0) ::close(_line);
}

}  // namespace tilvora
