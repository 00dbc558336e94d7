#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "ui/popups/OpenPopups.h"
#include "ui/popups/Toast.h"
#include "ui/popups/Window.h"

namespace tilvora {

struct CommunityUser;

/// Places windows by name, and has the standard ones of a game. Each name is open once in a place; in the background no
/// window opens.
class WindowsManager : public Owner, public EventSource, public Single<WindowsManager> {
public:
    WindowsManager() : Single("WindowsManager") {}
    static WindowsManager& i() { return instance(); }

    enum class Where {
        Game,    // over the table, under nothing
        Screen,  // whichever is shown
        Stage,   // over all of them
    };
    static NodePtr holder(Where where);
    /// As the screen manager says. None while no screen is shown: then messages stand on the stage.
    NodePtr currentScreen;

    void setupGeneralWindow(Message message, Where where = Where::Game);
    void setupGeneralWindow(const std::shared_ptr<Popup>& window, Where where = Where::Game);
    void showToast(const std::string& name, const Label::Words& words, Where where = Where::Game,
                   double seconds = Toast::SECONDS);
    /// What happens in a game is told each time, also when the same has just been said.
    void showNotice(const std::string& name, const Label::Words& words, double seconds = Toast::SECONDS);
    void closeWindow(const std::string& name) { close(name, Where::Game); }
    void closeGeneralWindow(const std::string& name) { close(name, Where::Stage); }
    void closeFromCurrentScreen(const std::string& name) { close(name, Where::Screen); }
    /// Notes as well.
    void removeAllGameWindows(const std::string& exceptName = "");
    /// Another player comes: nothing that was said or asked stays, or comes later. A missing network concerns them too.
    void forgetPlayer();

    // Before a game.
    void setupWaitingForGameWindow(int minimumPlayers);
    void setupStaringGameWindow(int seconds);
    /// The seconds until then; -1: no game is near.
    static constexpr EventType<int> STARTING_GAME{"startingGame"};
    /// Stands alone while the player waits for others. It closes when the countdown or the game begins.
    void setupOverWaiting(Message message);
    void closeOverWaiting();
    /// Shows what is said before a game, unless a window of `setupOverWaiting` is open. The countdown is always seen,
    /// but not by a player who has not joined: the results tell them.
    void showBeforeGame();
    /// 100 when it is not open.
    int getStartingGameCounterLeftTime() const;
    struct FullRoom {
        std::string title, message;  // keys
        double delayBy = 0;
    };
    /// Another room of the same kind is offered.
    void setupFullRoomWindow(const FullRoom& words);

    // In a game.
    enum class Wrong { Move, Set, Gap };  // no gap between sets that are right by themselves
    void setupInvalidSetWindow(Wrong wrong, const Callback<>& read = {});
    enum class LowMeld { Laid, Refused };  // refused, it has cost tiles
    void setupInvalidInitialWindow(LowMeld meld, const Callback<>& read = {});
    /// Leaving a running game costs it: `leave` is called when the player wants that.
    void askToQuit(const Callback<>& leave);
    /// Closes what was told about the last turn, and drops what is still to be told.
    void closeTurnNotices();
    /// Closes all that a running game says or asks, since it is over.
    void closeTurnWindows();

    void setupPurchaseNotCompletedWindow();
    /// The question goes with home, also when it is still to come.
    void dropPurchaseNotCompleted();
    /// All that is known of a player, in plain words for those who look after the game. Their login name stays secret:
    /// a guest's is made from the device's id.
    void setupInfoWindow(const CommunityUser& player, bool isSelf);

private:
    void close(const std::string& name, Where where);
    void closeBeforeGame();
    /// Behind what the player has opened: settings, a profile, the chat.
    void openBehind(const Message& message);
    void openLater(double seconds, const Message& message);
    void open(const Message& message) { setupGeneralWindow(message); }
    /// First the tiles are seen where they lie, then the words.
    void alertLater(double seconds, const Message& message);
    void alert(const Message& message);
    void openPurchaseNotCompleted();
    void playElsewhere();
    void reopenLastPurchase();
};

}  // namespace tilvora
