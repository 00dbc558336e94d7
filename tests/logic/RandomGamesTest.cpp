/*
 * Plays whole games on simulated time between a client and some unruly guests at a local server,
 * with lost messages, broken connections and absences thrown in. One seed feeds both the server's
 * rules and the generator that player and guests share, so a failing run can be started again from
 * its number. In each simulated second the guests act first, then the clock advances, the player's
 * view is checked against the server's books, and only then come new mishaps and deeds. Complaints
 * gather in one text, which ends the run and must be empty for the test to pass, while the diary
 * tells what led there.
 */
#include <gtest/gtest.h>

#include <list>

#include "base/Time.h"
#include "logic/community/CommunityManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/PlayerModelEvent.h"
#include "logic/model/StillInGame.h"
#include "tests/FromOutside.h"
#include "tests/TestClient.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

/// Another person at the table, who comes, plays, cheats and leaves as they like.
class Guest {
public:
    Guest(localserver::Servers& servers, const std::string& name, Random& chance, std::string host)
        : _player(servers.accounts.open({.userName = name, .displayName = name}, "pw")),
          _chance(chance),
          _host(std::move(host)) {}

    // One call is one simulated second. Cheating comes before all else, so it also happens out of
    // turn and before login. Two empty strings are equal, hence the check that the id isn't empty
    // before a turn counts as the guest's own.
    void step() {
        if (_chance.whole(0, 15) == 0) return cheat();
        if (_player.turn() == _player.id && !_player.id.empty()) return _player.say("GetTileFromPool");
        if (_chance.whole(0, 40) == 0) return leave();
        // Numbers without a case are pauses of one step. After step 9 the guest goes back either
        // to 0, logging in anew, or to 4, taking a seat again.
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
    /// As a client does that somebody has changed.
    void cheat() {
        const std::string tile = toText(_chance.whole(-1, 60)) + ",1,";
        switch (_chance.whole(0, 3)) {
            case 0: return _player.say(MethodName::TILES_MOVE, {{"TilesMove", tile + "0,0,0,5,5;"}});
            // 2147483647 is the largest 32-bit signed integer, so adding even one to it unchecked
            // would overflow.
            case 1: return _player.say(MethodName::MELD, {{"TableSets", tile + "2147483647,0;"}});
            case 2:
                return _player.say(
                    MethodName::START_ROBOT,
                    {{"RobotMembershipID", localserver::houseRobots().front().membership}, {"RobotSeatNumber", 2}});
            default:
                return _player.say(MethodName::PUBLISH_TO_CLIENTS_MESSAGE,
                                   {{"EchoMethod", "ChatMessage"}, {"ErrorCode", 2001}, {"NextTurnPlayerID", "1001"}});
        }
    }
    void leave() {
        constexpr const char* WAYS[] = {"LeaveGame", "LeaveTable", "LeaveRoom", "Logout"};
        // Way 4 lies past the end of WAYS and must return before the lookup. Whatever the way, the
        // guest starts again from the login.
        const int way = _chance.whole(0, 4);
        _next = 0;
        if (way == 4) return _player.connect();  // the old connection is lost
        _player.say(WAYS[way]);
    }

    localserver::RawPlayer _player;
    // Belongs to the player, who must outlive the guest. One more draw here shifts all later draws
    // of the run, so old seeds then tell another story.
    Random& _chance;
    std::string _host;
    int _next = 0;  // step on the way to a game
};

/// A player who lays, takes back, melds nonsense, sorts, lets the server play, looks away and loses the network, again
/// and again. They note what they did, and what should not have happened.
class RandomPlayer : public TestClient {
public:
    explicit RandomPlayer(uint64_t seed)
        : TestClient(Options{.rules = {.countdown = 5,
                                       .turnSeconds = 30,
                                       .robotPause = 0.5,
                                       .robots = 2,
                                       .robotWait = 3,
                                       .toldWithResult = 0.25,
                                       .seed = seed}}),
          _chance(seed) {}

    /// Until they have played some games to their ends, or left them.
    void play() {
        // The view and the listeners are in place before the room is entered, so that no question,
        // refusal or result of the first game is missed.
        goHome();
        controllers().game.setView(_wishes);
        for (PlayerModel& seat : models().table.players())
            seat.listen(PlayerModelEvent::MELD_POPUP, this, &RandomPlayer::onRefused);
        models().game.listen(GameModelEvent::STILL_IN_GAME_POPUP, this, &RandomPlayer::onQuestion);
        models().game.listen(GameModelEvent::GAME_END, this, &RandomPlayer::onResults);
        if (!enterRoom(_chance.whole(0, 3) == 0 ? 13 : 1)) return complain("finds no seat");
        // A list never moves its elements, and the guests name the player as the one they follow,
        // so they come after the player has entered.
        std::list<Guest> guests;
        for (int number = _chance.whole(1, 3); number > 0; --number)
            guests.emplace_back(servers, "Guest " + toText(number), _chance, logic().membershipID);
        // Games are counted by the server's account, not by the client. A complaint ends the loop
        // but not the method: the coins and the way home are still checked, so the trouble can
        // hold more than one entry.
        for (int seconds = 0; account().gamesPlayed < 3 && trouble.empty(); ++seconds) {
            if (seconds > 4000) return complain("finds no end");
            for (Guest& guest : guests) guest.step();
            step();
        }
        // Mishaps must end before the last wait, or one still pending could spoil the final count
        // of coins.
        servers.games.forgetMishaps();
        servers.community.endMishaps();
        network().isUnreachable = false;
        wait(30);  // all that is on its way arrives
        countCoins();
        if (!goHome()) return complain("finds no way home");
        wait(30);
        countCoins();
    }

    std::string trouble, diary;

private:
    // The server's own record, against which the client's numbers are measured. It is looked up by
    // membership, so the client must have one by then.
    const localserver::Account& account() const { return *servers.accounts.member(logic().membershipID); }
    void note(const std::string& deed) { diary += toText(static_cast<int>(tilvora::time().now())) + " " + deed + "\n"; }
    void complain(const std::string& what) { trouble += what + "; "; }

    void countCoins() {
        const int coins = models().game.account.userBalance;
        if (account().balance != coins)
            complain("sees " + toText(coins) + " coins in place of " + toText(account().balance));
    }

    // The latest question counts: one of another kind clears the flag.
    void onQuestion(GameModelEvent::Question& question) { _isAsked = question.yesAction == "JOIN_GAME"; }

    /// Whoever doesn't answer them is led home, as by their window.
    void onResults(GameModelEvent::Ended&) {
        constexpr double UNANSWERED = 18;  // seconds
        tilvora::time().restart(UNANSWERED, this, &RandomPlayer::leaveAlone);
    }
    // By now the player may have gone home, wished for another game or joined one; any of these
    // keeps them from being logged out.
    void leaveAlone() {
        if (ScreenState::inGame() && !_isGameWished && !models().table.isSelfInGame()) logic().home.logoutAndReset();
    }

    void step() {
        constexpr int MOST_MESSAGES = 60;  // in a second; laying a whole rack takes a third of them
        const int before = servers.games.heardInAll();
        desktop.clock().advance(1);
        // Exactly 60 messages pass, 61 are a complaint.
        if (servers.games.heardInAll() - before > MOST_MESSAGES) complain("asks without end");
        look();
        // Has to run before lookForAGame, whose fresh wish would otherwise excuse a game that had
        // already begun without one.
        countGames();
        watchForStandstill();
        haveBadLuck();
        lookForAGame();
        if (_chance.whole(0, 60) == 0) logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::Turns);
        if (_chance.whole(0, 120) == 0) logic().autoPlay.stopFindNextTurn();
        if (_chance.whole(0, 9) == 0) models().rack.sortByColor();
        // The deeds below rely on this: they use the player's own seat and play as the one whose
        // turn it is.
        if (models().game.isGameProgressStatus() && models().game.isSelfTurn() && models().table.selfPlayer()) act();
    }

    void lookForAGame() {
        // Zero means that there is no seat to take, either because the player has one or because
        // none is free.
        const int seat = models().table.selfPlayer() ? 0 : models().table.freeSeat();
        const bool isAtHome = !ScreenState::inGame(), isInvited = models().game.isResultOpen || _isAsked;
        // The draw comes last, so it is made only when there is something to join; the player then
        // hesitates about ten seconds on average.
        if (network().isUnreachable || (!isAtHome && !isInvited && seat == 0) || _chance.whole(0, 9) > 0) return;
        // Noted before any of the three ways is taken: countGames then accepts the next game, and
        // leaveAlone lets the player stay.
        _isGameWished = true;
        if (isAtHome) {
            note("enters again");
            enterRoom();
        } else if (isInvited) {
            note("wants another game");
            _isAsked = false;
            // Sent from the view that play() gave to the game controller, so the answer takes the
            // way of a press in the window.
            _wishes.send(GameViewEvent::STILL_IN_GAME_RESULT, {"YES", "JOIN_GAME"});
        } else {
            note("sits down");
            logic().seating.joinTable(seat);
        }
    }

    void look() {
        std::vector<Tile> tiles = models().rack.matrix().tiles();
        std::ranges::copy(models().table.matrix().tiles(), std::back_inserter(tiles));
        // Puts equal tiles side by side, as adjacent_find compares only neighbours.
        std::ranges::sort(tiles);
        // A second later the server's view has put right what crossed on the way.
        const bool isTwice = std::ranges::adjacent_find(tiles) != tiles.end() && tilvora::time().now() > _viewBy;
        // Two looks in a row must find a double: at seconds 10 and 11 it is a complaint, at 10 and
        // 12 it isn't.
        if (std::exchange(_wasTwice, isTwice) && isTwice) complain("sees a tile twice");
        constexpr double SLOWEST_NEWS = 40;  // seconds; a dead connection is noticed after 27, a lost answer after 12
        const bool areCoinsRight = account().balance == models().game.account.userBalance;
        // The time is renewed while the coins agree or the network is away, so only an unbroken
        // disagreement of more than 40 seconds is reported.
        if (areCoinsRight || network().isUnreachable) _coinsRightAt = tilvora::time().now();
        if (tilvora::time().now() > _coinsRightAt + SLOWEST_NEWS) countCoins();
    }

    /// Each game is one that the player has wished for.
    void countGames() {
        int begun = 0;
        // Rooms have counters of their own, so the sum is what shows a new game.
        for (const auto& [name, count] : account().counters) begun += name.starts_with("PlayRoom_") ? count : 0;
        if (begun == std::exchange(_gamesBegun, begun)) return;
        note("plays");
        // A wish is good for one game. If the sum goes from 1 to 2 without a new wish in between,
        // the player was put into a game unasked.
        if (!std::exchange(_isGameWished, false)) complain("is in a game that they did not wish for");
    }

    /// Something goes on, or the player is asked something. Whoever waits for others can go home.
    void watchForStandstill() {
        constexpr int PATIENCE = 100;  // seconds
        const GameModel& game = models().game;
        const PlayerModel* self = models().table.selfPlayer();
        const std::string now = game.gameStatus + ", turn of " + game.nextTurnPlayerID + ", " +
                                toText(static_cast<int>(models().table.matrix().tiles().size())) + " tiles laid";
        const bool isFree = !ScreenState::inGame() || game.isResultOpen || _isAsked || network().isUnreachable;
        // The exchange stands first so that the situation is remembered even while the player is
        // free. Any change of status, turn or number of tiles laid starts the patience anew.
        if (std::exchange(_situation, now) != now || isFree) _changedAt = tilvora::time().now();
        if (tilvora::time().now() - _changedAt < PATIENCE) return;
        // Only a player who is in the game, or whose seat isn't active, counts as stuck. Others
        // merely wait and may leave; since _changedAt stays as it is, they ask again each second
        // until they are out or something changes.
        if (self && (self->playerInGame || !self->playerIsActive)) return complain("is stuck: " + now);
        note("waits no longer");
        _isGameWished = false;
        logic().home.askToLeave();
    }

    void haveBadLuck() {
        if (_chance.whole(0, 40) == 0) haveTrouble();
        if (_chance.whole(0, 60) == 0) {
            note("hears late of their coins");
            // The factor makes a double of the drawn number, as braces refuse to narrow an int
            // that isn't constant.
            servers.community.mishap("playerInfo", {.delay = 1.0 * _chance.whole(0, 8)});
            CommunityManager::instance().self.activateSelfUserProcess(true);
        }
        // Stands before the new draw, so an outage that begins in this second isn't ended at once.
        if (network().isUnreachable && tilvora::time().now() > _reachableAgain) network().isUnreachable = false;
        if (_chance.whole(0, 60) == 0) {
            const bool isHeard = _chance.whole(0, 2) > 0;
            note(isHeard ? "loses the connection" : "loses the connection without a word");
            // In one case of three the connection only falls silent, and the client has to find
            // out by itself.
            isHeard ? network().breakAll() : network().silenceAll();
            network().isUnreachable = _chance.whole(0, 2) == 0;
            _reachableAgain = tilvora::time().now() + _chance.whole(1, 40);
            if (ScreenState::inGame() && _chance.whole(0, 2) == 0) {
                note("goes home without a connection");
                logic().home.goingHome1();
            }
        }
        if (_chance.whole(0, 60) == 0) {
            const int seconds = _chance.whole(0, 3) == 0 ? _chance.whole(100, 300) : _chance.whole(1, 40);
            note("looks away for " + toText(seconds));
            lookAway(seconds);
            // An absence can last 300 seconds, beyond both the patience of 100 and the 40 allowed
            // for coins, so both start afresh. Doubled tiles are excused for four seconds more.
            _changedAt = tilvora::time().now();
            _viewBy = tilvora::time().now() + 4;
            _coinsRightAt = tilvora::time().now();
        }
    }

    /// The next message of some kind gets no answer, a refusal or a broken connection.
    void haveTrouble() {
        using namespace MethodName;
        constexpr std::string_view METHODS[] = {LOGIN,      JOIN_ROOM,   GET_TABLE_VIEW,     JOIN_TABLE,
                                                JOIN_GAME,  TILES_MOVE,  GET_TILE_FROM_POOL, MELD,
                                                LEAVE_ROOM, LEAVE_TABLE, FIND_NEXT_TURN,     LOGOUT};
        constexpr int CODES[] = {Refusal::NotAllowed, Refusal::NoSession, Refusal::ConnectAgain903,
                                 Refusal::NoSeat,     Refusal::NoTable,   Refusal::NoGameToJoin,
                                 Refusal::OutOfStep,  Refusal::FriendGone};
        const std::string method(METHODS[_chance.whole(0, std::size(METHODS) - 1)]);
        // The code is drawn even when the kind has no use for it, so each trouble takes the same
        // number of draws.
        const int code = CODES[_chance.whole(0, std::size(CODES) - 1)], kind = _chance.whole(0, 2);
        if (kind == 0) servers.games.ignoreNext(method);
        if (kind == 1) servers.games.dropAt(method);
        if (kind == 2) servers.games.refuseNext(method, code);
        // The diary gives the time when the mishap was prepared; it strikes when the method is
        // next called, perhaps much later.
        note(method + (kind == 0 ? " is lost" : kind == 1 ? " breaks the connection" : " is refused: " + toText(code)));
    }

    // Half of the calls take a proper turn. A premature meld is rare: one in ten times one in
    // five, or one in fifty.
    void act() {
        switch (_chance.whole(0, 9)) {
            case 0: return layAnywhere();
            case 1: return logic().actions.undo();
            case 2: return _chance.whole(0, 4) == 0 ? logic().actions.meld() : void();
            case 3: return;
            case 4: return layLittle();
            default: takeTurn();
        }
    }

    /// Also when it is too little for a first meld, of which the player would be warned unless it counts as made.
    void layLittle() {
        // With a tile already laid this turn, the meld would no longer consist of these sets
        // alone.
        if (!models().rack.matrix().noTileRemoved()) return;
        const auto laid = laySets(models().table.matrix(), models().rack.matrix().tiles(), true);
        if (!laid) return;
        for (const Move& move : movesTo(*laid)) controllers().table.play(move);
        logic().actions.meld();
    }
    void onRefused(PlayerModelEvent::MeldRefused& refusal) {
        // All seats report here, so refusals of others are sorted out first. The server finds the
        // first meld too low while the client already counts it as made, and that is the
        // contradiction.
        if (refusal.isSelfTurn && refusal.code == Refusal::MeldTooLow && models().table.selfPlayer()->hasMelded)
            complain("would not have been warned of too low a meld");
    }

    void layAnywhere() {
        std::vector<Move> moves;
        // Drawn without a look at the table, so the cell may be occupied.
        const Cell to{_chance.whole(0, 21), _chance.whole(0, 7)};
        models().rack.matrix().forEach(
            [&](Tile tile, Cell from) { moves.push_back({{{tile.value, tile.deck, RACK_TO_TABLE, from, to}}, {}}); });
        // The check for an empty rack comes first, since size() - 1 would wrap around to a huge
        // number.
        if (!moves.empty()) controllers().table.play(moves[static_cast<size_t>(_chance.whole(0, moves.size() - 1))]);
    }

    Random _chance;
    bool _wasTwice = false, _isAsked = false;
    bool _isGameWished = true;
    int _gamesBegun = 0;
    std::string _situation;
    // The first watch sets it, because the text built there never equals the empty _situation.
    double _changedAt = 0;
    double _coinsRightAt = tilvora::time().now();
    double _reachableAgain = 0, _viewBy = 0;  // a new view of the table has come after an absence
    struct : EventSource {
    } _wishes;
};

/// GAMES=200 plays that many, SEED=16 begins with that one; a few are enough for every day.
TEST(RandomGamesTest, NoTileIsDoubledNoCoinIsLostAndNobodyIsStuck) {
    const int first = fromOutside("SEED", 1), games = fromOutside("GAMES", 2);
    for (int seed = first; seed < first + games; ++seed) {
        // A new player for each seed keeps the games apart, so a failing one can be played alone.
        // SEED=16 with GAMES=3 plays 16, 17 and 18.
        RandomPlayer player(static_cast<uint64_t>(seed));
        player.play();
        EXPECT_EQ(player.trouble, "") << "SEED=" << seed << "\n" << player.diary;
    }
}

}  // namespace
}  // namespace tilvora
