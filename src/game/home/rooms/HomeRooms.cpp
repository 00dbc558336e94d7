/*
 * Chooses the rooms that home offers and works out where their tiles stand. Both lists of rooms
 * come from allRoomsFor and are cut at the same limit, so what one leaves out the other can name.
 * widthOfTile and placesOfTiles share the same gap and need the same ratio, or a full row will not
 * fill its length.
 */
#include "game/home/rooms/HomeRooms.h"

#include <algorithm>

namespace tilvora {

namespace {

constexpr size_t MOST = 6, IN_A_ROW = 3;
constexpr int LAST_BEGINNERS_SKILL = 2;

/// Between two tiles, in widths of one.
double gap(double ratio) {
    return ratio <= 1.5 ? 0.01 : ratio > 1.9 ? 0.37 : 0.2;
}

std::vector<RoomType> allRoomsFor(const RoomTypesManager::Rooms& catalogue, int skill) {
    std::vector<RoomType> rooms;
    for (const auto& room : catalogue) {
        if (room->category() > 0) rooms.push_back(*room);
    }
    // Only a practice room at the very front is dropped here; a later one stays unless the next
    // step removes it.
    if (!rooms.empty() && rooms.front().isPractice()) rooms.erase(rooms.begin());
    // A skill of 0 does not count as a beginner's.
    const bool isBeginner = skill >= 1 && skill <= LAST_BEGINNERS_SKILL;
    if (isBeginner || rooms.empty()) {
        // All others go first, so that exactly one practice room remains. A catalogue with nothing
        // but a practice room also ends here, with the built-in one.
        std::erase_if(rooms, [](const RoomType& room) { return room.isPractice(); });
        rooms.insert(rooms.begin(), {.name = "practice", .param = "12", .features = "reshuffle"});
    }
    return rooms;
}

}  // namespace

RoomWay wayInto(int category) {
    const bool isOrdinary = category == RoomTypesManager::ORDINARY_ROOM_CAT_ID;
    const bool isPractice = category == RoomTypesManager::PRACTICE_ROOM_CAT_ID;
    // Every category that is neither ordinary nor practice takes the VIP way.
    return {isOrdinary ? "rooms" : isPractice ? "practice" : "vip", category};
}

std::vector<RoomType> roomsOfHome(const RoomTypesManager::Rooms& catalogue, int skill) {
    std::vector<RoomType> rooms = allRoomsFor(catalogue, skill);
    if (rooms.size() > MOST) rooms.resize(MOST);
    return rooms;
}

std::vector<std::string> roomsWithoutPlace(const RoomTypesManager::Rooms& catalogue) {
    std::vector<std::string> names;
    // Asks with a skill just above the beginners', whose practice room would take one of the six
    // places.
    const std::vector<RoomType> rooms = allRoomsFor(catalogue, LAST_BEGINNERS_SKILL + 1);
    for (size_t i = MOST; i < rooms.size(); ++i) {
        if (!rooms[i].isPractice()) names.push_back(rooms[i].name);
    }
    return names;
}

double widthOfTile(double row, double ratio) {
    // Three tiles and two gaps: a row of 1700 at a ratio of 1.78 gives 1700 / 3.4 = 500.
    return row / (IN_A_ROW + (IN_A_ROW - 1) * gap(ratio));
}

std::vector<Rect> placesOfTiles(size_t count, Size tile, const Rect& band, double ratio) {
    const double across = gap(ratio) * tile.width, down = 0.1 * tile.height;
    // Rounded up: five tiles need two rows. None gives no rows, and the list stays empty.
    const size_t rows = (count + IN_A_ROW - 1) / IN_A_ROW;
    const auto length = [](size_t number, double size, double gap) {
        return static_cast<double>(number) * (size + gap) - gap;
    };
    const double top = band.centre().y - length(rows, tile.height, down) / 2;
    std::vector<Rect> places;
    for (size_t i = 0; i < count; ++i) {
        // i - column is the first tile of the row, so a short last row is centred by itself. Of
        // five tiles the second row has two; at 500 wide with gaps of 100 it is 1100 long and
        // starts 550 left of the middle.
        const size_t column = i % IN_A_ROW, columns = std::min(count - (i - column), IN_A_ROW);
        const double left = band.centre().x - length(columns, tile.width, across) / 2;
        places.push_back({left + static_cast<double>(column) * (tile.width + across),
                          top + static_cast<double>(i / IN_A_ROW) * (tile.height + down), tile.width, tile.height});
    }
    return places;
}

}  // namespace tilvora
