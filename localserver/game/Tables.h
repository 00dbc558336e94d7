/*
 * Keeps one table for each room number, made when at first asks for it, while the other methods
 * only look at those that exist.
 */
#pragma once

#include <algorithm>
#include <map>
#include <memory>

#include "localserver/game/GameTable.h"

namespace tilvora::localserver {

/// The tables of all rooms in which somebody has been.
class Tables {
public:
    Tables(const Rooms& rooms, TableHost& host, HouseRules rules)
        : _rooms(rooms), _host(host), _rules(std::move(rules)) {}

    // The reference holds as long as this object does, since tables are neither removed nor
    // replaced.
    GameTable& at(int roomID) {
        auto& table = _tables[roomID];
        if (!table) table = std::make_unique<GameTable>(roomID, _rooms, _host, _rules);
        return *table;
    }
    // Null for a room that has no table yet; unlike at, it makes none.
    const GameTable* find(int roomID) const {
        const auto found = _tables.find(roomID);
        return found == _tables.end() ? nullptr : found->second.get();
    }
    /// Robots leave with the last person.
    bool isAnyGameRunning() const {
        return std::ranges::any_of(_tables, [](const auto& entry) { return entry.second->game.has_value(); });
    }

private:
    const Rooms& _rooms;
    TableHost& _host;
    HouseRules _rules;
    std::map<int, std::unique_ptr<GameTable>> _tables;
};

}  // namespace tilvora::localserver
