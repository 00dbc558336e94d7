#include "base/RealNetwork.h"

#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <csignal>
#include <utility>

#include "base/Clock.h"
#include "base/Errors.h"

namespace tilvora {

namespace {

void makeLibraryReady() {
    static const bool isReady = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    std::signal(SIGPIPE, SIG_IGN);  // TLS writes to a connection that broke would end the program
    if (!isReady) throw std::runtime_error("The network library cannot start");
}

/// An address literal of the new kind stands in brackets.
std::string urlOf(const StreamTarget& target) {
    const bool isLiteral = target.host.find(':') != std::string::npos && !target.host.starts_with('[');
    const std::string host = isLiteral ? "[" + target.host + "]" : target.host;
    return (target.isSecret ? "https://" : "http://") + host + ":" + std::to_string(target.port);
}

/// The system asks the other side for a sign of life when nothing has come for a while.
void watch(curl_socket_t socket) {
    const auto set = [socket](int level, int option, int value) {
        ::setsockopt(socket, level, option, &value, sizeof value);
    };
    set(SOL_SOCKET, SO_KEEPALIVE, 1);
#ifdef __linux__
    set(IPPROTO_TCP, TCP_KEEPIDLE, 10);  // seconds
    set(IPPROTO_TCP, TCP_KEEPINTVL, 3);
    set(IPPROTO_TCP, TCP_USER_TIMEOUT, 15'000);  // milliseconds without an answer, also to what was written
#endif
}

}  // namespace

/// A client's connection, from the first look-up to its end.
struct RealNetwork::Link {
    CURL* handle = nullptr;
    std::string server;
    char fault[CURL_ERROR_SIZE] = "";
    curl_socket_t socket = CURL_SOCKET_BAD;
    Stream::Calls calls;
    std::string outgoing;
    bool isConnected = false;
    bool isBroken = false;  // for writing; what arrived before is still read
    bool isOver = false;
    bool isWatched = false;
    double endedAt = 0;  // when there were last words

    void end(std::function<void()> Stream::Calls::* call) {
        if (std::exchange(isOver, true)) return;
        guarded(calls.*call);
    }

    void push() {
        while (!outgoing.empty() && !isBroken) {
            size_t sent = 0;
            const CURLcode result = curl_easy_send(handle, outgoing.data(), outgoing.size(), &sent);
            if (result == CURLE_AGAIN) return;
            isBroken = result != CURLE_OK;
            outgoing.erase(0, isBroken ? std::string::npos : sent);
        }
    }

    void onUnreachable(CURLcode result) {
        // Of certificates the library tells what is wrong with them. Its other words differ from try to try.
        const char* reason = result == CURLE_PEER_FAILED_VERIFICATION ? fault : curl_easy_strerror(result);
        const bool hasName = !server.starts_with(':');  // else the log tells of the list that names no server
        if (hasName) errors().noteTrouble(server + " can't be reached: " + reason);
        end(&Stream::Calls::failed);
    }

    /// Answers whether more may be there.
    bool receive() {
        char bytes[PIECE];
        for (int i = 0; i < PIECES_A_TURN && !isOver; ++i) {
            size_t count = 0;
            const CURLcode result = curl_easy_recv(handle, bytes, sizeof bytes, &count);
            if (result == CURLE_AGAIN && !isBroken) return false;
            if (result != CURLE_OK || (count == 0 && isBroken)) end(&Stream::Calls::failed);
            if (result == CURLE_OK && count == 0) end(&Stream::Calls::closed);
            if (!isOver) guarded([&] { calls.data(std::string_view(bytes, count)); });
        }
        return !isOver;
    }

    /// After its end: true while its last words are on their way. They have a second. What a dead connection still
    /// holds then is dropped: it could arrive when the client has long gone on elsewhere.
    bool awaitLastWords() {
#ifdef TIOCOUTQ
        constexpr double LONGEST = 1;  // second
        int untaken = 0;
        if (!isWatched || !isConnected || ::ioctl(socket, TIOCOUTQ, &untaken) != 0 || untaken == 0) return false;
        const double now = Clock::current().seconds();
        if (endedAt == 0) endedAt = now;
        if (now < endedAt + LONGEST) return true;
        const linger forget{.l_onoff = 1, .l_linger = 0};
        ::setsockopt(socket, SOL_SOCKET, SO_LINGER, &forget, sizeof forget);
#endif
        return false;
    }
};

class RealNetwork::Client final : public Stream {
public:
    explicit Client(std::shared_ptr<Link> link) : _link(std::move(link)) {}
    ~Client() override { _link->isOver = true; }
    void write(std::string_view bytes) override {
        _link->outgoing += bytes;
        // At once, so that what is written before a close still goes out. A failure is told in the next turn.
        if (_link->isConnected && !_link->isOver) _link->push();
    }
    bool hasNews() const override {
        char byte = 0;
        return _link->isConnected && (::recv(_link->socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT) >= 0 || errno != EAGAIN);
    }

private:
    std::shared_ptr<Link> _link;
};

RealNetwork::RealNetwork(std::string authorities) : _authorities(std::move(authorities)) {
    makeLibraryReady();
    _multi = curl_multi_init();
    loop().join(Phase::Network, this);
    loop().setWaiter(this);
}

RealNetwork::~RealNetwork() {
    loop().setWaiter(nullptr);
    loop().leave(this);
    for (const auto& link : _links) {
        curl_multi_remove_handle(_multi, link->handle);
        curl_easy_cleanup(link->handle);
    }
    curl_multi_cleanup(_multi);
}

std::unique_ptr<Stream> RealNetwork::connect(const StreamTarget& target, Stream::Calls calls) {
    const auto link = std::make_shared<Link>();
    link->calls = std::move(calls);
    link->isWatched = target.isWatched;
    link->server = target.host + ":" + std::to_string(target.port);
    link->handle = curl_easy_init();
    curl_easy_setopt(link->handle, CURLOPT_ERRORBUFFER, link->fault);
    curl_easy_setopt(link->handle, CURLOPT_URL, urlOf(target).c_str());
    curl_easy_setopt(link->handle, CURLOPT_CONNECT_ONLY, 1L);
    curl_easy_setopt(link->handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(link->handle, CURLOPT_QUICK_EXIT, 1L);  // else its end waits for the look-up of the name
    curl_easy_setopt(link->handle, CURLOPT_PROXY, "");
    curl_easy_setopt(link->handle, CURLOPT_SSL_ENABLE_ALPN, 0L);  // else the server may answer in HTTP/2
    curl_easy_setopt(link->handle, CURLOPT_FRESH_CONNECT, 1L);
    curl_easy_setopt(link->handle, CURLOPT_CONNECTTIMEOUT_MS, std::max(1L, std::lround(target.limit * 1000)));
    if (!_authorities.empty()) curl_easy_setopt(link->handle, CURLOPT_CAINFO, _authorities.c_str());
    curl_multi_add_handle(_multi, link->handle);
    _links.push_back(link);
    int running = 0;
    curl_multi_perform(_multi, &running);  // the system goes on with it while the loop does other things
    return std::make_unique<Client>(link);
}

void RealNetwork::noticeConnected() {
    int running = 0, queued = 0;
    curl_multi_perform(_multi, &running);
    while (const CURLMsg* message = curl_multi_info_read(_multi, &queued)) {
        const auto found =
            std::ranges::find(_links, message->easy_handle, [](const auto& link) { return link->handle; });
        if (found == _links.end() || (*found)->isOver) continue;
        const std::shared_ptr<Link> link = *found;  // its maker may connect anew meanwhile
        if (message->data.result != CURLE_OK) {
            link->onUnreachable(message->data.result);
            continue;
        }
        curl_easy_getinfo(link->handle, CURLINFO_ACTIVESOCKET, &link->socket);
        link->isConnected = true;
        if (link->isWatched) watch(link->socket);
        guarded(link->calls.connected);
    }
}

void RealNetwork::turn() {
    if (!_links.empty()) noticeConnected();
    _hasMore = false;
    for (const auto& link : std::vector(_links)) {
        if (!link->isConnected || link->isOver) continue;
        link->push();
        _hasMore |= link->receive();
    }
    std::erase_if(_links, [this](const auto& link) {
        if (!link->isOver || link->awaitLastWords()) return false;
        curl_multi_remove_handle(_multi, link->handle);
        curl_easy_cleanup(link->handle);
        return true;
    });
    _areLastWordsLeft = std::ranges::any_of(_links, [](const auto& link) { return link->isOver; });

    _ports.turn();
}

void RealNetwork::wait(double seconds) {
    std::vector<curl_waitfd> watched;
    const auto watch = [&](curl_socket_t socket, bool isWriting) {
        watched.push_back({socket, static_cast<short>(CURL_WAIT_POLLIN | (isWriting ? CURL_WAIT_POLLOUT : 0)), 0});
    };
    for (const auto& link : _links) {
        if (link->isOver && link->endedAt == 0) return;  // to be freed
        if (link->isConnected && !link->isOver) watch(link->socket, !link->outgoing.empty());
    }
    _ports.watch(watch);
    constexpr double LONGEST = 3600;
    const int milliseconds = static_cast<int>(std::ceil(std::min(seconds, LONGEST) * 1000));
    curl_multi_poll(_multi, watched.data(), static_cast<unsigned>(watched.size()), milliseconds, nullptr);
}

void RealNetwork::wake() {
    curl_multi_wakeup(_multi);
}

}  // namespace tilvora
