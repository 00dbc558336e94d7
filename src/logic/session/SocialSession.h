#pragma once

#include <string>
#include <vector>

#include "base/Owner.h"
#include "base/SocialNetwork.h"
#include "framework/records/CommunityRequest.h"

namespace tilvora {

class BasicSessionManager;

/// The player's account in the social network: the login by it, the friends there, and what goes to them.
class SocialSession : public Owner {
public:
    explicit SocialSession(BasicSessionManager& session);

    /// Tries once, and ends in a login or in the choice of one.
    void logIn();
    void logOut();

    /// Sends a gift or a wish to these friends, or to those whom the player chooses in the network's own window. The
    /// community service hears of it afterwards. False when the window does not open.
    bool sendRequest(const CommunityUserRequest& request, const std::vector<std::string>& friends = {});

    /// Tells the community service who the player's friends are there.
    void loadFriends();

private:
    void onLogin(int number, int patience, SocialNetwork::LoginEnd& end);
    void onPlayer();
    void onFriends(std::vector<std::string>& friends);
    void onSent(const CommunityUserRequest& request, std::vector<std::string>& friends);

    BasicSessionManager& _session;
    int _login = 0;  // the number of the login that is awaited; the end of an earlier one may come late
    bool _isAwaited = false;
};

}  // namespace tilvora
