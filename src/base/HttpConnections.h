#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "base/Network.h"
#include "base/Owner.h"

namespace tilvora {

/// The request that a connection serves.
class HttpSpeaker {
public:
    virtual void onConnected() = 0;
    virtual void onData(std::string_view bytes) = 0;
    virtual void onClosed() = 0;
    virtual void onFailed() = 0;

protected:
    ~HttpSpeaker() = default;
};

/// A connection to an HTTP server, for one request after the other.
class HttpConnection {
public:
    HttpConnection(StreamTarget server, HttpSpeaker* speaker);

    void write(std::string_view bytes) { _stream->write(bytes); }
    bool isConnected() const { return _isConnected; }

private:
    friend class HttpConnections;

    StreamTarget _server;
    HttpSpeaker* _speaker;  // null while it is free
    int64_t _freeSince = 0;
    bool _isConnected = false;
    bool _isOver = false;  // ended while it was free
    std::unique_ptr<Stream> _stream;
};

/// Keeps a connection whose request was answered, for the next request to that server.
class HttpConnections : public Owner {
public:
    void keep(std::unique_ptr<HttpConnection> connection);
    /// Null when none is free. One that was begun ahead may still be connecting.
    std::unique_ptr<HttpConnection> take(const StreamTarget& server, HttpSpeaker* speaker);
    /// The server has ended a connection that was just kept: from now on each request to it gets a new one.
    void distrust(const StreamTarget& server) { _distrusted.push_back(server); }

private:
    bool isTrusted(const StreamTarget& server) const;
    void closeOld();

    std::vector<std::unique_ptr<HttpConnection>> _free;
    std::vector<StreamTarget> _distrusted;
};

}  // namespace tilvora
