#pragma once

#include <string>

#include "base/Single.h"

namespace tilvora {

/// What differs between the games that share the generic layers. The document class names the game at the start.
class PARAMETERS : public Single<PARAMETERS> {
public:
    static constexpr unsigned GAME_DOMINOES = 1;
    static constexpr unsigned GAME_TILVORA = 2;
    static constexpr int CAMPAIGN_PLUS_ONE_SHOW_TIME_MINUTES = 60;

    PARAMETERS() : Single("PARAMETERS") {}
    void init(unsigned gameTypeID, const std::string& environment = "");

    unsigned gameTypeID() const { return _gameTypeID; }
    const std::string& environment() const { return _environment; }

    int get_MAX_PLAYERS(unsigned catId = 0) const;
    int AUTO_MODE_DURATION() const;  // minutes
    int WINNING_BOOSTER_CREDITS() const;
    int LOTTERY_CONSELATION_AMOUNT() const;
    /// The room's name in file names, "rooms" for a category without one.
    std::string getRoomNameByCatId(unsigned catId) const;
    /// The path of the error log, below the address that the configuration names.
    std::string serverLogURL() const;

private:
    struct Game;
    const Game& game() const;

    unsigned _gameTypeID = GAME_TILVORA;
    std::string _environment;
};

}  // namespace tilvora
