#pragma once

#include <string>

#include "base/Callback.h"
#include "base/Value.h"

namespace tilvora {

class ContainerManager;
namespace GeneralModelEvent {
struct ScreenUpdate;
}

/// What the page can ask the game for. Its words come from outside: they are read like an answer of the service, and
/// none of them changes what a player has.
class PageWishes : public Owner {
public:
    explicit PageWishes(ContainerManager& container) : _container(container) {}

    Callback<> logout;  // the player closes the page
    /// From now on the page can ask.
    void offerAll();

    /// What the player lets the game do in the social network.
    struct Permissions {
        bool all = false, publish = false, friends = false;
    };
    const Permissions& permissions() const { return _permissions; }

    /// To another page of the game's web site, by way of home. Other sites are refused.
    void urlRedirect(const std::string& address);

private:
    using Given = const Value::List&;
    struct Wish;
    void onWish(const Wish* wish, Value::List& given);

    void closePage(Given) { logout(); }
    void navigateToPage(Given given);
    void gotoMyRoom(Given);
    void awaitPayment(Given);
    void awaitOffer(Given);
    void cancelPayment(Given);
    void askForBalance(Given given);
    void takeRequest(Given given);
    void cancelRequest(Given);
    void takeAllPermissions(Given given);
    void takePublishPermission(Given given);
    void addPublishPermission(Given);
    void addAllPermissions(Given);
    void addFriendsPermission(Given);
    void ignore(Given) {}

    /// Once the player is at home. From a table they leave first, if they agree.
    void fromHome(const Callback<>& then);
    void goOnAtHome(const Callback<>& then) { _fromHome = then; }
    void onScreen(GeneralModelEvent::ScreenUpdate& update);
    void goOn(const Callback<>& then);
    void open(const std::string& address);
    void enterMyRoom();

    void allowAll(bool isAllowed);
    void allowPublishing(bool isAllowed);

    ContainerManager& _container;
    Callback<> _fromHome;  // the player is on the way there, and has agreed
    Permissions _permissions;
};

}  // namespace tilvora
