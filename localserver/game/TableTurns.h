#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Owner.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/MethodObject.h"
#include "framework/protocol/Refusal.h"
#include "logic/rules/Dealer.h"

namespace tilvora::localserver {

class GameTable;

/// The turns of the running game: their clock, and what a player may do in one.
class TableTurns : public Owner {
public:
    explicit TableTurns(GameTable& table) : _table(table) {}

    void begin();
    int secondsLeft() const;

    // What a player does. Unless it is refused, everybody at the table hears of it.
    Refusal moveTile(const std::string& playerID, const std::string& moves);
    Refusal getTile(const std::string& playerID, const std::string& rack);
    Refusal meld(const std::string& playerID, const std::string& sets, const std::string& rack);
    Refusal reshuffle(const std::string& playerID);
    /// The messages that play this player's turn; none when it is another's.
    std::vector<MethodObject> findNextTurn(const std::string& playerID);

    using Write = std::function<void(ServerMessage&, const std::string& viewerID)>;
    /// Ends the turn, and perhaps the game. Everybody hears it under that name, with the next turn or the result.
    void finish(std::string_view methodName, const Write& write = [](ServerMessage&, const std::string&) {});

private:
    bool isTurnOf(const std::string& playerID) const;
    void onTime();
    void throwOut(const std::string& playerID);
    void refuseMeld(const std::string& playerID, Refusal refusal);

    GameTable& _table;
    double _end = 0;  // of the turn, on the platform's clock
};

}  // namespace tilvora::localserver
