/*
 * Follows a player through the login choice, the change of screens, the messages and windows that
 * lie on them, and the wishes that lead to a browser or a social network. Lobby brings somebody
 * home and can send them to the login from there; LoginWatch adds a social network that gives no
 * answer, so that only the login screen's own patience moves things on. Screens, windows and
 * services are shared by the whole program, so what a test changes in them takes effect on the
 * player it has just created.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "base/ScriptedServices.h"
#include "base/Xml.h"
#include "device/Outside.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "game/home/Screen.h"
#include "game/screens/ScreenManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "tests/game/FingerPlayer.h"
#include "ui/popups/Toast.h"

namespace tilvora {
namespace {

using GeneralModelEvent::ScreenUpdate;
using testing::HasSubstr;
using testing::Not;

/// Somebody at home, who is led to the login.
struct Lobby : FingerPlayer {
    explicit Lobby(const Options& options = {}) : FingerPlayer(options) { EXPECT_TRUE(goHome()); }
    // Runs before the members of FingerPlayer are destroyed, so the program ends while they still
    // exist.
    ~Lobby() { end(); }

    static void askForLogin(ScreenUpdate::State state) {
        GeneralModel::instance().showScreen({.screenName = "init", .state = state});
    }
    /// As soon as a player could.
    void press(const std::string& name) {
        // A failure leaves this method without a tap, but the test that called it goes on.
        ASSERT_TRUE(waitFor(5, [&] { return canPress(name); })) << name;
        finger().tap(name);
    }
};

// --- The choice of a login

TEST(LoginChoice, HasTwoButtonsOrANote) {
    Lobby lobby;
    // Brings a social network along, which is why a second button for connecting is offered.
    // Without one there is only the guest's button.
    ScriptedServices phone;
    lobby.askForLogin(ScreenUpdate::LoggingIn);  // before its art stands
    lobby.wait(2);
    EXPECT_EQ(lobby.seen(), "Please Wait...");
    lobby.askForLogin(ScreenUpdate::LoginChoice);
    // Read without a wait: the words have to change together with the state.
    EXPECT_EQ(lobby.seen(), "Play as Guest Connect");
    lobby.askForLogin(ScreenUpdate::None);  // says nothing about it
    EXPECT_EQ(lobby.seen(), "Play as Guest Connect");
    lobby.press("guest");
    EXPECT_EQ(lobby.seen(), "Please Wait...");
    lobby.wait(3);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    EXPECT_THAT(lobby.seen(), Not(HasSubstr("Guest")));
}

TEST(LoginChoice, WithoutASocialNetworkPlayersAreGuests) {
    Lobby lobby;
    lobby.askForLogin(ScreenUpdate::LoginChoice);
    lobby.wait(1);
    EXPECT_EQ(lobby.seen(), "Play as Guest");
}

/// Its window never answers.
struct MuteNetwork final : SocialNetwork {
    bool isAvailable() const override { return true; }
    // Drops the callback, so neither a success nor a failure ever reaches the login screen.
    void logIn(const std::vector<std::string>&, const Callback<LoginEnd>&) override {}
};

struct LoginWatch : testing::Test, Lobby {
    LoginWatch() {
        // The network has to be in place before the choice is asked for, since its button depends
        // on one being available. The player is already home, as the base classes are constructed
        // first.
        services().socialNetwork = std::make_unique<MuteNetwork>();
        askForLogin(ScreenUpdate::LoginChoice);
    }
    // The seconds count from the tap; the wait for the button comes before them.
    void connect(double seconds) {
        press("fConnect");
        wait(seconds);
    }
};

TEST_F(LoginWatch, NobodyWaitsForEver) {
    // The first time without an answer leads back to the choice with a hint about the connection,
    // the second to an apology and the end of the program.
    connect(ScreenInit::PATIENCE + 1);
    EXPECT_THAT(seen(), HasSubstr("Play as Guest"));
    EXPECT_THAT(seen(), HasSubstr(text("UI_CheckInternet")));
    connect(ScreenInit::PATIENCE + 1);
    EXPECT_THAT(seen(), HasSubstr("Sorry, we have a problem."));
    // The program stays a moment longer so that the apology can be read, and quits within two
    // seconds.
    EXPECT_FALSE(loop().isQuitting());
    wait(2);
    EXPECT_TRUE(loop().isQuitting());
}

/// As a guest they would be somebody else.
TEST_F(LoginWatch, WhoIsConnectedIsNotOfferedAGuestsLogin) {
    connect(5);
    askForLogin(ScreenUpdate::LoggingIn);  // the network has answered, and the service is slow
    // Longer than the patience even when counted from the new state, so neither the old count nor
    // a new one may bring back the guest's button.
    wait(ScreenInit::PATIENCE + 1);
    EXPECT_EQ(seen(), "Please Wait...");
}

/// On a dead connection each try fails a moment after the screen's patience has ended.
TEST_F(LoginWatch, TriesThatFailEndNoGame) {
    // Two such rounds without an answer end the program. Here a failure is reported after each
    // one, and the count begins again, so even three do no harm.
    for (int i = 0; i < 3; ++i) {
        connect(ScreenInit::PATIENCE + 1);
        askForLogin(ScreenUpdate::LoginChoice);
    }
    wait(3);
    EXPECT_FALSE(loop().isQuitting());
    EXPECT_THAT(seen(), HasSubstr("Play as Guest"));
}

/// Its patience would end the game when somebody plays again.
TEST(LoginChoice, WhatIsClosedEndsNothing) {
    // The offset is added to the patience in the second round. With -1 the player leaves one
    // second before it ends; with 1 it has ended, and the program is about to quit but has not
    // done so yet.
    const struct {
        const char* name;
        double waited;  // since the second time without an answer
        void (*leave)();
    } cases[] = {
        {"another player", -1, [] { ui().resetUI(); }},
        {"home", -1, [] { GeneralModel::instance().updateScreen(ScreenState::SCREEN_HOME); }},
        {"home in the last moment", 1, [] { GeneralModel::instance().updateScreen(ScreenState::SCREEN_HOME); }},
        {"looks away", -1, [] { app().setActive(false); }},
        {"types a password in the social network's window", -1,
         [] {
             // Set before the program becomes inactive, so that the loss of focus is already known
             // to come from a window on top.
             ScreenState::isCovered = true;
             app().setActive(false);
         }},
    };
    for (const auto& c : cases) {
        Lobby lobby;
        services().socialNetwork = std::make_unique<MuteNetwork>();
        lobby.askForLogin(ScreenUpdate::LoginChoice);
        for (const double seconds : {ScreenInit::PATIENCE + 1, ScreenInit::PATIENCE + c.waited}) {
            lobby.press("fConnect");
            lobby.wait(seconds);
        }
        c.leave();
        // Far longer than the patience and the moment before quitting, so a timer that was still
        // running would show.
        lobby.wait(60);
        EXPECT_FALSE(loop().isQuitting()) << c.name;
        EXPECT_THAT(lobby.seen(), Not(HasSubstr("Sorry"))) << c.name;
    }
}

// --- One screen after the other

TEST(Screens, OneStandsInThePlaceOfTheOther) {
    Lobby lobby;
    ScreenManager& screens = ScreenManager::i();
    // Keeps the node in memory, so that it can still be asked after the manager has given it up.
    const NodePtr home = screens.homeScreen();
    // Each row starts from the screen that the row before has left. The login only hides home, the
    // game destroys it, and an unknown name leaves the game's holder in sight.
    const struct {
        const char* wish;
        bool isHomeSeen, isHomeKept, isGameSeen;
    } cases[] = {
        {"home", true, true, false},  {"init", false, true, false},     {"home", true, true, false},
        {"game", false, false, true}, {"nonsense", false, false, true},
    };
    for (const auto& c : cases) {
        screens.updateScreen(c.wish);
        EXPECT_EQ(home->isOnStage() && home->isVisible(), c.isHomeSeen) << c.wish;
        EXPECT_EQ(!home->isDestroyed(), c.isHomeKept) << c.wish;
        EXPECT_EQ(screens.gameHolder->isVisible(), c.isGameSeen) << c.wish;
    }
    EXPECT_EQ(screens.currentScreenName(), "");
}

TEST(Screens, AMessageIsSeenWhenItsScreenHasJustClosed) {
    Lobby lobby;
    ScreenManager::i().homeScreen()->closeScreen();
    WindowsManager::i().showToast("news", {"Somebody waits"}, WindowsManager::Where::Screen);
    lobby.wait(2);
    EXPECT_THAT(lobby.seen(), HasSubstr("Somebody waits"));
}

TEST(Screens, MessagesStayInSightWhenAWindowOpens) {
    Lobby lobby;
    lobby.takeBonus();
    // Windows and messages are children of the same holder, which makes their order comparable:
    // the child with the higher index is drawn on top.
    const NodePtr home = WindowsManager::holder(WindowsManager::Where::Screen);
    for (const char* name : {"news", "more"})
        WindowsManager::i().showToast(name, {std::string("Here are ") + name}, WindowsManager::Where::Screen);
    lobby.wait(1);
    openWindow("settings");
    lobby.wait(1);
    EXPECT_GT(home->child("news")->index(), home->child("settings")->index());
    // The second message starts where the first ends or lower, so neither covers the other.
    EXPECT_GE(home->child("more")->y(), home->child("news")->stageBounds().height);
    openPopups().close("settings");
    lobby.wait(0.5);
    // With the window closed, the first message moves down by more than its own height.
    EXPECT_GT(home->child("news")->y(), home->child("news")->stageBounds().height)
        << "below the player's picture again";
}

/// Two parts of the program notice one fault.
TEST(Screens, WordsThatStillShowAreNotSaidAgain) {
    Lobby lobby;
    // The names differ and the words are the same, so the name alone would not reveal the
    // repetition.
    for (const char* name : {"problemWithConnection", "noResponse"})
        WindowsManager::i().showToast(name, {"UI_CheckInternet"}, WindowsManager::Where::Screen);
    const auto& shown = WindowsManager::holder(WindowsManager::Where::Screen)->children();
    EXPECT_EQ(
        std::ranges::count_if(shown, [](const NodePtr& node) { return !!std::dynamic_pointer_cast<Toast>(node); }), 1);
}

TEST(Screens, TheWindowsOfAPlayerGoWithThem) {
    Lobby lobby;
    lobby.wait(2);
    generalView().showGameDarkness(true);
    // Makes sure that both are open before the reset; otherwise the check that they are closed
    // would prove nothing.
    for (const char* name : {"BonusWindow", "loadingRoom"}) EXPECT_TRUE(openPopups().isOpen(name)) << name;
    ui().resetUI();
    for (const char* name : {"BonusWindow", "loadingRoom"}) EXPECT_FALSE(openPopups().isOpen(name)) << name;
}

TEST(Screens, TheDailyBonusIsOfferedAnewAfterAnAbsence) {
    Lobby lobby;
    lobby.wait(2);
    lobby.finger().tap("btnOK");
    lobby.leaveTutorial();
    lobby.wait(2);
    // The window offered later has the same name, so only this pointer can tell whether the old
    // one was closed or merely left standing.
    const auto before = openPopups().find("BonusWindow");
    ASSERT_TRUE(before);
    lobby.lookAway(60);
    lobby.wait(5);
    EXPECT_TRUE(before->isClosed());
    EXPECT_TRUE(openPopups().isOpen("BonusWindow"));
    // The old offer was closed without being collected.
    EXPECT_EQ(lobby.callsTo("collectdailybonus"), 0);
}

// --- What the player wishes for

TEST(Wishes, AnAddressFromOutsideOpensAPageAndNothingElse) {
    const struct {
        const char *sent, *opened;
    } cases[] = {
        {"https://tilvora.test/privacy/", "https://tilvora.test/privacy/en-EN"},
        {"file:///etc/", ""},
        {"mailto:a@b.c?", ""},
        {"$(reboot)", ""},
        {"", ""},
    };
    Lobby lobby;
    // The local variable hides the function of the same name, so the call has to name its
    // namespace. The cast throws if another kind of object stands there.
    auto& outside = dynamic_cast<RecordedOutside&>(tilvora::outside());
    for (const auto& c : cases) {
        // Emptied for each address, so that the first entry belongs to this one. An empty list
        // stands for no page at all, and the language is added to an address that is opened.
        outside.opened.clear();
        const std::string types = std::string("<t><mobile><privacyURL>") + c.sent + "</privacyURL></mobile></t>";
        RoomTypesManager::instance().setRoomTypesXML(*parseXml(types));
        generalView().openPrivacyPolicy();
        EXPECT_EQ(outside.opened.empty() ? "" : outside.opened.front(), c.opened);
    }
}

TEST(Wishes, FriendsAreThoseOfTheSocialNetwork) {
    Lobby lobby;
    lobby.wait(1);  // until the welcome
    ScriptedNetwork& network = ScriptedServices().network;
    const auto wishAll = [] {
        generalView().sendBoostersClick();
        generalView().sendLotteryClick();
        generalView().inviteFriends();
    };
    wishAll();
    lobby.wait(1);
    EXPECT_EQ(network.wishes, "");
    EXPECT_TRUE(openPopups().isOpen("beSocialWindow"));  // they connect first
    // An id is what makes the player count as connected. The same three wishes now reach the
    // network in the order in which they were made, and none from the first attempt is made up
    // for.
    network.id = "7";
    wishAll();
    EXPECT_EQ(network.wishes, "Send boosters Send lottery tickets invite ");
}

}  // namespace
}  // namespace tilvora
