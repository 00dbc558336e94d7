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

    static bool isOpen();
    /// One try: it ends in a login, or in the choice of one.
    void logIn();
    void logOut();

    /// The network's window comes first; what the player has sent there is then noted by the community service. To the
    /// friends named, or to those whom the player chooses. False without a session.
    bool sendRequest(const CommunityUserRequest& request, const std::vector<std::string>& friends = {});

    /// Tells the community service who the player's friends are there.
    void loadFriends();

private:
    void onLogin(int number, SocialNetwork::LoginEnd& end);
    void onPlayer();
    void onFriends(std::vector<std::string>& friends);
    void onSent(const CommunityUserRequest& request, std::vector<std::string>& friends);

    BasicSessionManager& _session;
    int _login = 0;  // the number of the login that is awaited; the end of an earlier one may come late
    bool _isAwaited = false;
};

}  // namespace tilvora
