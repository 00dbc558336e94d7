/*
 * Carries calls to the community service over HTTP and sorts out what comes back. `start` builds
 * the request and lists an `Asking`, which lives until its answer has been handed on. The `Asking`
 * sends, asks at another address when the service was not reached, reads the document and runs the
 * callback. All calls share `_base`, so one that finds it unreachable moves the others too, except
 * those at the fixed address. `tellUntilHeard` builds on the same path and uses the flags of the
 * reply to decide on a repeat.
 */
#include "logic/community/RESTProtocol.h"

#include <algorithm>

#include "base/Address.h"
#include "base/Coding.h"
#include "base/Errors.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/interface/WaitSign.h"

namespace tilvora {

namespace {

/// As one part of a path: a list of numbers keeps its commas.
std::string pathPart(const std::string& text) {
    // The encoder turns commas into "%2C", and this turns them back: "5,8" stays "5,8", while a
    // slash in the text can't split the path.
    return replaceAll(percentEncode(text), "%2C", ",");
}

std::string pathOf(const RestCall& call, const std::vector<std::string>& about) {
    std::string path(call.path);
    for (size_t i = 0; i < about.size(); ++i) {
        // Parts are filled in by their position: "playerInfo/{0}" with "42" becomes
        // "playerInfo/42".
        path = replaceFirst(std::move(path), "{" + std::to_string(i) + "}", pathPart(about[i]));
    }
    return path;
}

/// Whether the answer is a page for people. It comes from somebody on the way, such as a hotel's network that wants a
/// login first.
bool isPage(const HttpReply& reply) {
    // 14 is the length of "<!doctype html", the longer of the two beginnings.
    const std::string start = toLower(trimWhite(reply.body).substr(0, 14));
    return reply.status < 400 && (start == "<!doctype html" || start.starts_with("<html"));
}

/// An address that can't be used counts as one that nobody can reach.
bool isUnsent(const HttpReply& reply) {
    return reply.failure == HttpFailure::NotConnected || reply.failure == HttpFailure::BadRequest;
}

/// What keeps the service from answering, for the log; "" when it does, or when the network tells it itself.
std::string troubleIn(const HttpReply& reply) {
    if (reply.failure == HttpFailure::BadRequest) return "is no usable address";
    if (reply.failure == HttpFailure::NotConnected) return "";
    if (reply.failure != HttpFailure::None) return "gives no whole answer";
    if (isPage(reply)) return "answers with a web page";
    return reply.status < 500 ? "" : "answers with status " + std::to_string(reply.status);
}

/// Some servers put a mark before the document.
std::optional<Xml> documentOf(const std::string& body) {
    if (std::optional<Xml> xml = parseXml(body)) return xml;
    for (size_t start = 1; start < std::min<size_t>(body.size(), 4); ++start) {
        // Bytes whose top bits are 10 continue a UTF-8 character, so no document starts there.
        // After the mark EF BB BF, BB and BF are passed over and parsing starts at index 3. Only
        // the first such start is tried.
        if (static_cast<unsigned char>(body[start]) >> 6 != 2) return parseXml(std::string_view(body).substr(start));
    }
    return std::nullopt;
}

}  // namespace

/// One call on its way.
class RESTProtocol::Asking : public Owner {
public:
    Asking(RESTProtocol& protocol, const RestCall& call, Callback<RestReply> done)
        : _protocol(protocol), _call(call), _done(std::move(done)) {}

    /// `path` lies below the service's address, and `request` goes there.
    void start(std::string path, HttpRequest request) {
        _path = std::move(path);
        _request = std::move(request);
        // The address where the round began: when the shared base is back here, the call gives up.
        _firstBase = _protocol.base();
        // The sign stays while further addresses are tried, and goes when the call ends or the
        // player logs out.
        if (_call.isPressed) _sign.comeSoon();
        send();
    }
    void hideSign() { _sign.go(); }

private:
    void send() {
        _base = _call.isAtFixedAddress ? configuration().fixedRestURL : _protocol.base();
        // A copy is sent, because the same request may have to go to the next address.
        HttpRequest request = _request;
        request.address = _base + "/" + _path;
        // The service is named without its port.
        if (const std::optional<Address> address = parseAddress(_base))
            request.headers.insert(request.headers.begin(), {"Host", address->host});
        http().send(std::move(request), this, &Asking::onReply);
    }

    /// What never reached the service can be asked elsewhere.
    bool triesElsewhere(const HttpReply& reply) {
        // A request that may have arrived must not be sent again, so only unsent ones go on.
        if (!isUnsent(reply) || _call.isAtFixedAddress) return false;
        _protocol.leave(_base);
        // With A, B and C known and none reachable, a call that began at A goes to B and C;
        // leaving C leads back to A and ends it. The limit ends rounds that would not come back by
        // themselves. Where moving is forbidden, the base is still the first one and the call ends
        // after one try.
        if (++_tries >= MOST_ADDRESSES) _protocol.moveTo(_firstBase);  // none can be reached: back to the first
        if (_protocol.base() == _firstBase) return false;
        send();
        return true;
    }

    void onReply(HttpReply& http) {
        if (const std::string trouble = troubleIn(http); !trouble.empty()) noteTrouble(trouble);
        if (triesElsewhere(http)) return;
        _sign.go();
        const auto place = std::ranges::find(_protocol._askings, this, &std::unique_ptr<Asking>::get);
        // The list gives up the object before the callback runs, since the callback may start
        // calls that change the list. `itself` keeps the object, and `_done` with it, alive to the
        // end of this method.
        const std::unique_ptr<Asking> itself = std::move(*place);
        _protocol._askings.erase(place);
        RestReply reply{.isUnsent = isUnsent(http)};
        // An unsent call counts as lost too; whoever must know whether the service may have heard
        // it looks at `isUnsent` as well.
        reply.isLost = http.failure != HttpFailure::None || isPage(http) || http.status >= 500;
        // A status of 500 or more sends neither of the two events: it is neither a broken
        // connection nor an answer.
        if (http.failure != HttpFailure::None || isPage(http)) {
            _protocol.send(REST_CONNECTION_ERROR);
        } else if (http.status < 500) {
            // Where no document is awaited, a refusal shows in nothing else.
            reply.isAnswered = http.status < 400 || !_call.reply.empty();
            if (!http.body.empty()) {
                const std::optional<Xml> document = documentOf(http.body);
                // No filter may hide that the service sends broken documents.
                if (!document && http.status < 400 && http.body.find('<') != std::string::npos)
                    errors().report({.name = "RestReply_" + std::string(_call.name)});
                read(document, reply);
            } else if (http.status < 400) {
                // An empty body is an answer where the status is below 400; with 400 and more no
                // event is sent.
                _protocol.send(REST_ANSWERED);
            }
            if (!_call.reply.empty() && !reply.document && reply.error.empty())
                noteTrouble("answers with status " + std::to_string(http.status) + ", but without <" +
                            std::string(_call.reply) + ">");
        }
        _done(reply);
    }

    void noteTrouble(const std::string& trouble) const {
        // The path is noted with its placeholders, not as it was sent, so that no player's id gets
        // into the log.
        errors().noteTrouble(publicPart(_base) + "/" + std::string(_call.path) + " " + trouble);
    }

    // An `Error` document is recognised for every call, also one that awaits no document. A wrong
    // or missing document leaves the reply empty and returns before `REST_ANSWERED`; a call that
    // awaits none passes with whatever came.
    void read(const std::optional<Xml>& document, RestReply& reply) const {
        if (document && document->name() == "Error") {
            reply.error = document->child("Message").text();
            if (reply.error.empty()) reply.error = "Error";  // it is an error also without a reason
        } else if (document && (document->name() == _call.reply || document->name() == _call.otherReply)) {
            reply.document = *document;
        } else if (!_call.reply.empty()) {
            // What came is named, never told: it may be about a player.
            return (void)track("RestTypeErr_" + std::string(_call.name) + "__" +
                               (document ? document->name() : "none"));
        }
        _protocol.send(REST_ANSWERED);
    }

    RESTProtocol& _protocol;
    RestCall _call;
    Callback<RestReply> _done;
    std::string _path, _base, _firstBase;
    HttpRequest _request;
    int _tries = 0;
    WaitSign _sign;
};

RESTProtocol::RESTProtocol() : Single("RESTProtocol") {}
// Defined here because the header only declares `Asking`, and destroying the list needs the whole
// type.
RESTProtocol::~RESTProtocol() = default;

void RESTProtocol::init(const std::string& base, const std::string& author) {
    _base = base;
    authorName = author;
}

void RESTProtocol::forgetPlayer() {
    // Drops the repeats that `onTold` has put off; calls on their way stay.
    time().cancel(this);
    for (const auto& asking : _askings) asking->hideSign();
}

const std::string& RESTProtocol::base() const {
    return _base.empty() ? configuration().fixedRestURL : _base;
}

void RESTProtocol::leave(const std::string& address) {
    if (address != base()) return;  // another call has left it already
    const Configuration& settings = configuration();
    if (settings.switchToREST == 0 || settings.switchToREST == -1) return;  // the operator forbids it
    const std::string& named = BasicResourceManager::instance().namedRestURL();
    std::vector<std::string> known;
    for (const std::string& one : {named, settings.restURL_1, settings.restURL_2, settings.fixedRestURL}) {
        // Each address is listed once. With A, B, A, C the search would find the first A each
        // time, go round between A and B, and never come to C.
        if (!one.empty() && std::ranges::find(known, one) == known.end()) known.push_back(one);
    }
    if (known.empty()) return;
    const auto left = std::ranges::find(known, address);
    // From the last address, or from one that is not in the list, it goes on with the first.
    moveTo(left == known.end() || left + 1 == known.end() ? known.front() : *(left + 1));
}

void RESTProtocol::moveTo(const std::string& address) {
    _base = address;
    // The resource manager is told as well, so that both name the same address.
    BasicResourceManager::instance().setRestURL(_base);
}

bool RESTProtocol::isSecret() const {
    const std::optional<Address> address = parseAddress(base());
    // An address that can't be parsed counts as not encrypted.
    return address && address->isSecret;
}

std::vector<HttpHeader> RESTProtocol::headersFor(RestCall::Shows shows) const {
    const Configuration& settings = configuration();
    std::vector<HttpHeader> headers = {
        {"Rest-User-Token", toBase64(settings.restServicePassword + ":" + settings.restServiceUser)},
        {"Cache-Control", "no - cache"},
        {"Pragma", "no-cache"}};
    // `Token` sends no name, `Player` the current author, and `Service` the service's own user.
    if (shows != RestCall::Token) {
        headers.push_back({"Rest-Impersonate-User", shows == RestCall::Player ? authorName : settings.restServiceUser});
    }
    return headers;
}

void RESTProtocol::start(const RestCall& call, const std::vector<std::string>& about, const Xml& body,
                         Callback<RestReply> done) {
    HttpRequest request{.method = std::string(call.method),
                        .headers = headersFor(call.shows),
                        .connectLimit = CONNECT_LIMIT,
                        .silenceLimit = TIME_LIMIT,
                        .limit = WHOLE_LIMIT,
                        .sizeLimit = 16 << 20};
    if (body) request.body = body.write();
    // With `Player` the author already stands in "Rest-Impersonate-User", so this header is for
    // the other kinds.
    if (call.isOwn && call.shows != RestCall::Player) request.headers.push_back({"Rest-Player", authorName});
    request.headers.push_back({"Content-Type", body ? "text/xml" : "application/x-www-form-urlencoded"});
    // Listed before it starts, because `onReply` looks for itself in the list and relies on being
    // found.
    _askings.push_back(std::make_unique<Asking>(*this, call, std::move(done)));
    _askings.back()->start(pathOf(call, about), std::move(request));
}

void RESTProtocol::tell(const RestCall& call, const std::vector<std::string>& about, const Xml& body) {
    start(call, about, body, {});
}

void RESTProtocol::tellUntilHeard(const RestCall& call, const Xml& body, int repeats) {
    // The author is bound now, so that `onTold` can see whether another player has taken over.
    start(call, {}, body, {this, &RESTProtocol::onTold, call, body, repeats, authorName});
}

void RESTProtocol::onTold(const RestCall& call, const Xml& body, int repeats, const std::string& author,
                          RestReply& reply) {
    constexpr double PAUSE = 4;  // seconds
    // Refused means that the service itself came back with an `Error`, or with a status from 400
    // on where no document was awaited. With 5 repeats the call goes out six times at most, with 4
    // seconds after each failure.
    const bool isRefused = !reply.isLost && (!reply.isAnswered || !reply.error.empty());
    if ((isRefused || reply.isUnsent) && repeats > 0 && author == authorName)
        time().after(PAUSE, this, &RESTProtocol::tellUntilHeard, call, body, repeats - 1);
}

}  // namespace tilvora
