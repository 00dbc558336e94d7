#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Service.h"

namespace tilvora {

/// A network of friends. Players can be known to the game by their account there. Its place is
/// `services().socialNetwork`.
class SocialNetwork : public Service {
public:
    /// The id of the player who is logged in there; "" without a login, and where there is no network.
    virtual std::string userId() const { return ""; }
    /// Asked anew each time: players may log out there, too.
    bool isLoggedIn() const { return !userId().empty(); }
    enum class LoginEnd { LoggedIn, Cancelled, Failed };
    /// Logs the player in, in the network's own window. The game may then read what the permissions name.
    virtual void logIn(const std::vector<std::string>& /*permissions*/, const Callback<LoginEnd>& ended) {
        ended(LoginEnd::Failed);
    }
    virtual void logOut() {}

    struct Profile {
        std::string name, email, gender, picture;
    };
    /// `loaded` gets nothing when the network does not answer.
    virtual void loadProfile(const Callback<std::optional<Profile>>& loaded) { loaded(std::nullopt); }
    /// Loads the friends who have the game too; `loaded` is not called when the network does not answer.
    virtual void loadFriends(const Callback<std::vector<std::string>>& /*loaded*/) {}

    struct Post {
        std::string text, caption, picture;
    };
    // False when there is no such network here.
    virtual bool share(const Post& /*post*/) { return false; }
    virtual bool inviteFriends() { return false; }
    struct Request {
        std::string title, message;
        std::vector<std::string> friends;  // none: the player chooses them
    };
    /// `sent` hears to whom it went: to nobody when the player broke off.
    virtual bool sendRequest(const Request&, const Callback<std::vector<std::string>>& /*sent*/) { return false; }
};

}  // namespace tilvora
