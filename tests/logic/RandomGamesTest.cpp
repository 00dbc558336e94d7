#include <gtest/gtest.h>

#include <cstdlib>

#include "base/Time.h"
#include "logic/model/StillInGame.h"
#include "tests/TestClient.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

/// Another person at the table, who comes, plays and leaves as they like.
class Guest {
public:
    Guest(localserver::Servers& servers, Random& chance, std::string host)
        : _player(servers.accounts.open({.userName = "guest", .displayName = "Guest"}, "pw")),
          _chance(chance),
          _host(std::move(host)) {}

    void step() {
        if (_player.turn() == _player.id && !_player.id.empty()) return _player.say("GetTileFromPool");
        if (_chance.whole(0, 40) == 0) return leave();
        switch (_next++) {
            case 0: return _player.login();
            case 1: return _player.say("JoinRoom", {{"FollowPlayerMembershipID", _host}});
            case 3: return _player.say("GetTableView");
            case 4: return _player.say("JoinTable", {{"SeatNumber", _chance.whole(1, 4)}});
            case 5: return _player.say("JoinGame");
            case 9: _next = _chance.whole(0, 1) * 4;
        }
    }

private:
    void leave() {
        constexpr const char* WAYS[] = {"LeaveGame", "LeaveTable", "LeaveRoom", "Logout"};
        const int way = _chance.whole(0, 4);
        _next = 0;
        if (way == 4) return _player.connect();  // the old connection is lost
        _player.say(WAYS[way]);
    }

    localserver::RawPlayer _player;
    Random& _chance;
    std::string _host;
    int _next = 0;  // step on the way to a game
};

/// A player who lays, takes back, melds nonsense, sorts, lets the server play, looks away and loses the network, again
/// and again. They note what they did, and what should not have happened.
class RandomPlayer : public TestClient {
public:
    explicit RandomPlayer(uint64_t seed)
        : TestClient(Options{
              .rules =
                  {.countdown = 5, .turnSeconds = 30, .robotPause = 0.5, .robots = 2, .robotWait = 3, .seed = seed}}),
          _chance(seed) {}

    /// Until they have played some games to their ends, or left them.
    void play() {
        goHome();
        controllers().game.setView(_wishes);
        models().game.listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &RandomPlayer::onQuestion);
        if (!enterRoom(_chance.whole(0, 3) == 0 ? 13 : 1)) return complain("finds no seat");
        Guest guest(servers, _chance, logic().membershipID);
        for (int seconds = 0; account().gamesPlayed < 3 && trouble.empty(); ++seconds) {
            if (seconds > 4000) return complain("finds no end");
            guest.step();
            step();
        }
        network().isUnreachable = false;
        wait(30);  // all that is on its way arrives
        if (!goHome()) return complain("finds no way home");
        wait(30);
        const int coins = models().game.account.userBalance;
        if (account().balance != coins) {
            complain("sees " + toText(coins) + " coins in place of " + toText(account().balance));
        }
    }

    std::string trouble, diary;

private:
    const localserver::Account& account() const { return *servers.accounts.member(logic().membershipID); }
    void note(const std::string& deed) { diary += toText(static_cast<int>(tilvora::time().now())) + " " + deed + "\n"; }
    void complain(const std::string& what) { trouble += what + "; "; }

    void onQuestion(GameModelEvent::Question& question) { _isAsked = question.yesAction == "JOIN_GAME"; }

    void step() {
        constexpr int MOST_MESSAGES = 60;  // in a second; laying a whole rack takes a third of them
        const int before = servers.games.heardInAll();
        desktop.clock().advance(1);
        if (servers.games.heardInAll() - before > MOST_MESSAGES) complain("asks without end");
        look();
        haveBadLuck();
        if (!ScreenState::inGame() && !network().isUnreachable && _chance.whole(0, 5) == 0) {
            note("enters again");
            enterRoom();
        }
        if ((models().game.isResultOpen || _isAsked) && _chance.whole(0, 9) == 0) {
            _isAsked = false;
            _wishes.send(GameViewEvent::STILL_IN_GAME_RESULT, {"YES", "JOIN_GAME"});
        }
        if (_chance.whole(0, 60) == 0) logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::Turns);
        if (_chance.whole(0, 120) == 0) logic().autoPlay.stopFindNextTurn();
        if (_chance.whole(0, 9) == 0) models().rack.sortByColor();
        if (models().game.isGameProgressStatus() && models().game.isSelfTurn() && models().table.selfPlayer()) act();
    }

    void look() {
        std::vector<Tile> tiles = models().rack.matrix().tiles();
        std::ranges::copy(models().table.matrix().tiles(), std::back_inserter(tiles));
        std::ranges::sort(tiles);
        // A second later the server's view has put right what crossed on the way.
        const bool isTwice = std::ranges::adjacent_find(tiles) != tiles.end() && tilvora::time().now() > _viewBy;
        if (std::exchange(_wasTwice, isTwice) && isTwice) complain("sees a tile twice");
    }

    void haveBadLuck() {
        if (network().isUnreachable && tilvora::time().now() > _reachableAgain) network().isUnreachable = false;
        if (_chance.whole(0, 60) == 0) {
            note("loses the connection");
            network().breakAll();
            network().isUnreachable = _chance.whole(0, 2) == 0;
            _reachableAgain = tilvora::time().now() + _chance.whole(1, 12);
            if (ScreenState::inGame() && _chance.whole(0, 2) == 0) {
                note("goes home without a connection");
                logic().home.goingHome1();
            }
        }
        if (_chance.whole(0, 60) == 0) {
            const int seconds = _chance.whole(0, 3) == 0 ? _chance.whole(100, 300) : _chance.whole(1, 40);
            note("looks away for " + toText(seconds));
            lookAway(seconds);
            _viewBy = tilvora::time().now() + 4;
        }
    }

    void act() {
        switch (_chance.whole(0, 9)) {
            case 0: return layAnywhere();
            case 1: return logic().actions.undo();
            case 2: return _chance.whole(0, 4) == 0 ? logic().actions.meld() : void();
            case 3: return;
            default: takeTurn();
        }
    }

    void layAnywhere() {
        std::vector<Move> moves;
        const Cell to{_chance.whole(0, 21), _chance.whole(0, 7)};
        models().rack.matrix().forEach([&](Tile tile, Cell from) {
            moves.push_back({{{tile.value, tile.deck, RACK_TO_TABLE, from, to}}, {}});
        });
        if (!moves.empty()) controllers().table.play(moves[static_cast<size_t>(_chance.whole(0, moves.size() - 1))]);
    }

    Random _chance;
    bool _wasTwice = false, _isAsked = false;
    double _reachableAgain = 0, _viewBy = 0;  // a new view of the table has come after an absence
    struct : EventSource {
    } _wishes;
};

/// GAMES=200 plays that many, SEED=16 begins with that one; a few are enough for every day.
TEST(RandomGamesTest, NoTileIsDoubledNoCoinIsLostAndNobodyAsksWithoutEnd) {
    const auto wish = [](const char* name, int usual) {
        const char* text = std::getenv(name);
        return text ? std::atoi(text) : usual;
    };
    const int first = wish("SEED", 1), games = wish("GAMES", 2);
    for (int seed = first; seed < first + games; ++seed) {
        RandomPlayer player(static_cast<uint64_t>(seed));
        player.play();
        EXPECT_EQ(player.trouble, "") << "SEED=" << seed << "\n" << player.diary;
    }
}

}  // namespace
}  // namespace tilvora
