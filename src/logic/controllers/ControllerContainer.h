#pragma once

#include <map>
#include <string>

#include "base/Single.h"
#include "logic/controllers/GameController.h"
#include "logic/controllers/PaidHelp.h"
#include "logic/controllers/PlayerController.h"
#include "logic/controllers/RackController.h"
#include "logic/controllers/TableController.h"

namespace tilvora {

/// The controllers of the game screen: what a player's wish means. Views know them and the models, nothing else of the
/// logic.
class ControllerContainer : public Single<ControllerContainer> {
public:
    ControllerContainer() : Single("ControllerContainer") {}

    RackController rack;
    TableController table;
    GameController game;
    PaidHelp help;
    /// One for each seat, made when it is first asked for.
    PlayerController& getPlayerControllerByID(const std::string& id) {
        return _players.try_emplace(id, id).first->second;
    }

private:
    std::map<std::string, PlayerController> _players;
};

inline ControllerContainer& controllers() {
    return ControllerContainer::instance();
}

}  // namespace tilvora
