#pragma once

#include <optional>
#include <string>

#include "base/Events.h"
#include "device/Node.h"

namespace tilvora {

/// How the slot machine begins.
struct SlotRecord {
    bool isAutoOpen = false;    // nobody has pressed anything for it
    bool isGenealMute = false;  // the player's last choice at the machine
};

/// What the machine is told of the player's games. Only what has changed is there.
struct SlotStatistics {
    std::optional<std::string> location, roomType;
    std::optional<int> gameRound;  // the player's turns in the running game, -1 when they only watch
    std::optional<int> playedGames;
};

/// What the slot machine says to its manager.
namespace VideoSlotEvent {
inline constexpr EventType<> OPEN{"open"};
struct Closed {
    int freeSpinsCounter = 0;
};
inline constexpr EventType<Closed> CLOSE{"close"};
inline constexpr EventType<> NO_CREDITS{"spin_no_credits"};
/// A spin costs coins.
struct Charge {
    int chargeBy = 0;
    bool forceFlicker = false;
    double delayBy = 0;  // seconds until the coins are seen to go
};
inline constexpr EventType<Charge> CHARGE{"Charge_Credits"};
/// What the player has after a spin.
struct Balance {
    int userBalance = 0, lotteryAmountAdded = 0, boosterAmountAdded = 0;
    bool forceFlicker = false;
    double delayBy = 0;  // seconds until it is shown
};
inline constexpr EventType<Balance> WON_SLOT{"Won_Slot"};
inline constexpr EventType<Balance> UPDATE{"Slot_Update"};
struct Sound {
    bool isMuted = false;
};
inline constexpr EventType<Sound> SOUND_CHANGE{"Sound_Change"};
}  // namespace VideoSlotEvent

/// A slot machine, as a module brings it. It sends the events above.
class VideoSlotPart : public Node, public EventSource {
public:
    virtual void updateGeneralData(const SlotRecord& record) = 0;
    virtual void updateStatsData(const SlotStatistics& statistics) = 0;
    virtual void updateSound(bool isOn) = 0;
};

}  // namespace tilvora
