/*
 * Takes an HTTP/1 reply apart as its bytes come in, in pieces of any size. `add` appends them and
 * runs `step` until the state no longer changes; `readHead` and `chooseBody` find out how the body
 * is delimited, and `takeBody` and `takeLine` move `_at` past what is used up. `end` tells it that
 * the connection has closed. Failures go through `fail`, which also leads to `Done`, and after
 * that further bytes are ignored.
 */
#include "base/HttpReader.h"

#include <algorithm>
#include <charconv>

#include "base/TextTools.h"

namespace tilvora {

namespace {

/// The whole text as a number in that base; false when it is anything else.
bool isNumber(std::string_view text, int base, size_t& number) {
    // An empty text, trailing characters or a number too large for `size_t` all give false.
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, base);
    return error == std::errc() && end == text.data() + text.size();
}

}  // namespace

void HttpReader::add(std::string_view bytes) {
    if (isDone()) return;
    _bytes.append(bytes);
    // A step uses up what it can, so an unchanged state means that more bytes are needed.
    for (State before = State::Done; before != _state && !isDone();) {
        before = _state;
        step();
    }
    _bytes.erase(0, _at);
    // `_searched` counts from the start of `_bytes`, so it moves back with the erased part, but
    // not below 0.
    _searched -= std::min(_searched, _at);
    _at = 0;
}

void HttpReader::step() {
    std::string line;
    switch (_state) {
        case State::Head:
            while (_state == State::Head && readHead()) chooseBody();
            break;
        case State::Body:
            takeBody(_left);
            if (_left == 0) _state = State::Done;
            break;
        case State::ToTheEnd: takeBody(rest().size()); break;
        case State::ChunkSize:
            if (!takeLine(line)) break;
            // `1a;x=1` announces 26 bytes: the number is hexadecimal, and what follows the
            // semicolon is dropped.
            if (!isNumber(trimWhite(std::string_view(line).substr(0, line.find(';'))), 16, _left))
                return fail(HttpFailure::NotHttp);
            _state = _left > 0 ? State::Chunk : State::Trailer;
            break;
        case State::Chunk:
            takeBody(_left);
            if (_left == 0 && !isDone()) _state = State::ChunkEnd;
            break;
        case State::ChunkEnd:
            if (takeLine(line)) _state = State::ChunkSize;
            break;
        case State::Trailer:
            while (!isDone() && takeLine(line)) {
                if (line.empty()) _state = State::Done;
            }
            break;
        case State::Done: break;
    }
}

bool HttpReader::readHead() {
    // The empty line ends the head; both kinds of line breaks are met.
    size_t end = std::string::npos, after = 0;
    for (const std::string_view mark : {"\r\n\r\n", "\n\n"}) {
        if (const size_t at = _bytes.find(mark, std::max(_searched, _at)); at < end) {
            end = at;
            after = at + mark.size();
        }
    }
    // Interim replies count too: they could go on for ever.
    if (_lineBytes + std::min(end, _bytes.size()) - _at > HEAD_LIMIT) {
        fail(HttpFailure::TooLarge);
        return false;
    }
    if (end == std::string::npos) {
        // The mark may arrive in two pieces: with 100 bytes here the next search begins at 97, in
        // case the last three are its beginning.
        _searched = _bytes.size() - std::min<size_t>(3, _bytes.size());
        return false;
    }
    const std::string head = _bytes.substr(_at, end - _at);
    _lineBytes += after - _at;
    _at = after;
    const std::vector<std::string> lines = split(head, "\n");
    const std::string first(lines.empty() ? "" : trimWhite(lines[0]));
    size_t status = 0;
    // In `HTTP/1.1 200 OK` the three characters after the first space give 200. Without a space
    // the text is empty, and the reply counts as not HTTP.
    if (!first.starts_with("HTTP/") ||
        !isNumber(first.substr(std::min(first.find(' '), first.size() - 1) + 1).substr(0, 3), 10, status)) {
        fail(HttpFailure::NotHttp);
        return false;
    }
    _reply.status = static_cast<int>(status);
    _reply.headers.clear();
    for (size_t i = 1; i < lines.size(); ++i) readHeader(lines[i]);
    _isConnectionKept = first.starts_with("HTTP/1.1") && !contains(toLower(_reply.header("Connection")), "close");
    return true;
}

void HttpReader::readHeader(std::string_view line) {
    const size_t colon = line.find(':');
    if (colon == std::string_view::npos) return;
    _reply.headers.push_back(
        {std::string(trimWhite(line.substr(0, colon))), std::string(trimWhite(line.substr(colon + 1)))});
}

// The order of the cases decides: a reply to HEAD, a 204 or a 304 has no body even if it states a
// length, and chunks go before a stated length. With neither, only the close marks the end, so the
// connection cannot serve again.
void HttpReader::chooseBody() {
    constexpr int SWITCHING = 101, NO_CONTENT = 204, NOT_MODIFIED = 304;
    if (_reply.status < 200 && _reply.status != SWITCHING) return;  // an interim reply: the real one follows
    const std::string length(_reply.header("Content-Length"));
    _lineBytes = 0;
    if (_hasNoBody || _reply.status == NO_CONTENT || _reply.status == NOT_MODIFIED) {
        _state = State::Done;
    } else if (contains(toLower(_reply.header("Transfer-Encoding")), "chunked")) {
        _state = State::ChunkSize;
    } else if (length.empty()) {
        _state = State::ToTheEnd;
        _isConnectionKept = false;
    } else if (!isNumber(length, 10, _left)) {
        fail(HttpFailure::NotHttp);
    } else if (_left > _bodyLimit) {
        fail(HttpFailure::TooLarge);
    } else {
        _state = State::Body;
    }
}

bool HttpReader::takeLine(std::string& line) {
    const size_t end = rest().find('\n');
    const size_t size = std::min(end, rest().size());
    if (_lineBytes + size > HEAD_LIMIT) {
        fail(HttpFailure::TooLarge);
        return false;
    }
    if (end == std::string::npos) return false;
    line = trimWhite(rest().substr(0, end));
    _at += end + 1;
    // Only trailer lines add up. Chunk size lines are each held to the limit alone, so a reply of
    // many chunks does not run into it.
    if (_state == State::Trailer) _lineBytes += size;
    return true;
}

void HttpReader::takeBody(size_t most) {
    const size_t count = std::min(most, rest().size());
    // Chunked bodies and those without a length announce no total, so the limit is checked at each
    // piece.
    if (_reply.body.size() + count > _bodyLimit) return fail(HttpFailure::TooLarge);
    _reply.body.append(rest().substr(0, count));
    _at += count;
    if (_state != State::ToTheEnd) _left -= count;
}

void HttpReader::end() {
    if (isDone()) return;
    if (_state != State::ToTheEnd) return fail(HttpFailure::BrokenOff);
    _state = State::Done;
}

void HttpReader::fail(HttpFailure failure) {
    _reply.failure = failure;
    // Half a body is not handed up; the status and headers read so far stay.
    _reply.body.clear();
    _isConnectionKept = false;
    _state = State::Done;
}

}  // namespace tilvora
