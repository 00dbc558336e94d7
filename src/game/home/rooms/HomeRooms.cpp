#include "game/home/rooms/HomeRooms.h"

#include <algorithm>

namespace tilvora {

namespace {

constexpr RoomWay WAYS[] = {{"rooms", 1, "rooms"},          {"vip_rio", 7, "vip"},    {"vip_hongkong", 8, "vip"},
                            {"vip_easterisland", 9, "vip"}, {"vip_space", 10, "vip"}, {"practice", 12, "practice"},
                            {"oneOnOne", 13, "vip"},        {"jokerRush", 14, "vip"}};
constexpr size_t MOST = 6, IN_A_ROW = 3;
constexpr int LAST_BEGINNERS_SKILL = 2;

/// Between two tiles, in widths of one.
double gap(double ratio) {
    return ratio <= 1.5 ? 0.01 : ratio > 1.9 ? 0.37 : 0.2;
}

}  // namespace

const RoomWay* wayInto(std::string_view name) {
    const auto* way = std::ranges::find(WAYS, name, &RoomWay::name);
    return way == std::end(WAYS) ? nullptr : way;
}

RoomWay wayInto(int category) {
    const auto* way = std::ranges::find(WAYS, category, &RoomWay::category);
    return way == std::end(WAYS) ? RoomWay{"", category, "vip"} : *way;
}

std::vector<RoomType> roomsOfHome(const RoomTypesManager::Rooms& catalogue, int skill) {
    const RoomType practice{.name = "practice", .param = "12", .features = "reshuffle"};
    const auto isPractice = [&](const RoomType& room) { return room.name == practice.name; };
    std::vector<RoomType> rooms;
    for (const auto& room : catalogue) {
        if (wayInto(room->name)) rooms.push_back(*room);
    }
    if (!rooms.empty() && isPractice(rooms.front())) rooms.erase(rooms.begin());
    const bool isBeginner = skill >= 1 && skill <= LAST_BEGINNERS_SKILL;
    if (isBeginner || rooms.empty()) {
        std::erase_if(rooms, isPractice);
        rooms.insert(rooms.begin(), practice);
    }
    if (rooms.size() > MOST) rooms.resize(MOST);
    return rooms;
}

double widthOfTile(double row, double ratio) {
    return row / (IN_A_ROW + (IN_A_ROW - 1) * gap(ratio));
}

std::vector<Rect> placesOfTiles(size_t count, Size tile, const Rect& band, double ratio) {
    const double across = gap(ratio) * tile.width, down = 0.1 * tile.height;
    const size_t rows = (count + IN_A_ROW - 1) / IN_A_ROW;
    const auto length = [](size_t number, double size, double gap) {
        return static_cast<double>(number) * (size + gap) - gap;
    };
    const double top = band.centre().y - length(rows, tile.height, down) / 2;
    std::vector<Rect> places;
    for (size_t i = 0; i < count; ++i) {
        const size_t column = i % IN_A_ROW, columns = std::min(count - (i - column), IN_A_ROW);
        const double left = band.centre().x - length(columns, tile.width, across) / 2;
        places.push_back({left + static_cast<double>(column) * (tile.width + across),
                          top + static_cast<double>(i / IN_A_ROW) * (tile.height + down), tile.width, tile.height});
    }
    return places;
}

}  // namespace tilvora
