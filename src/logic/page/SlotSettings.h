#pragma once

#include <cstdint>
#include <string>

namespace tilvora {

/// What the configuration says of the slot machine beside the tables.
struct SlotSettings {
    std::string activeOnEnvs;                    // "all", or the environments that have one
    int32_t autoOpenSlotAfterTurn = -1;          // the turn of a game after which it opens by itself; below 1: never
    int32_t autoOpenSlotEveryDays = 10;          // at most
    std::string videoSlotURL, videoSlotTestURL;  // know the players' free spins; the second one in test environments

    bool isSlotActive() const;
    const std::string& serviceURL() const;
};
SlotSettings slotSettings();

}  // namespace tilvora
