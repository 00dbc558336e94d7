#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Events.h"
#include "base/Http.h"
#include "base/Single.h"
#include "base/Xml.h"
#include "logic/community/RestCalls.h"

namespace tilvora {

/// The answer to one call: the document that belongs to it, or the service's error, or nothing that helps.
struct RestReply {
    Xml document;
    std::string error;
    bool isAnswered = false;
    bool isLost = false;    // nothing of the service's own came back: the call may have been heard or not
    bool isUnsent = false;  // no address could be reached: the service knows nothing of the call
};

/// A call did not reach the service.
inline constexpr EventType<> REST_CONNECTION_ERROR{"restConnectionError"};
/// The service has answered a call, whatever it said.
inline constexpr EventType<> REST_ANSWERED{"restAnswered"};

/// The way to the community service: one document for each call.
///
///     rest().ask(RestCalls::USER_DATA, {id}, this, &Profile::onUser);   // void onUser(RestReply&)
class RESTProtocol : public Owner, public EventSource, public Single<RESTProtocol> {
public:
    static constexpr double CONNECT_LIMIT = 9;  // seconds for each address, as the game server has
    static constexpr double TIME_LIMIT = 20;    // seconds of silence
    static constexpr double WHOLE_LIMIT = 45;   // seconds for an answer that keeps coming; every call ends
    static constexpr int MOST_ADDRESSES = 4;    // tried for one call: the directory's, and three of the configuration

    RESTProtocol();
    ~RESTProtocol();

    /// An empty base means the configured one. The author is the player for whom calls are made.
    void init(const std::string& base, const std::string& author);
    const std::string& serverName() const { return _base; }
    /// Whether the connection is encrypted, so that it can neither be read nor changed on its way.
    bool isSecret() const;
    std::string authorName;

    template <class Class, class Member>
    void ask(const RestCall& call, const std::vector<std::string>& about, Class* owner, Member operation,
             const Xml& body = {}) {
        start(call, about, body, {owner, operation});
    }
    void ask(const RestCall& call, const std::vector<std::string>& about, Callback<RestReply> done,
             const Xml& body = {}) {
        start(call, about, body, std::move(done));
    }
    /// A call whose answer is not read.
    void tell(const RestCall& call, const std::vector<std::string>& about, const Xml& body = {});
    /// Like `tell`, and a few times more when the service has refused the call or could not be reached. When only the
    /// answer may be lost, the call is not repeated: a gift would come twice.
    void tellUntilHeard(const RestCall& call, const Xml& body, int repeats = 5);
    /// The player has logged out: calls go on to their end, but nobody waits for them any more.
    void forgetPlayer();

private:
    class Asking;
    void onTold(const RestCall& call, const Xml& body, int repeats, const std::string& author, RestReply& reply);
    /// That address can't be reached: the next of those that are known takes its place, for all calls, unless
    /// `switchToREST` forbids it.
    void leave(const std::string& address);
    void moveTo(const std::string& address);
    const std::string& base() const;
    void start(const RestCall& call, const std::vector<std::string>& about, const Xml& body, Callback<RestReply> done);
    std::vector<HttpHeader> headersFor(RestCall::Shows shows) const;

    std::string _base;
    std::vector<std::unique_ptr<Asking>> _askings;  // that wait for their answers
};

inline RESTProtocol& rest() {
    return RESTProtocol::instance();
}

}  // namespace tilvora
