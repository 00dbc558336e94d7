#pragma once

#include <optional>
#include <string>

#include "base/Crypto.h"
#include "base/GrowingPause.h"
#include "base/Owner.h"
#include "base/SocialNetwork.h"
#include "framework/records/CommunityUser.h"
#include "logic/session/Credentials.h"

namespace tilvora {

class BasicSessionManager;
struct RestReply;

/// Logs the player in to the community service, and registers one whom it does not know. Without an answer it tries
/// again. It ends in a known player, or in the choice of a login with a message.
class Login : public Owner {
public:
    explicit Login(BasicSessionManager& session) : _session(session) {}

    void start();
    /// Ends a login that is under way, and forgets its player.
    void forget();
    /// Between two tries: asks at once.
    void endPause();
    bool isUnderWay() const { return _isUnderWay; }
    /// The game server refuses the player, who may have been here for weeks: asks for the hash that opens it now.
    void renewHash();

    Identity player;

private:
    void askForKey();
    void onServerPublicKey(RestReply& reply);
    void onServerPublicKey_NoResponse();
    void useKey(RsaPublicKey key);
    void restLogin();
    /// The player has pressed again. A call that hangs may be lost: another one goes out, and the first answer counts.
    void askAgain();
    void onRestLogin(int question, RestReply& reply);
    void onRefused(const std::string& reason);
    void retryOnce(double seconds);
    /// The start goes on by itself as soon as the service can be reached.
    void onNoAnswer();
    void createNewUser();
    void onProfile(std::optional<SocialNetwork::Profile>& profile);
    void onNoProfile();
    void createUser(const SocialNetwork::Profile& profile);
    void onRegister(RestReply& reply);
    /// Thanks the friend whose link has brought the new player.
    void thankFriend();
    void take(CommunityUser user, bool isNewUser);
    void fail(const std::string& message);
    void onHash(RestReply& reply);

    BasicSessionManager& _session;
    RsaPublicKey _key;
    GrowingPause _pause{2, 8};
    double _since = 0;
    std::optional<double> _askedAt;  // when the login went out that has no answer yet
    int _asked = 0;                  // how often it went out
    bool _isUnderWay = false, _isWaitingForKey = false, _mayRetry = true;
};

}  // namespace tilvora
