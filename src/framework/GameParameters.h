#pragma once

#include <string>

#include "base/Single.h"

namespace tilvora {

/// What differs between the games that share the generic layers. `Tilvora` names the game at the start.
class GameParameters : public Single<GameParameters> {
public:
    static constexpr unsigned GAME_DOMINOES = 1;
    static constexpr unsigned GAME_TILVORA = 2;
    static constexpr int CAMPAIGN_PLUS_ONE_SHOW_TIME_MINUTES = 60;

    GameParameters() : Single("GameParameters") {}
    void init(unsigned gameTypeID, const std::string& environment = "");

    unsigned gameTypeID() const { return _gameTypeID; }
    const std::string& environment() const { return _environment; }

    int maxPlayers(unsigned catId = 0) const;
    int autoModeMinutes() const;  // minutes
    int winningBoosterCoins() const;
    int lotteryConsolationCoins() const;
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
