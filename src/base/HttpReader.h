#pragma once

#include <string>
#include <string_view>

#include "base/Http.h"

namespace tilvora {

/// Reads one HTTP/1.x reply from pieces of any size: with a length, chunked, or up to the end of the connection.
/// Whatever comes, it needs no more memory than the limits allow and looks at each byte a few times at most.
class HttpReader {
public:
    static constexpr size_t HEAD_LIMIT = 64 << 10;

    explicit HttpReader(size_t bodyLimit, bool hasNoBody = false) : _bodyLimit(bodyLimit), _hasNoBody(hasNoBody) {}

    void add(std::string_view bytes);
    /// The connection has ended: a reply without a length is complete now, any other is broken off.
    void end();

    bool isDone() const { return _state == State::Done; }
    /// Whether the connection may carry another request after this reply.
    bool leavesConnection() const { return isDone() && _isConnectionKept && _bytes.empty(); }
    /// With `failure` set when it could not be read.
    HttpReply& reply() { return _reply; }

private:
    enum class State { Head, Body, ChunkSize, Chunk, ChunkEnd, Trailer, ToTheEnd, Done };

    void step();
    std::string_view rest() const { return std::string_view(_bytes).substr(_at); }
    bool readHead();
    void readHeader(std::string_view line);
    void chooseBody();
    /// A line without its break; false when it has not come whole yet.
    bool takeLine(std::string& line);
    void takeBody(size_t most);
    void fail(HttpFailure failure);

    HttpReply _reply;
    State _state = State::Head;
    std::string _bytes;     // arrived
    size_t _at = 0;         // read up to here
    size_t _searched = 0;   // no end of the head begins before
    size_t _left = 0;       // of the body or the chunk
    size_t _lineBytes = 0;  // of interim heads, later of trailers
    size_t _bodyLimit;
    bool _hasNoBody;
    bool _isConnectionKept = false;  // by the server, as its reply's head says
};

}  // namespace tilvora
