#pragma once

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/Crypto.h"
#include "base/Http.h"
#include "base/Network.h"
#include "localserver/community/BonusCalls.h"
#include "localserver/community/CallKind.h"
#include "localserver/community/CloudFiles.h"
#include "localserver/community/FriendCalls.h"
#include "localserver/community/InboxCalls.h"
#include "localserver/community/MembershipCalls.h"
#include "localserver/community/MissionCalls.h"
#include "localserver/community/OfferCalls.h"
#include "localserver/community/RoomCalls.h"
#include "localserver/community/StoreCalls.h"

namespace tilvora::localserver {

struct CommunitySettings {
    std::string user, password;  // the service's account, which every client shows
    RsaKeyPair key;              // for the players' secrets
    Places places;
    bool sellsRobots = true;
    std::function<void(const std::string&)> console;  // hears a line for each call, without anybody's secrets
};

/// What a test wants to happen to a reply.
struct Mishap {
    std::optional<std::string> body;  // in place of the right one
    std::string before;               // stands in front of the body
    int status = 200;
    double delay = 0;                  // seconds
    size_t cutAt = std::string::npos;  // the connection ends after so many bytes; 0 for none at all
    bool isSilent = false;             // nothing comes, and the connection stays
    bool isLasting = false;            // happens to all calls of that kind from now on

    bool isDone = true;  // false: the call is heard, and nothing follows from it

    static Mishap refusal(const std::string& message = "Not now") {
        return {.body = errorReply(message), .isDone = false};
    }
};

/// The service that knows the players: one XML document for an answer. A connection serves request after request, each
/// sent when the one before is answered.
///
///     CommunityServer community(accounts, rooms, settings);
///     auto port = Network::current().listen(0, community.server());
class CommunityServer : public Owner {
public:
    CommunityServer(Accounts& accounts, Rooms& rooms, CommunitySettings settings);

    /// For any number of ports, which may let nobody in after this object's end.
    Server server();

    /// Happens to the next call whose path holds `path`; several wait for their turns.
    void mishap(std::string path, Mishap mishap) { _mishaps.push_back({std::move(path), std::move(mishap)}); }
    void endMishaps() { _mishaps.clear(); }
    /// Makes this offer to everybody at home, see OfferCalls.
    void offer(int popup) { _offers.offered = popup; }
    /// The newest calls, as they came.
    const std::deque<HttpRequest>& heard() const { return _heard; }

private:
    class Connection;

    void note(const HttpRequest& request);
    std::string answer(const HttpRequest& request);
    std::string answerBy(const CallKind& kind, Call call, const HttpRequest& request) const;
    /// Null when the call does not say who asks.
    const Account* playerOf(const HttpRequest& request) const;
    Mishap takeMishap(const std::string& address);
    void tell(const std::string& call, const std::string& reply) const;

    Accounts& _accounts;
    CommunitySettings _settings;
    std::string _token;
    MembershipCalls _membership;
    RoomCalls _roomCalls;
    FriendCalls _friends;
    InboxCalls _inbox;
    BonusCalls _bonuses;
    MissionCalls _missions;
    StoreCalls _store;
    OfferCalls _offers;
    std::vector<CallKind> _kinds;
    std::vector<std::pair<std::string, Mishap>> _mishaps;
    std::deque<HttpRequest> _heard;
    size_t _heardBytes = 0;
};

}  // namespace tilvora::localserver
