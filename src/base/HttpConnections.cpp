/*
 * Holds connections between requests. `keep` files one as free and without a speaker, `take` hands
 * it to the next request for the same host, port and `isSecret`, and `closeOld` drops those that
 * have aged or ended. Servers noted by `distrust` are left out by both `keep` and `take`.
 */
#include "base/HttpConnections.h"

#include <algorithm>
#include <utility>

#include "base/Time.h"

namespace tilvora {

namespace {

constexpr double KEPT = 3;  // seconds; servers close theirs after 5 or more, and a request sent just then is lost

/// By the wall clock, which goes on while the device sleeps.
bool isOld(int64_t freeSince) {
    // A clock that was set back gives a negative age, which counts as old, since the true age is
    // unknown.
    const int64_t milliseconds = Clock::current().wallMilliseconds() - freeSince;
    return milliseconds < 0 || static_cast<double>(milliseconds) >= KEPT * 1000;
}

bool isSame(const StreamTarget& one, const StreamTarget& other) {
    return one.host == other.host && one.port == other.port && one.isSecret == other.isSecret;
}

}  // namespace

HttpConnection::HttpConnection(StreamTarget server, HttpSpeaker* speaker)
    : _server(std::move(server)), _speaker(speaker) {
    // The speaker may destroy this connection within the call, so nothing follows it.
    const auto tell = [this](auto call) {
        if (_speaker) return call(*_speaker);
        // It serves no request now: an end, or bytes that nobody asked for, only mark it for
        // `closeOld`.
        _isOver = true;
    };
    _stream = Network::current().connect(
        _server, {.connected =
                      [this] {
                          _isConnected = true;
                          if (_speaker) _speaker->onConnected();
                      },
                  .data = [=](std::string_view bytes) { tell([=](HttpSpeaker& speaker) { speaker.onData(bytes); }); },
                  .closed = [=] { tell([](HttpSpeaker& speaker) { speaker.onClosed(); }); },
                  .failed = [=] { tell([](HttpSpeaker& speaker) { speaker.onFailed(); }); }});
}

void HttpConnections::keep(std::unique_ptr<HttpConnection> connection) {
    if (!isTrusted(connection->_server)) return;
    connection->_speaker = nullptr;
    connection->_freeSince = Clock::current().wallMilliseconds();
    _free.push_back(std::move(connection));
    // A little later than `KEPT`, so that the connection is already old when `closeOld` looks: 3.1
    // seconds against 3.
    time().after(KEPT + 0.1, this, &HttpConnections::closeOld);
}

std::unique_ptr<HttpConnection> HttpConnections::take(const StreamTarget& server, HttpSpeaker* speaker) {
    // Comes first, so that none that aged or ended since the last look is handed out.
    closeOld();
    if (!isTrusted(server)) return nullptr;
    const auto found = std::ranges::find_if(_free, [&](const auto& free) { return isSame(free->_server, server); });
    if (found == _free.end()) return nullptr;
    std::unique_ptr<HttpConnection> connection = std::move(*found);
    _free.erase(found);
    connection->_speaker = speaker;
    return connection;
}

bool HttpConnections::isTrusted(const StreamTarget& server) const {
    return std::ranges::none_of(_distrusted, [&](const auto& one) { return isSame(one, server); });
}

void HttpConnections::closeOld() {
    std::erase_if(_free, [this](const auto& free) {
        if (isOld(free->_freeSince)) return true;
        const bool isOver = free->_isOver || free->_stream->hasNews();
        // Only one that did connect tells that the server ends kept connections; a failed attempt
        // says nothing about that.
        if (isOver && free->_isConnected) distrust(free->_server);
        return isOver;
    });
}

}  // namespace tilvora
