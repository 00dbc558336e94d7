/*
 * Speaks HTTP with the clients and finds who answers each call. A Connection collects bytes until
 * a request is whole, takes a mishap if one waits for that address, and has the server look for
 * the first row that fits method and path. The row's handler runs only after the checks of
 * headers, ownership and body. The reply goes out through a timer, and after it the connection
 * waits for the next request or closes. All connections share the server's rows, mishaps and list
 * of heard calls.
 */
#include "localserver/community/CommunityServer.h"

#include <algorithm>

#include "base/Coding.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "localserver/Accounts.h"
#include "localserver/community/Call.h"
#include "localserver/community/RequestReader.h"
#include "localserver/community/ServiceCalls.h"

namespace tilvora::localserver {

namespace {

/// The parts of a path. Doubled slashes and those at the ends mean nothing.
std::vector<std::string> partsOf(std::string_view address) {
    // "/a//b/?c=1" becomes "a" and "b": the query is cut off first, then the empty parts are
    // dropped.
    std::vector<std::string> parts = split(address.substr(0, address.find('?')), "/");
    std::erase(parts, "");
    return parts;
}

/// What the call is about, for the console. What follows in the path may be a device's id or a token.
std::string nameOf(const std::string& address) {
    constexpr size_t NAME = 3;
    const std::vector<std::string> parts = partsOf(address);
    return join({parts.begin(), parts.begin() + std::min(parts.size(), NAME)}, "/");
}

constexpr std::string_view OWNER = "@";

/// Whether the record that the path names is that player's, or nobody's.
bool mayAsk(const Account* player, const CallKind& kind, const std::vector<std::string>& parts) {
    const std::vector<std::string> wanted = partsOf(kind.path);
    // The index found in the row's path is also used for the parts of the call, which holds
    // because isOfKind has already found both equally long. The player may be named there by
    // number or by membership id.
    const size_t place = static_cast<size_t>(std::ranges::find(wanted, OWNER) - wanted.begin());
    if (place == wanted.size()) return true;
    return player && (parts[place] == toText(player->id) || parts[place] == player->membershipID);
}

bool isPicture(const std::string& reply) {
    return reply.starts_with("\x89PNG");
}

/// Whether the call is of that kind; if so, `found` gets what its "*" stand for.
bool isOfKind(const std::vector<std::string>& parts, const CallKind& kind, std::vector<std::string>& found) {
    const std::vector<std::string> wanted = partsOf(kind.path);
    if (wanted.size() != parts.size()) return false;
    found.clear();
    for (size_t i = 0; i < parts.size(); ++i) {
        if (wanted[i] == "*") {
            found.push_back(parts[i]);
        } else if (wanted[i] != OWNER && wanted[i] != parts[i]) {
            return false;
        }
    }
    return true;
}

}  // namespace

// One client's connection, with one request under way at a time. It holds the server by plain
// reference, so `_life` has to be asked before the server is used.
class CommunityServer::Connection final : public ConnectionHandler, public Owner {
public:
    Connection(CommunityServer& server, std::shared_ptr<Peer> peer)
        : _server(server), _life(server.life()), _peer(std::move(peer)) {
        awaitRequest();
    }

    void onData(std::string_view bytes) override {
        if (_life.expired()) return _peer->close();
        // Has to be read before the bytes are added: afterwards, a request that is being answered
        // and one that has just become whole look the same. Bytes that come during an answer are
        // kept but start nothing.
        const bool isAnswering = _reader.isWhole();
        _reader.add(bytes);
        if (_reader.isBroken()) return _peer->close();
        if (isAnswering || !_reader.isWhole()) return;
        // Without this, the patience meant for the request would also run during the answer and
        // could close the connection before a delayed reply.
        time().cancel(this, &Connection::end);
        answer(_reader.request());
    }

private:
    void awaitRequest() {
        constexpr double PATIENCE = 15;  // seconds
        _reader = {};
        // The time is for the whole request and is not renewed by single bytes. It also closes a
        // connection that stays idle after a reply.
        time().after(PATIENCE, this, &Connection::end);
    }

    void answer(const HttpRequest& request) {
        const Mishap mishap = _server.takeMishap(request.address);
        _server.note(request);
        // When a mishap says that nothing is done, no handler runs, so the accounts stay as they
        // were, and only the console hears of the call.
        const std::string right = mishap.isDone ? _server.answer(request) : "";
        if (!mishap.isDone) _server.tell(nameOf(request.address), mishap.body.value_or(""));
        // The timer is already cancelled and the reader still holds its whole request, so the
        // connection stays open and later bytes start nothing.
        if (mishap.isSilent) return;
        const std::string body = mishap.before + mishap.body.value_or(right);
        const bool isLast = equalsAnyCase(findHeader(request.headers, "Connection"), "close");
        const std::string reply =
            "HTTP/1.1 " + std::to_string(mishap.status) +
            " Answer\r\nContent-Type: " + (isPicture(body) ? "image/png" : "text/xml; charset=utf-8") +
            (isLast ? "\r\nConnection: close" : "") + "\r\nContent-Length: " + std::to_string(body.size()) +
            "\r\n\r\n" + body;
        // The cut counts from the status line on, while Content-Length still tells the full size,
        // so the client can notice the loss. A cut at 0 writes nothing and just closes.
        time().after(mishap.delay, this, &Connection::finish, reply.substr(0, mishap.cutAt),
                     isLast || mishap.cutAt != std::string::npos);
    }

    void finish(const std::string& reply, bool isLast) {
        if (!reply.empty()) _peer->write(reply);
        // Starting over would empty the reader and lose what the client sent ahead, so the
        // connection is closed instead.
        if (isLast || _reader.hasMore()) return end();
        awaitRequest();
    }

    void end() { _peer->close(); }

    CommunityServer& _server;
    std::weak_ptr<const void> _life;
    std::shared_ptr<Peer> _peer;
    RequestReader _reader;
};

// `_settings` has to be declared before the token and the parts that read from it, as members are
// set up in the order of their declaration and the parameter has been moved from by then.
CommunityServer::CommunityServer(Accounts& accounts, Rooms& rooms, CommunitySettings settings)
    : _accounts(accounts),
      _settings(std::move(settings)),
      _token(toBase64(_settings.password + ":" + _settings.user)),
      _membership(accounts, rooms, _settings.key),
      _roomCalls(accounts, rooms),
      _friends(accounts),
      _inbox(accounts),
      _bonuses(accounts),
      _missions(accounts),
      _store(accounts, _settings.sellsRobots),
      _offers(accounts) {
    // Earlier rows win when two fit the same call. Each list is copied out of the braces, whose
    // elements are const, before its rows can be moved.
    for (auto kinds :
         {_membership.kinds(), _roomCalls.kinds(), _friends.kinds(), _inbox.kinds(), _bonuses.kinds(),
          _missions.kinds(), _store.kinds(), _offers.kinds(), serviceCalls(), cloudFiles(_settings.places)})
        std::ranges::move(kinds, std::back_inserter(_kinds));
}

Server CommunityServer::server() {
    return [this](std::shared_ptr<Peer> peer) { return std::make_unique<Connection>(*this, std::move(peer)); };
}

void CommunityServer::note(const HttpRequest& request) {
    constexpr size_t REMEMBERED = 1000, MOST_BYTES = 8 << 20;
    const auto sizeOf = [](const HttpRequest& one) {
        size_t bytes = one.address.size() + one.body.size();
        for (const HttpHeader& header : one.headers) bytes += header.name.size() + header.value.size();
        return bytes;
    };
    // Keeps at most 1000 calls and 8 MiB, dropping the oldest. The size is subtracted before the
    // call is removed, and then counted anew from the call, so kept ones must not change. A single
    // call above the limit is dropped again at once, which leaves the list empty.
    _heard.push_back(request);
    _heardBytes += sizeOf(request);
    for (; _heard.size() > REMEMBERED || _heardBytes > MOST_BYTES; _heard.pop_front())
        _heardBytes -= sizeOf(_heard.front());
}

std::string CommunityServer::answer(const HttpRequest& request) {
    const std::vector<std::string> parts = partsOf(request.address);
    for (const CallKind& kind : _kinds) {
        Call call;
        if (kind.method != request.method || !isOfKind(parts, kind, call.parts)) continue;
        const std::string reply = answerBy(kind, std::move(call), request);
        tell(kind.path, reply);
        return reply;
    }
    tell(nameOf(request.address), "nothing, nobody knows it yet");
    return "";
}

/// The user name is a secret between the player and the service.
const Account* CommunityServer::playerOf(const HttpRequest& request) const {
    // The service's own account speaks for somebody else, so in that case, or when no author is
    // given, the player is taken from the second header.
    std::string_view name = findHeader(request.headers, "Rest-Impersonate-User");
    if (name.empty() || name == _settings.user) name = findHeader(request.headers, "Rest-Player");
    return name.empty() ? nullptr : _accounts.named(name);
}

std::string CommunityServer::answerBy(const CallKind& kind, Call call, const HttpRequest& request) const {
    const std::string_view author = findHeader(request.headers, "Rest-Impersonate-User");
    // Token asks for the right token alone, Player also for some author, and Service for the
    // service's account as the author.
    const bool isRight =
        kind.headers == Headers::None || (findHeader(request.headers, "Rest-User-Token") == _token &&
                                          (kind.headers != Headers::Player || !author.empty()) &&
                                          (kind.headers != Headers::Service || author == _settings.user));
    if (!isRight) return errorReply("The headers lack the right to ask this");
    call.player = playerOf(request);
    if (!mayAsk(call.player, kind, partsOf(request.address))) return errorReply(FOREIGN);
    // Other methods leave the body as it was made by default, so only handlers of POST rows can
    // count on what was sent.
    if (request.method == "POST") {
        const auto body = parseXml(request.body);
        if (!body) return errorReply("The body is not one element");
        call.body = *body;
    }
    return kind.answer(call);
}

Mishap CommunityServer::takeMishap(const std::string& address) {
    // The first one entered whose text occurs anywhere in the address is taken. A lasting one
    // stays in its place and so hides later ones that fit the same address.
    const auto found =
        std::ranges::find_if(_mishaps, [&](const auto& entry) { return contains(address, entry.first); });
    if (found == _mishaps.end()) return {};
    if (found->second.isLasting) return found->second;
    Mishap mishap = std::move(found->second);
    _mishaps.erase(found);
    return mishap;
}

void CommunityServer::tell(const std::string& call, const std::string& reply) const {
    if (!_settings.console) return;
    if (isPicture(reply)) return _settings.console(call + ": a picture");
    // A refusal is told as Error "Not your account", other documents by the name of their root,
    // and a reply that is no XML as it stands. An empty one becomes "heard".
    const auto xml = parseXml(reply);
    const std::string message = xml ? xml->child("Message").text() : "";
    const std::string gist = !xml ? reply : message.empty() ? xml->name() : xml->name() + " \"" + message + "\"";
    _settings.console(call + ": " + (gist.empty() ? "heard" : gist));
}

}  // namespace tilvora::localserver
