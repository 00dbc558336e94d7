#pragma once

#include <string>
#include <string_view>

#include "base/Http.h"

namespace tilvora::localserver {

/// Reads one HTTP request from pieces of any size, in bounded memory.
class RequestReader {
public:
    static constexpr size_t HEAD_LIMIT = 64 << 10, BODY_LIMIT = 1 << 20;

    void add(std::string_view bytes);
    bool isWhole() const { return _isWhole; }
    /// More came behind the request, which the reader drops.
    bool hasMore() const { return _hasMore; }
    /// Not HTTP, or too large.
    bool isBroken() const { return _isBroken; }
    /// `address` is what stands in the request line: "/path?query".
    HttpRequest& request() { return _request; }

private:
    void readHead();

    HttpRequest _request;
    std::string _head;
    size_t _bodySize = 0;
    bool _hasHead = false, _isWhole = false, _hasMore = false, _isBroken = false;
};

}  // namespace tilvora::localserver
