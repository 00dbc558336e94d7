#include <iterator>
#include <vector>

#include "base/Clock.h"
#include "base/Platform.h"
#include "base/TextTools.h"
#include "benchmarks/Figure.h"
#include "localserver/Accounts.h"
#include "localserver/Rooms.h"
#include "localserver/game/GameTable.h"
#include "localserver/game/Ledger.h"

using namespace tilvora;
using namespace tilvora::localserver;

namespace {

/// How people play whom nothing escapes that lies in their racks. They see where every second tile fits on the table,
/// or all of them, or also what the sets there could become.
constexpr RobotLevel WEAK{.adding = 0.5}, FAIR{.adding = 0.95, .attention = 0.15},
    STRONG{.adding = 1, .attention = 0.8};

/// The same people play together, or one alone with robots, six games each evening for a month.
class Month : public TableHost {
public:
    Month(std::vector<RobotLevel> people, int category) : _people(std::move(people)), _category(category) {
        for (size_t i = 0; i < _people.size(); ++i)
            _accounts.open({.userName = toText(static_cast<int>(i)), .balance = 1'000'000}, "");
    }

    /// What the first of them wins, in percent.
    double won() {
        constexpr int GAMES = 30 * 6;
        for (int i = 0; i < GAMES; ++i) play();
        return 100. * _accounts.all().begin()->second.gamesWon / GAMES;
    }

    void tellAll(int, const std::function<ServerMessage(const std::string&)>&) override {}
    Terms onGameStarted(int roomID, const std::vector<std::string>& players, int robots) override {
        return {_ledger.onGameStarted(roomType(_category), players, robots), _rooms.find(roomID)->turnSeconds};
    }
    void onGameEnded(int, const std::vector<std::string>& places) override {
        _ledger.onGameEnded(roomType(_category), places);
    }
    void onGameLeft(int, const std::string& player) override { _ledger.onGameLeft(roomType(_category), player); }
    bool canPlay(int, const std::string&) override { return true; }
    void onRobotPlays(int, const std::string&) override {}
    std::string robot(int number) override { return toText(number); }
    bool isCompanyHere() override { return false; }
    void note(int, const std::string&, const std::string&) override {}

private:
    void play() {
        const HouseRules rules{.countdown = 1, .robotPause = 0, .robots = 2, .seed = ++_seed};
        GameTable table(_rooms.open(_category).id, _rooms, *this, rules);
        int seat = 0;
        for (const auto& [id, account] : _accounts.all())
            table.sit({.playerID = toText(id), .membership = account.membershipID}, ++seat);
        for (const auto& [id, account] : _accounts.all()) {
            table.joinGame(toText(id));
            if (seat-- == static_cast<int>(_people.size())) _platform.clock().advance(1);  // robots join the first one
        }
        while (!table.game) _platform.clock().advance(1);
        while (table.game) {
            const std::string player = table.game->current().id;
            const auto account = _accounts.all().find(toInt(player));
            if (account == _accounts.all().end()) {
                _platform.clock().advance(0);
                continue;
            }
            const auto person = static_cast<size_t>(std::distance(_accounts.all().begin(), account));
            const RobotTurn turn = table.robots.think(_people[person]);
            const bool hasLaid = !turn.steps.empty() &&
                                 table.turns.meld(player, join(turn.table.getMatrixAsSets(), ""), "") == Refusal::None;
            if (!hasLaid) table.turns.getTile(player, "");
        }
    }

    std::vector<RobotLevel> _people;
    int _category;
    ScriptedPlatform _platform;
    Accounts _accounts;
    Rooms _rooms;
    Ledger _ledger{_accounts};
    uint64_t _seed = 0;
};

}  // namespace

/// About a third is fair against two robots.
FIGURE(month_won_weak, "%") {
    return Month({WEAK}, ORDINARY_ROOMS).won();
}
FIGURE(month_won_fair, "%") {
    return Month({FAIR}, ORDINARY_ROOMS).won();
}
FIGURE(month_won_strong, "%") {
    return Month({STRONG}, ORDINARY_ROOMS).won();
}
/// With a friend who plays better.
FIGURE(month_won_weaker_friend, "%") {
    return Month({WEAK, FAIR}, ORDINARY_ROOMS).won();
}
