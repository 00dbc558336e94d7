#pragma once

#include "base/LocalStore.h"
#include "base/SocialNetwork.h"

namespace tilvora {

/// A network whose players answer at once. It knows who has logged in on this device until they log out.
class ScriptedNetwork final : public SocialNetwork {
public:
    ScriptedNetwork() {
        if (const Value* known = _kept.find("id")) id = known->text();
    }

    std::string player = "7", name = "Ann";  // who logs in here
    std::string id;                          // of the player, once logged in
    LoginEnd loginEnd = LoginEnd::LoggedIn;
    std::vector<std::string> friends{"8"};  // who have the game, and get what is sent
    std::string wishes;                     // what the game has asked for: "invite booster share "

    bool isAvailable() const override { return true; }
    std::string userId() const override { return id; }
    void logIn(const std::vector<std::string>&, const Callback<LoginEnd>& ended) override {
        note("login");
        if (loginEnd == LoginEnd::LoggedIn) remember(player);
        ended(LoginEnd(loginEnd));
    }
    void logOut() override { remember(""); }
    void loadProfile(const Callback<std::optional<Profile>>& loaded) override {
        loaded(Profile{.name = name, .email = "ann@mail.example", .gender = "female"});
    }
    void loadFriends(const Callback<std::vector<std::string>>& loaded) override {
        loaded(std::vector<std::string>(friends));
    }
    bool share(const Post&) override { return note("share"); }
    bool inviteFriends() override { return note("invite"); }
    bool sendRequest(const Request& request, const Callback<std::vector<std::string>>& sent) override {
        note(request.title);
        sent(std::vector<std::string>(request.friends.empty() ? friends : request.friends));
        return true;
    }

private:
    void remember(const std::string& who) {
        id = who;
        _kept.set("id", id);
    }
    bool note(const std::string& wish) {
        wishes += wish + " ";
        return true;
    }

    LocalStore _kept{"scripted-network"};
};

}  // namespace tilvora
