#pragma once

#include <string>

#include "base/Crypto.h"
#include "base/Owner.h"
#include "framework/records/CommunityUser.h"
#include "logic/community/RESTProtocol.h"

namespace tilvora {

class BasicSessionManager;

/// Logs a guest in to the community service, and registers a guest whom it does not know. It ends in a known player, or
/// in the choice of a login with a message.
class Login : public Owner {
public:
    explicit Login(BasicSessionManager& session) : _session(session) {}

    void start();
    /// The next one makes the name anew.
    void forget();
    bool isUnderWay() const { return _isUnderWay; }

    std::string userName;
    bool isNewUser = false;

private:
    void askForKey();
    void onServerPublicKey(RestReply& reply);
    void onServerPublicKey_NoResponse();
    void useKey(RsaPublicKey key);
    void restLogin();
    void onRestLogin(RestReply& reply);
    void onRefused(const std::string& reason);
    void retryOnce(double seconds);
    void createNewUser();
    void onRegister(RestReply& reply);
    void take(CommunityUser user);
    void fail(const std::string& message);

    BasicSessionManager& _session;
    RsaPublicKey _key;
    bool _isUnderWay = false, _isWaitingForKey = false, _mayRetry = true;
};

}  // namespace tilvora
