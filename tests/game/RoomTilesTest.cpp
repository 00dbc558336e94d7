#include <gtest/gtest.h>

#include "game/screens/HomeRooms.h"
#include "tests/game/FingerPlayer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/Toast.h"

namespace tilvora {
namespace {

RoomTypesManager::Rooms catalogue(const std::string& names) {
    RoomTypesManager::Rooms rooms;
    for (const std::string& name : split(names, " "))
        rooms.push_back(std::make_shared<RoomType>(RoomType{.name = name}));
    return rooms;
}

TEST(HomeRooms, BeginnersPractiseFirst) {
    constexpr const char* ALL = "rooms vip_hongkong oneOnOne jokerRush vip_rio vip_space practice";
    const struct {
        const char* catalogue;
        int skill;
        const char* shown;
    } cases[] = {
        {ALL, 1, "practice rooms vip_hongkong oneOnOne jokerRush vip_rio "},
        {ALL, 3, "rooms vip_hongkong oneOnOne jokerRush vip_rio vip_space "},
        {"rooms vip_moon practice", 2, "practice rooms "},
        {"", 5, ""},
    };
    for (const auto& c : cases) {
        std::string shown;
        for (const RoomType& room : roomsOfHome(catalogue(c.catalogue), c.skill)) shown += room.name + " ";
        EXPECT_EQ(shown, c.shown);
    }
}

TEST(HomeRooms, TilesStandInTheMiddle) {
    const std::vector<Rect> six = placesOfTiles(6, {100, 50}, {0, 20, 1000, 300}, 1.78);
    EXPECT_EQ(six[0].x, 330);
    EXPECT_EQ(six[2].right(), 670);
    EXPECT_EQ(six[3].y, six[0].bottom() + 5);
    EXPECT_EQ(six[0].y - 20, 320 - six[5].bottom());
    EXPECT_EQ(placesOfTiles(2, {100, 50}, {0, 0, 1000, 300}, 1.33)[1].x, 500.5);
}

/// Each tile says why it does not open, and home is there again when the way into a room fails.
TEST(RoomTiles, ATileOpensItsRoomOrSaysWhyNot) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    player.finger().tap("vip_rio");
    player.wait(1);
    EXPECT_NE(player.wordsOf(*stage().root()).find("Reach level 6"), std::string::npos);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);

    AssetsManager::instance().player.userBalance = 3;
    player.wait(6);
    player.road.clear();
    player.finger().tap("rooms");
    EXPECT_EQ(player.road, "noCredits ");
    AssetsManager::instance().player.userBalance = 500;

    player.servers.gamePort.reset();  // the game's server is down
    player.finger().tap("rooms");
    player.wait(60);
    EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME);
    player.finger().tap("practice");  // under nothing
}

}  // namespace
}  // namespace tilvora
