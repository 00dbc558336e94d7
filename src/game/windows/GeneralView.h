#pragma once

#include <string>
#include <utility>
#include <vector>

#include "base/Single.h"
#include "game/windows/OpenWindow.h"

namespace tilvora {

struct CommunityUserOfferPopup;
struct CommunityUserRequest;
struct Setting;
namespace GeneralViewEvent {
struct Navigation;
struct PlayTime;
}  // namespace GeneralViewEvent

/// What the player wants, whatever screen is shown: every screen and window tells the logic through it.
class GeneralView : public Owner, public EventSource, public Single<GeneralView> {
public:
    GeneralView();

    void sendAnalytics(const std::string& label);

    // --- Screens and rooms

    /// Leads to a screen or into a room. Before a room is entered, the game screen's art is made.
    void navigatorClicked(const std::string& action, int param = 0);
    /// The player logs out: a room that they have chosen is not entered.
    void breakOff();
    /// Into the next room with a friend who waits there.
    void joinFriendRoom(const std::string& membershipID);
    /// What the player says to the question whether they are still there, see GameViewEvent::Answer.
    void answerStillInGame(const std::string& result, const std::string& action);
    /// A window over the table while another room is looked for.
    void showGameDarkness(bool isShown);
    /// Home, from a table. A running game is not left without a question.
    void leaveRoom() { navigatorClicked("home"); }
    /// Connects to the game server anew; the player stays at the table.
    void reload();

    // --- The player and the login

    /// "guest_login", "fb_login", "fb_action" or "logout".
    void loginClicked(const std::string& action);
    /// To or from the social network, which logs the player out. They are asked first when that costs a game.
    void connectClicked();
    void deleteAccountClicked() { loginClicked("logout_and_delete"); }
    /// The own profile, with what the service says now.
    void showSelfUserInfo();
    /// Whether notices may be shown outside the window, where a system wants to be asked.
    void checkAuthorisation();

    /// Logged in through the social network; a guest is not.
    bool isFacebookSession() const;
    /// "" for a guest.
    std::string userFacebookId() const;

    // --- Friends, gifts and missions. Friends are those of the social network: a guest is asked to connect, and reads
    // that it is impossible where there is none.

    /// Whether a guest can be asked to connect: where there is a network, and the room catalogue wants it.
    static bool canConnect();
    /// Logged in there, or invited to connect; else nothing is shown that is only for friends.
    bool canReachFriends() const { return isFacebookSession() || canConnect(); }
    void sendBoostersClick();
    void sendLotteryClick();
    void inviteFriends();
    enum class InboxStart { Top, Gifts };
    /// It opens when its content has come.
    void onInboxClick() { askForInbox(InboxStart::Top); }
    void onGiftsClick() { askForInbox(InboxStart::Gifts); }
    /// Where the inbox is to open. The answer holds once: later readers get the top.
    InboxStart claimInboxStart() { return std::exchange(_inboxStart, InboxStart::Top); }
    void updateInboxRequest(const CommunityUserRequest& request, const std::string& newStatus);
    void createUserRequest(const CommunityUserRequest& request, const std::vector<std::string>& userIds);
    void collectCampaignPrize(int campaignID);
    /// Opens the bonus when there is one, and tells the time left when not.
    void checkDailyBonus();
    void onDailyBonusCollect();
    void onFbConnectBonusCollect();
    void onBonusCountdownEvent(GeneralViewEvent::PlayTime wish);
    /// News to the friends: "NEW_SKILL", "WINNER" or "DAILY_BONUS".
    void shareFacebookEvent(const std::string& eventName, const std::string& value = "");

    // --- The store

    /// Opens the coin store, when it has something to sell.
    void onBuyClick();
    /// A plain offer has no package of its own to buy: the store opens.
    void offerBannerBuy(const CommunityUserOfferPopup& offer);
    /// Closes the store, and the offer beside it, which sells the same.
    void closePaymentsWindow();
    /// The player wants this package, named by the store's id.
    void onPurchseProductClicked(const std::string& productId);
    /// While it is on its way, a window tells when it can be seen.
    void playRewardVideo();

    // --- Settings and help

    void updateSettings(const std::vector<Setting>& rows);
    void onOpenLangSelection();
    void openConsentForm();
    void openPrivacyPolicy();
    void sendSupportMail();

    void showSettings() { openWindow("settings"); }
    void showTutorial() { openWindow("tutorial"); }

private:
    void askForInbox(InboxStart start);
    void prepareGame(GeneralViewEvent::Navigation& request);
    /// Shows a guest what it takes to have friends. False for a player who has them.
    bool turnBackGuest(const std::string& wish);
    void onPage(bool& isOpened);
    /// The player reads that the device can't do it.
    void sayImpossible();

    InboxStart _inboxStart = InboxStart::Top;
};

inline GeneralView& generalView() {
    return GeneralView::instance();
}

}  // namespace tilvora
