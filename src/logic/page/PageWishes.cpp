/*
 * Gives the page a fixed table of names to call, and turns each call into something the game does.
 * Every call comes through onWish, which drops it when the wish needs a player and nobody is
 * logged in. Arguments are read as text, and a missing one is "". Ways that lead off a table pass
 * through fromHome, which holds a single callback until the next screen. Payments only make the
 * game ask for the balance, and permissions are flags that are read from outside later.
 */
#include "logic/page/PageWishes.h"

#include <algorithm>

#include "base/Address.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Outside.h"
#include "framework/ScreenState.h"
#include "framework/records/CommunityRequest.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/page/ContainerManager.h"
#include "logic/session/BasicSessionManager.h"

namespace tilvora {

namespace {

/// As the service would have written it: one set of forgiving rules reads both.
std::string written(const Value& value) {
    if (const auto* text = value.get<std::string>()) return *text;
    if (const auto* flag = value.get<bool>()) return toText(*flag);
    const std::optional<double> number = value.number();
    return number ? toText(*number) : "";
}

std::string textAt(const Value::List& given, size_t place) {
    return place < given.size() ? written(given[place]) : "";
}

// Digits alone: "", "-5" and "1.5" are all refused.
bool isNumber(const std::string& text) {
    return !text.empty() && text.find_first_not_of("0123456789") == std::string::npos;
}

/// "12,13", or a list of them. Empty when one of them is none.
std::vector<std::string> idsAt(const Value::List& given, size_t place) {
    std::vector<std::string> ids = split(textAt(given, place));
    if (const auto* list = place < given.size() ? given[place].get<Value::List>() : nullptr) {
        for (const Value& id : *list) ids.push_back(written(id));
    }
    // One bad entry spoils the whole list: "12,x" gives nothing, not a request to 12 alone.
    return std::ranges::all_of(ids, isNumber) ? ids : std::vector<std::string>();
}

/// The whole address of a page of the site that the game stands in.
std::string ownPage(const std::string& address) {
    const auto site = parseAddress(BasicResourceManager::instance().flashvarsParams().text("HostURL"));
    // A relative address is followed from HostURL, a whole one has to lead back to the same
    // scheme, host and port. A step from https to http is refused even on the same host.
    const auto page = site ? follow(*site, address) : std::nullopt;
    if (!page || page->isSecret != site->isSecret || !equalsAnyCase(page->hostAndPort(), site->hostAndPort()))
        return "";
    // Put together from the parts that were compared, not from the text that the page gave, so
    // that what opens is what was checked.
    return (page->isSecret ? "https://" : "http://") + page->hostAndPort() + page->target;
}

CommunityManager& community() {
    return CommunityManager::instance();
}

}  // namespace

// One row of the table: a name for the page and the method behind it. A new row needs a login
// unless it says false.
struct PageWishes::Wish {
    const char* name;
    void (PageWishes::*act)(Given);
    bool needsPlayer = true;  // who is logged in
};

void PageWishes::offerAll() {
    using Wishes = PageWishes;
    // Has to be static: the callbacks keep pointers to these rows and use them long after offerAll
    // has returned.
    static constexpr Wish WISHES[] = {
        {"browserClose", &Wishes::closePage, false},
        {"navigateToPage", &Wishes::navigateToPage},
        {"gotoMyRoom", &Wishes::gotoMyRoom},
        {"OnPaymentsDialogOpen", &Wishes::awaitPayment},
        {"startUserBalanceProcess", &Wishes::awaitPayment},
        {"onOfferCompleted", &Wishes::awaitOffer},
        {"OnPaymentsDialogCancel", &Wishes::cancelPayment},
        {"showAddedCredits", &Wishes::askForBalance},
        {"openAppRequestReturn", &Wishes::takeRequest},
        {"onGiftsPopupClose", &Wishes::cancelRequest},
        {"onCheckAllPermissionsReturn", &Wishes::takeAllPermissions, false},
        {"onCheckPublishActionsPermmisionReturn", &Wishes::takePublishPermission, false},
        {"onAddPublicActionsPermission", &Wishes::addPublishPermission, false},
        {"onAddAllPermission", &Wishes::addAllPermissions, false},
        {"onAddFriendsOnlinePresencePermission", &Wishes::addFriendsPermission, false},
        // The page tells these as well, and would fail without somebody who hears them.
        {"joinMyRoomResponse", &Wishes::ignore},
        {"OnPaymentsDialogResult", &Wishes::ignore},
        {"showAddBoosters", &Wishes::ignore},
        {"showAddLottery", &Wishes::ignore},
    };
    for (const Wish& wish : WISHES) services().page->offer(wish.name, {this, &PageWishes::onWish, &wish});
    const StartParameters& parameters = BasicResourceManager::instance().flashvarsParams();
    // What the page knew at the start. Later answers come through the wishes and overwrite it;
    // "all" is true here only when both others are.
    _permissions.publish = parameters.flag("publish_actions");
    _permissions.friends = parameters.flag("friends_online_presence");
    _permissions.all = _permissions.publish && _permissions.friends;
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &PageWishes::onScreen);
}

void PageWishes::onWish(const Wish* wish, Value::List& given) {
    if (!wish->needsPlayer || !community().userID.empty()) (this->*wish->act)(given);
}

// Where the player is to go.

void PageWishes::navigateToPage(Given given) {
    const std::string address = textAt(given, 0), words = toLower(address);
    // The order decides: an address with both "myprofile" and "rule" brings the profile. Case does
    // not matter for the words, but a redirect gets the address as it was written.
    if (contains(words, "myprofile")) {
        community().checkBalance();  // brings the whole profile
        GeneralModel::instance().updateSelfUserInfo();
    } else if (contains(words, "rule") || contains(words, "faq")) {
        GeneralModel::instance().showWindow("tutorial");
    } else {
        urlRedirect(address);
    }
}

void PageWishes::urlRedirect(const std::string& address) {
    if (address.empty()) return;
    // Checked before fromHome, so that nobody is asked to leave a table for an address that is
    // then refused.
    if (const std::string page = ownPage(address); !page.empty()) fromHome({this, &PageWishes::open, page});
}

void PageWishes::open(const std::string& address) {
    outside().open(address);
}

void PageWishes::gotoMyRoom(Given) {
    fromHome({this, &PageWishes::enterMyRoom});
}

void PageWishes::enterMyRoom() {
    GeneralViewEvent::Navigation wish{.action = "my_room"};
    HomePopups::instance().giveWay();
    ui().handleFlashElements(Overlay::Busy);
    ui().initGameDMT(wish);
}

// In a game the callback is first bound to the question and gets into _fromHome through
// goOnAtHome. At home it runs at once. On any other screen the wish is dropped.
void PageWishes::fromHome(const Callback<>& then) {
    if (ScreenState::inGame()) return logic().home.askToLeave({this, &PageWishes::goOnAtHome, then});
    if (ScreenState::atHome()) then();
}

void PageWishes::onScreen(GeneralModelEvent::ScreenUpdate& update) {
    // Taken out whatever the screen is, so a wish runs at most once. If the next screen is not
    // home, it is lost and cannot surprise the player later.
    const Callback<> then = std::exchange(_fromHome, {});
    if (update.screenName == ScreenState::SCREEN_HOME) time().restart(0, this, &PageWishes::goOn, then);
}

/// Home is shown.
void PageWishes::goOn(const Callback<>& then) {
    then();
}

// What the player pays for in the page. Only the service knows what they have got.

void PageWishes::awaitPayment(Given) {
    // The page's word that something was paid changes no coins; it only starts the waiting for
    // them, with 7 repeats here and 2 for an offer.
    community().self.awaitCoins({.interval = 30, .repeat = 7});
}

void PageWishes::awaitOffer(Given) {
    community().self.awaitCoins({.interval = 30, .repeat = 2});
}

void PageWishes::cancelPayment(Given) {
    // While the start banner is shown, the payment is the banner's own, and a cancel from the page
    // must not end it.
    if (!_container.isStartBannerShown) community().self.activateUserBalanceProcess(false);
}

void PageWishes::askForBalance(Given given) {
    // The number only decides whether to ask; it is never added to the coins.
    if (toInt(textAt(given, 0)) > 0) community().checkBalance();
}

// Gifts to friends, chosen in a window of the page.

void PageWishes::takeRequest(Given given) {
    const std::vector<std::string> friends = idsAt(given, 1);
    // No friends, or one id that is no number, counts as broken off, so whoever waits for an
    // answer still gets one.
    if (friends.empty()) return cancelRequest(given);
    // There is a first argument here: friends came from the second one and are not empty.
    const Value& told = given.front();
    const CommunityUserRequest request{.rsvId = toUint(written(told["rsvId"])),
                                       .requestType = toUint(written(told["requestType"]))};
    using enum CommunityUserRequest::Gift;
    using enum CommunityUserRequest::Type;
    const bool isGift = request.rsvId == BOOSTER || request.rsvId == LOTTERY;
    const bool isSentByPlayers = request.requestType == ASKS || request.requestType == GIVES;
    // Other kinds are dropped without an event. The page can send only boosters or lottery, and
    // only as a player's asking or giving.
    if (!isGift || !isSentByPlayers) return;
    community().inbox.createUserRequest(request, join(friends));
    _container.send(ContainerManager::REQUEST_SENT);
}

void PageWishes::cancelRequest(Given) {
    _container.send(ContainerManager::REQUEST_CANCELLED);
}

// What the player permits.

void PageWishes::allowAll(bool isAllowed) {
    _permissions.all = isAllowed;
    // A yes to all includes publishing; a no leaves the publish flag as it was. The friends flag
    // is not touched either way.
    if (isAllowed) allowPublishing(true);
}

void PageWishes::allowPublishing(bool isAllowed) {
    // A yes counts only while the player is logged in to the social network. So "all" can be true
    // with "publish" still false.
    _permissions.publish = isAllowed && services().socialNetwork->isLoggedIn();
}

void PageWishes::takeAllPermissions(Given given) {
    allowAll(toFlag(textAt(given, 0)));
}

void PageWishes::takePublishPermission(Given given) {
    allowPublishing(toFlag(textAt(given, 0)));
}

void PageWishes::addPublishPermission(Given) {
    allowPublishing(true);
}

void PageWishes::addAllPermissions(Given given) {
    allowAll(true);
    // Sets the friends flag, which allowAll leaves alone, and loads the friends.
    addFriendsPermission(given);
}

void PageWishes::addFriendsPermission(Given) {
    _permissions.friends = true;
    BasicSessionManager::instance().social.loadFriends();
}

}  // namespace tilvora
