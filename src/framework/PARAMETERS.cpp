/*
 * Holds what differs between the two games in two fixed tables, one for each. `init` notes the
 * game, `game` picks the table at each call, and the getters read from it, so they answer for
 * whichever game was named last. `get_MAX_PLAYERS` alone can answer past the table, for rooms of
 * two.
 */
#include "framework/PARAMETERS.h"

#include <map>

#include "framework/RoomTypesManager.h"

namespace tilvora {

struct PARAMETERS::Game {
    int maxPlayers, autoModeMinutes, winningBoosterCredits, lotteryConsolation;
    const char* logPath;
    std::map<unsigned, const char*> rooms;
};

void PARAMETERS::init(unsigned gameTypeID, const std::string& environment) {
    _gameTypeID = gameTypeID;
    _environment = environment;
}

const PARAMETERS::Game& PARAMETERS::game() const {
    // The values follow the order of the fields: 4 players, 5 minutes, 5 credits, 2 for
    // consolation. Two numbers swapped in the struct would still compile and change their meaning
    // in both tables.
    static const Game TILVORA{4,
                              5,
                              5,
                              2,
                              "/slotPhp/senderror.php",
                              {{7, "rio"},
                               {8, "hong_kong"},
                               {9, "easter_island"},
                               {10, "space"},
                               {11, "holidays"},
                               {12, "practice"},
                               {13, "oneOnOne"},
                               {14, "jokerRush"}}};
    static const Game DOMINOES{3,
                               3,
                               500,
                               200,
                               "/slotPhp/senderror_d.php",
                               {{7, "aquarium"},
                                {8, "paris"},
                                {9, "blitz"},
                                {10, "classic"},
                                {11, "holidays"},
                                {12, "practice"},
                                {13, "oneOnOne"},
                                {14, "jokerRush"}}};
    // An id that is neither game's gets the TILVORA table too.
    return _gameTypeID == GAME_DOMINOES ? DOMINOES : TILVORA;
}

int PARAMETERS::get_MAX_PLAYERS(unsigned catId) const {
    // With GAME_DOMINOES the same category keeps the table's 3.
    const bool isDuel = _gameTypeID == GAME_TILVORA && catId == RoomTypesManager::ONE_ON_ONE_ROOM_CAT_ID;
    return isDuel ? 2 : game().maxPlayers;
}

int PARAMETERS::AUTO_MODE_DURATION() const {
    return game().autoModeMinutes;
}

int PARAMETERS::WINNING_BOOSTER_CREDITS() const {
    return game().winningBoosterCredits;
}

int PARAMETERS::LOTTERY_CONSELATION_AMOUNT() const {
    return game().lotteryConsolation;
}

std::string PARAMETERS::getRoomNameByCatId(unsigned catId) const {
    // The category alone does not name a room: 7 is "rio" in one game and "aquarium" in the other.
    const auto room = game().rooms.find(catId);
    return room == game().rooms.end() ? "rooms" : room->second;
}

std::string PARAMETERS::serverLogURL() const {
    // Begins with a slash, as `Logger` puts it straight behind the host.
    return game().logPath;
}

}  // namespace tilvora
