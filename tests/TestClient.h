#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/App.h"
#include "base/Clock.h"
#include "base/MemoryNetwork.h"
#include "device/Desktop.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "framework/resources/ResourceEvent.h"
#include "localserver/Servers.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/community/CommunityManager.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/controllers/GeneralController.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/interface/WindowEvents.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/Dealer.h"
#include "logic/session/BasicSessionManager.h"
#include "logic/start/LogicDC.h"

namespace tilvora {

/// One move for each tile that `wished` has on the table and that still stands on the rack.
inline std::vector<Move> movesTo(const Matrix& wished) {
    std::vector<Move> moves;
    wished.forEach([&](Tile tile, Cell cell) {
        if (models().table.matrix().getFrom(cell) == tile) return;
        models().rack.matrix().forEach([&](Tile other, Cell source) {
            if (other == tile) moves.push_back({{{tile.value, tile.deck, RACK_TO_TABLE, source, cell}}, {}});
        });
    });
    return moves;
}

/// The game without its pictures: the real shell and its logic, with both servers beside it. Each piece takes 50 ms on
/// the way from one to the other.
///
///     TestClient client;
///     ASSERT_TRUE(client.enterRoom());   // starts and logs in first
///     ASSERT_TRUE(client.beginGame());
///     client.playTurns(3);
///     client.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"home"});
///     EXPECT_EQ(client.wait(3), "home ");
class TestClient : public Owner {
public:
    struct Options {
        double delay = 0.05;  // seconds
        localserver::HouseRules rules = {.countdown = 5, .robotPause = 1, .robots = 2, .seed = 7};
        PlatformOptions platform = {};
        double width = 1280, height = 720;
    };
    TestClient() : TestClient(Options{}) {}
    explicit TestClient(const Options& options)
        : desktop({options.width, options.height}, options.platform), servers(options.rules) {
        network().latency = options.delay;
    }
    ~TestClient() { end(); }

    /// From nothing, or after `end`; the device and the servers remember.
    void start() {
        GeneralModel& general = GeneralModel::instance();
        general.listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &TestClient::onScreen);
        general.listen(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE, this, &TestClient::onHome);
        general.listen(GeneralModelEvent::TYPE_WINDOW_UPDATE, this, &TestClient::onWindow);
        BasicSessionManager::instance().listen(ResourceEvent::USER_DATA_LOADED, this, &TestClient::onUser);
        GeneralController::instance().setView(view);
        _game = makeGame();
        running = this;
    }
    void end() {
        running = nullptr;
        _game.reset();
        Singles::takeDown();
        ScreenState::reset();
        road.clear();
    }

    // Where the player is. Each of these starts from wherever that is, and answers whether it got there.

    /// As a guest, unless the social network knows the player.
    bool goHome() {
        if (!_game) start();
        if (ScreenState::inGame()) logic().home.goingHome1();
        return waitFor(30, [] {
            comeAsGuest();
            return ScreenState::atHome();
        });
    }
    /// Where a social network could know the player, the program asks.
    static void comeAsGuest() {
        if (ScreenState::currentScreen() == "init") BasicSessionManager::instance().restLogin();
    }
    /// At a table of that category, with a seat.
    bool enterRoom(int category = 1) {
        if (!goHome()) return false;
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"rooms", category});
        return waitFor(30, [] { return ScreenState::inGame() && models().table.isSelfPlayer(); });
    }
    /// At a table where the next game is counted down.
    bool awaitCountdown() {
        return enterRoom() && waitFor(20, [] { return models().game.isGamePendingStatus(); });
    }
    bool beginGame() {
        return waitFor(60, [] { return models().game.isGameProgressStatus() && models().table.selfPlayer(); });
    }

    /// Without a network until the player is at home; the game that they were in runs on.
    bool loseTheGame() {
        network().isUnreachable = true;
        network().breakAll();
        const bool isHome = waitFor(60, ScreenState::atHome);
        network().isUnreachable = false;
        return isHome;
    }

    /// Lays what the rack gives, or draws; false when it is not the player's turn.
    static bool takeTurn() {
        const PlayerModel* self = models().table.selfPlayer();
        if (!self || !models().game.isSelfTurn() || !models().rack.matrix().noTileRemoved()) return false;
        const auto laid = laySets(models().table.matrix(), models().rack.matrix().tiles(), self->hasMelded);
        if (!laid) {
            logic().actions.getTileFromPool();
            return true;
        }
        for (const Move& move : movesTo(*laid)) controllers().table.play(move);
        logic().actions.meld();
        return true;
    }
    /// That many of the player's own, or fewer when the game ends before; answers how many.
    int playTurns(int most) {
        int turns = 0;
        for (int seconds = 0; seconds < 3000 && turns < most && models().game.isGameProgressStatus(); ++seconds) {
            desktop.clock().advance(1);
            turns += takeTurn();
        }
        return turns;
    }

    /// What happens to the player in that time: "user " for a login, "home ", "game ", "init2 " for the choice of a
    /// login, "tooltip:UI_Reloaded ".
    std::string wait(double seconds) {
        road.clear();
        desktop.clock().advance(seconds);
        return road;
    }
    bool waitFor(double seconds, const std::function<bool()>& isDone) {
        for (double left = seconds; left > 0 && !isDone(); left -= 0.1) desktop.clock().advance(0.1);
        return isDone();
    }
    /// As if a screen had reported it.
    template <class Payload>
    void wish(const EventType<Payload>& type, Payload payload) {
        view.send(type, std::move(payload));
    }
    void wish(const EventType<>& type) { view.send(type); }
    void lookAway(double seconds) {
        app().setActive(false);
        desktop.clock().advance(seconds);
        app().setActive(true);
    }

    MemoryNetwork& network() const { return desktop.platform.network(); }
    /// The player's, as the community service keeps it.
    const localserver::Account& account() const {
        return *servers.accounts.withID(toInt(CommunityManager::instance().userID));
    }
    int callsTo(std::string_view path) const {
        int calls = 0;
        for (const HttpRequest& call : servers.community.heard()) calls += call.address.find(path) != std::string::npos;
        return calls;
    }
    /// What the game server has heard of that name.
    int messages(std::string_view methodName) const {
        int count = 0;
        for (const MethodObject& message : servers.games.heard()) count += message.methodName == methodName;
        return count;
    }

    ScriptedDesktop desktop;
    localserver::Servers servers;
    std::string road;
    static inline const TestClient* running = nullptr;  // one at a time; a failure tells where its player is
    struct : EventSource {
    } view;

protected:
    /// The program; the interface's root of this one only notes.
    virtual std::shared_ptr<void> makeGame() { return std::make_shared<Game>(*this); }

private:
    class Game final : public LogicDC, public UiRoot {
    public:
        explicit Game(TestClient& client) : _client(client) { doTheRestOfInit(); }

    private:
        void loadUI() override {}
        void initConfig() override { uiReadyAddToStage(); }
        void showProblem(const std::string& text) override { _client.road += text + " "; }
        void showRoom(bool /*isShown*/) override { _client.road += "game "; }

        TestClient& _client;
    };

    void onUser() { road += "user "; }
    void onScreen(GeneralModelEvent::ScreenUpdate& update) {
        road += update.screenName + (update.state > 0 ? std::to_string(update.state) : "") + " ";
    }
    void onHome() {
        if (!road.ends_with("home ")) road += "home ";  // else it is only looked at once more
    }
    void onWindow(GeneralModelEvent::WindowUpdate& window) {
        if (window.windowType == "dailyBonus") return;  // comes by itself at home, whatever is tested
        const std::string& text = window.windowInfo.text;
        road += window.windowType + (text.empty() ? "" : ":" + text) + " ";
    }

    std::shared_ptr<void> _game;
};

}  // namespace tilvora
