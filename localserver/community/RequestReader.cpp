/*
 * Assembles an HTTP request as its octets arrive. Pieces gather in `_head` until a blank line ends
 * it; then readHead() fills in method, address, headers and `_bodySize`, and the rest goes to the
 * body. Once the request is whole or broken, later pieces change nothing but `_hasMore`.
 */
#include "localserver/community/RequestReader.h"

#include <algorithm>
#include <charconv>

#include "base/TextTools.h"

namespace tilvora::localserver {

namespace {
constexpr std::string_view HEAD_END = "\r\n\r\n";
}

void RequestReader::add(std::string_view bytes) {
    _hasMore |= _isWhole && !bytes.empty();
    if (_isWhole || _isBroken) return;
    if (!_hasHead) {
        // Steps back up to three characters, since the end mark may be split between two pieces:
        // with 10 characters held, the search starts at 7.
        const size_t searched = _head.size() - std::min(_head.size(), HEAD_END.size() - 1);
        _head += bytes;
        const size_t end = _head.find(HEAD_END, searched);
        _isBroken = std::min(end, _head.size()) > HEAD_LIMIT;
        if (_isBroken || end == std::string::npos) return;
        _request.body = _head.substr(end + HEAD_END.size());
        _head.resize(end);
        _hasHead = true;
        readHead();
    } else {
        _request.body += bytes;
    }
    // Added to the flag, not assigned, as readHead() may have just set it.
    _isBroken |= _bodySize > BODY_LIMIT;
    _isWhole = !_isBroken && _request.body.size() >= _bodySize;
    if (!_isWhole) return;
    _hasMore = _request.body.size() > _bodySize;
    _request.body.resize(_bodySize);
}

void RequestReader::readHead() {
    const std::vector<std::string> lines = split(_head, "\r\n");
    const std::string first = lines.empty() ? "" : lines[0];
    const size_t blank = first.find(' '), last = first.rfind(" HTTP/1.");
    // In "GET /a?b=1 HTTP/1.1" `blank` is 3 and `last` is 10, so the address has 6 characters;
    // "GET HTTP/1.1" has both at 3 and is broken.
    if (last == std::string::npos || blank >= last) {
        _isBroken = true;
        return;
    }
    _request.method = first.substr(0, blank);
    _request.address = first.substr(blank + 1, last - blank - 1);
    for (size_t i = 1; i < lines.size(); ++i) {
        const std::string_view line = lines[i];
        const size_t colon = std::min(line.find(':'), line.size());
        const std::string_view value = line.substr(std::min(colon + 1, line.size()));
        _request.headers.push_back({std::string(line.substr(0, colon)), std::string(trimWhite(value))});
    }
    const std::string_view length = findHeader(_request.headers, "Content-Length");
    const auto [end, error] = std::from_chars(length.data(), length.data() + length.size(), _bodySize);
    // Without a length the body is empty; "12x", "-1" or a number too large for size_t breaks the
    // request.
    _isBroken = !length.empty() && (error != std::errc() || end != length.data() + length.size());
}

}  // namespace tilvora::localserver
