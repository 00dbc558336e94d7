#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"

namespace tilvora {

struct HttpHeader {
    std::string name, value;
};
/// A header by its name in any case, "" when it is not there.
std::string_view findHeader(const std::vector<HttpHeader>& headers, std::string_view name);

/// Goes out as written: headers in order, the query unchanged, nothing added but `Host` when it is not given and
/// `Content-Length` when there is a body.
struct HttpRequest {
    std::string method = "GET";
    std::string address;  // http:// or https://
    std::vector<HttpHeader> headers;
    std::string body;
    std::string tag;               // comes back with the reply
    bool followsRedirects = true;  // never from https to http, nor with a body to another host
    bool isForeign = false;        // a player has written the address: no redirect leads to another host without https
    bool isRepeatable = false;     // may reach the server twice; any other is rather lost than sent again
    double connectLimit = 20;      // seconds
    double silenceLimit = 30;      // seconds without a byte
    double limit = 300;            // seconds for the whole, redirects too
    size_t sizeLimit = 64 << 20;   // bytes of body
};

enum class HttpFailure { None, BadRequest, NotConnected, BrokenOff, Silent, TooSlow, TooLarge, NotHttp, Redirected };

/// Every status is handed up; the caller sorts them.
struct HttpReply {
    HttpFailure failure = HttpFailure::None;
    int status = 0;
    std::vector<HttpHeader> headers;
    std::string body;
    std::string tag;

    std::string_view header(std::string_view name) const { return findHeader(headers, name); }
    bool isOk() const { return failure == HttpFailure::None && status >= 200 && status < 300; }
};

/// Requests run side by side and end in any order. Each ends exactly once, never inside `send`, unless its owner ends
/// first.
///
///     http().send({.address = url, .tag = id}, this, &Catalogue::onReply);   // void onReply(HttpReply&)
class Http : public Current<Http> {
public:
    virtual ~Http() = default;

    template <class Class, class Member>
    void send(HttpRequest request, Class* owner, Member operation) {
        start(std::move(request), {owner, operation});
    }
    /// A GET whose answer is not read.
    void notify(std::string address);
    /// Connects with its server already: a request that comes within seconds goes out at once.
    virtual void connectAhead(const std::string& /*address*/) {}

protected:
    virtual void start(HttpRequest request, Callback<HttpReply> done) = 0;
};

inline Http& http() {
    return Http::current();
}

}  // namespace tilvora
