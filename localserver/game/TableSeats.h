#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

namespace tilvora::localserver {

struct Seat {
    std::string playerID, membership;
    bool isRobot = false;
    bool hasJoined = false;  // the next game
    bool isAwaited = false;  // has just played, and has not said yet whether to play on
    std::string buyer;       // of a robot: the membership of who has paid for it
    bool hasPlayed = false;  // the robot has been in a game since

    /// To a person who looks for a seat.
    bool givesWay() const { return isRobot && buyer.empty(); }
};

/// Who sits where at one table. Seats are counted from 1.
class TableSeats {
public:
    static constexpr int COUNT = 4;

    Seat* at(int number) {
        auto* seat = number >= 1 && number <= COUNT ? &_seats[static_cast<size_t>(number - 1)] : nullptr;
        return seat && *seat ? &**seat : nullptr;
    }
    const Seat* at(int number) const { return const_cast<TableSeats*>(this)->at(number); }
    /// 0: none.
    int numberOf(std::string_view playerID) const {
        for (int number = 1; number <= COUNT; ++number) {
            if (const Seat* seat = at(number); seat && seat->playerID == playerID) return number;
        }
        return 0;
    }
    Seat* find(std::string_view playerID) { return at(numberOf(playerID)); }

    /// The seat must be free.
    void take(int number, const Seat& who) { _seats[static_cast<size_t>(number - 1)] = who; }
    /// Robots that the player has paid for stay as any others.
    void free(std::string_view playerID) {
        const int number = numberOf(playerID);
        if (number == 0) return;
        const Seat left = *std::exchange(_seats[static_cast<size_t>(number - 1)], std::nullopt);
        for (std::optional<Seat>& seat : _seats) {
            if (seat && seat->buyer == left.membership) seat->buyer.clear();
        }
    }

    template <class Test>
    int count(Test test) const {
        return static_cast<int>(
            std::ranges::count_if(_seats, [&](const auto& seat) { return seat && std::invoke(test, *seat); }));
    }
    int taken() const {
        return count([](const Seat&) { return true; });
    }
    int awaited() const { return count(&Seat::isAwaited); }
    /// People who have joined the next game.
    int waiting() const {
        return count([](const Seat& seat) { return seat.hasJoined && !seat.isRobot; });
    }
    /// By people, and by robots that somebody has paid for.
    int kept() const {
        return count([](const Seat& seat) { return !seat.givesWay(); });
    }
    int people() const {
        return count([](const Seat& seat) { return !seat.isRobot; });
    }

private:
    std::array<std::optional<Seat>, COUNT> _seats;
};

}  // namespace tilvora::localserver
