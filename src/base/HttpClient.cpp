/*
 * Carries each request through an `Exchange` that the client holds until it is over. `begin`
 * checks the request and starts the limit for the whole; `go` takes a kept connection or opens
 * one, and `onConnected` writes the request. What comes back is fed to a fresh `HttpReader`, and
 * once that is done `onReply` hands the reply up or goes on to the next address. Replies and
 * failures meet in `finish`, which calls back once and leaves the deletion to `sweep`.
 */
#include "base/HttpClient.h"

#include <algorithm>
#include <utility>

#include "base/Address.h"
#include "base/HttpReader.h"
#include "base/Network.h"
#include "base/TextTools.h"
#include "base/Time.h"

namespace tilvora {

namespace {

constexpr int MOST_REDIRECTS = 5;

/// A line break in a header would begin another one; other control characters have no business there either.
bool isSafe(const HttpHeader& header) {
    const auto breaks = [](const std::string& text) {
        return std::ranges::any_of(text, [](unsigned char c) { return (c < ' ' && c != '\t') || c == 0x7F; });
    };
    return !header.name.empty() && !contains(header.name, ":") && !breaks(header.name) && !breaks(header.value);
}

// A step to https is allowed from anywhere; one to plain http only from plain http, and for a
// foreign request only on the same host and port.
bool mayFollow(const HttpRequest& request, const Address& from, const Address& to) {
    if (to.isSecret) return true;
    return !from.isSecret && (!request.isForeign || to.hostAndPort() == from.hostAndPort());
}

std::string textOf(const HttpRequest& request, const Address& address) {
    const auto isGiven = [&](std::string_view name) {
        return std::ranges::any_of(request.headers,
                                   [&](const HttpHeader& header) { return equalsAnyCase(header.name, name); });
    };
    std::string text = request.method + " " + address.target + " HTTP/1.1\r\n";
    if (!isGiven("Host")) text += "Host: " + address.hostAndPort() + "\r\n";
    for (const HttpHeader& header : request.headers) text += header.name + ":" + header.value + "\r\n";
    if (!request.body.empty() && !isGiven("Content-Length"))
        text += "Content-Length: " + std::to_string(request.body.size()) + "\r\n";
    return text + "\r\n" + request.body;
}

}  // namespace

/// One request on its way, with the redirects that it follows.
class HttpClient::Exchange : public Owner, public HttpSpeaker {
public:
    Exchange(HttpClient* client, HttpRequest request, Callback<HttpReply> done)
        : _client(client), _request(std::move(request)), _done(std::move(done)) {}

    void begin() {
        const std::optional<Address> address = parseAddress(_request.address);
        const bool isWhole = address && !_request.method.empty() &&
                             _request.method.find_first_of(" \r\n") == std::string::npos &&
                             std::ranges::all_of(_request.headers, isSafe);
        if (!isWhole) {
            // Through a timer even here, so that the callback never runs inside `send`.
            time().after(0, this, &Exchange::finishWith, HttpFailure::BadRequest);
            return;
        }
        time().after(_request.limit, this, &Exchange::onTooSlow);
        go(*address);
    }

    bool isOver() const { return !_done; }

    void finishWith(HttpFailure failure) {
        HttpReply reply;
        reply.failure = failure;
        finish(reply);
    }

private:
    void go(const Address& address) {
        _address = address;
        _reader = std::make_unique<HttpReader>(_request.sizeLimit, _request.method == "HEAD");
        _server = {
            .host = address.host, .port = address.port, .isSecret = address.isSecret, .limit = _request.connectLimit};
        _connection = _client->_connections.take(_server, this);
        _isKept = _connection && _connection->isConnected();
        // It is already connected and will not report that again, so the request goes out now.
        if (_isKept) return onConnected();
        // One that was begun ahead may still be connecting, without this request's limit.
        if (_connection) time().restart(_request.connectLimit, this, &Exchange::finishWith, HttpFailure::NotConnected);
        if (!_connection) _connection = std::make_unique<HttpConnection>(_server, this);
    }

    void onConnected() override {
        _isConnected = true;
        awaitBytes();
        _connection->write(textOf(_request, _address));
    }

    void onData(std::string_view bytes) override {
        if (_reader->isDone()) return;
        // The server has begun to answer here, so a break from now on is an error and no reason to
        // send again.
        _isKept = false;
        awaitBytes();
        _reader->add(bytes);
        if (_reader->isDone()) onReply();
    }

    void onClosed() override {
        if (_reader->isDone() || sendAgain()) return;
        // A close is the proper end of a body without a stated length. The reader knows whether
        // this was one or the reply is broken off.
        _reader->end();
        onReply();
    }

    void onFailed() override {
        if (_reader->isDone() || sendAgain()) return;
        finishWith(_isConnected ? HttpFailure::BrokenOff : HttpFailure::NotConnected);
    }

    /// A kept connection may end before it answers. The server may have read the request or not, so only one that may
    /// arrive twice is sent again. False when it is not.
    bool sendAgain() {
        if (!_isKept || isOver()) return false;
        _client->_connections.distrust(_server);
        if (_request.isRepeatable) goTo(_address);
        return _request.isRepeatable;
    }

    // A method of its own: `goTo` cancels the timers on `finishWith`, while this limit has to run
    // on across redirects.
    void onTooSlow() { finishWith(HttpFailure::TooSlow); }

    void awaitBytes() { time().restart(_request.silenceLimit, this, &Exchange::finishWith, HttpFailure::Silent); }

    void onReply() {
        // Before the redirect is looked at, so that one to the same server can take this
        // connection again.
        if (_reader->leavesConnection()) _client->_connections.keep(std::move(_connection));
        HttpReply& reply = _reader->reply();
        const bool pointsOn = reply.failure == HttpFailure::None && reply.status >= 301 && reply.status <= 308 &&
                              reply.status != 304 && !reply.header("Location").empty();
        if (!pointsOn || !_request.followsRedirects) return finish(reply);
        const std::optional<Address> next = follow(_address, reply.header("Location"));
        // The count goes up only for an allowed step: five are followed, the sixth ends the
        // request.
        if (!next || !mayFollow(_request, _address, *next) || ++_redirects > MOST_REDIRECTS)
            return finishWith(HttpFailure::Redirected);
        const int status = reply.status;
        // 307 and 308 repeat the request as it was, the others only ask for the new place.
        if (status < 307 && _request.method != "HEAD") {
            // A POST answered with 302 goes on as a GET without its body; a HEAD stays one.
            _request.method = "GET";
            _request.body.clear();
        }
        // What the caller told one host is not for another.
        if (next->hostAndPort() != _address.hostAndPort()) {
            // This meets a POST answered with 307; after a 302 its body is already gone here.
            if (!_request.body.empty()) return finishWith(HttpFailure::Redirected);
            _request.headers.clear();
        }
        goTo(*next);
    }

    void goTo(const Address& next) {
        time().cancel(this, &Exchange::finishWith);
        _next = next;
        time().after(0, this, &Exchange::goOn);  // not while the old connection is still speaking
    }

    void goOn() {
        _isConnected = false;
        go(Address(_next));
    }

    // The order matters: the timers are cancelled first, and `_done` is emptied before the call,
    // so that whatever the callback sets off cannot finish this exchange twice. The exchange
    // itself lives until `sweep` runs from its timer.
    void finish(HttpReply& reply) {
        if (!_done) return;
        time().cancel(this);
        reply.tag = _request.tag;
        time().restart(0, _client, &HttpClient::sweep);
        std::exchange(_done, {})(reply);
    }

    HttpClient* _client;
    HttpRequest _request;
    Callback<HttpReply> _done;
    Address _address, _next;
    StreamTarget _server;
    std::unique_ptr<HttpReader> _reader;
    std::unique_ptr<HttpConnection> _connection;
    bool _isConnected = false;
    bool _isKept = false;  // the connection was there before this request, and has not answered it yet
    int _redirects = 0;
};

// Defined here, where `Exchange` is complete: the vector of `unique_ptr` needs that to delete its
// elements.
HttpClient::HttpClient() = default;
HttpClient::~HttpClient() = default;

void HttpClient::start(HttpRequest request, Callback<HttpReply> done) {
    // Timers and the connection hold the exchange's address, which stays the same when the vector
    // grows, as only the pointers move.
    _exchanges.push_back(std::make_unique<Exchange>(this, std::move(request), std::move(done)));
    _exchanges.back()->begin();
}

void HttpClient::connectAhead(const std::string& address) {
    const std::optional<Address> server = parseAddress(address);
    if (!server) return;
    const StreamTarget target{.host = server->host, .port = server->port, .isSecret = server->isSecret};
    // Without a speaker it waits among the free ones, where `go` can find it even while it is
    // still connecting.
    _connections.keep(std::make_unique<HttpConnection>(target, nullptr));
}

void HttpClient::sweep() {
    std::erase_if(_exchanges, [](const auto& exchange) { return exchange->isOver(); });
}

// Of several with the same name the first counts. The view points into `headers` and lasts no
// longer than they do.
std::string_view findHeader(const std::vector<HttpHeader>& headers, std::string_view name) {
    for (const HttpHeader& header : headers) {
        if (equalsAnyCase(header.name, name)) return header.value;
    }
    return "";
}

void Http::notify(std::string address) {
    // The callback needs an owner, and this static one stays until the program ends.
    static struct : Owner {
        void onReply() {}
    } someone;
    send({.address = std::move(address)}, &someone, &decltype(someone)::onReply);
}

}  // namespace tilvora
