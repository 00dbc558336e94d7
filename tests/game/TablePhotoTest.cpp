/*
 * Chooses pictures for the table through simulated taps and checks whether a photo or the plain
 * ground is shown. The fixture writes the files, enters a game and offers one file at a time to
 * the device; the camera button then takes it up. The single test is one long story, so each step
 * starts from what the steps before it have left.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "device/Image.h"
#include "device/Picture.h"
#include "game/menus/GameMenus.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

struct Photographer : FingerPlayer {
    Photographer() : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 50'000, .robots = 2, .seed = 7}}) {
        std::filesystem::create_directories(folder);
        Bitmap red(64, 64);
        std::ranges::fill(red.pixels, 0xFF0000FF);
        writePng(red, folder / "red.png");
        // 9000 by 1 is little data but one very long side, and the test below expects this file to
        // be refused.
        writePng(Bitmap(9000, 1), folder / "enormous.png");
        std::ofstream(folder / "broken.jpg") << "no picture";
        desktop.outside.pictures = {"-"};  // there is something to choose from
        EXPECT_TRUE(enterGame());
        wait(3);
    }
    ~Photographer() { std::filesystem::remove_all(folder); }

    void choose(const std::string& name) {
        // An empty name needs its own case, because folder / "" would still give the path of the
        // folder.
        desktop.outside.pictures = {"-", name.empty() ? "" : (folder / name).string()};
        for (const char* press : {"designOpener", "icon_area_camera"}) {
            finger().tap(press);
            wait(0.5);
        }
    }
    static std::string shown() {
        // A missing node and a node that is no Image both give a null pointer here, so both count
        // as ground.
        const auto photo = std::dynamic_pointer_cast<Image>(stage().find("personal_image"));
        return photo ? "photo" : "ground";
    }

    // The process id keeps test processes that run side by side from deleting each other's files.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("tilvora-photos" + std::to_string(getpid()));
};

TEST(TablePhoto, StaysUntilAnotherStandsAndComesBack) {
    Photographer player;
    player.choose("");
    EXPECT_EQ(Photographer::shown(), "ground");
    for (const char* bad : {"broken.jpg", "enormous.png", "gone.png"}) {
        player.choose(bad);
        EXPECT_EQ(Photographer::shown(), "ground") << bad;
        EXPECT_NE(Photographer::seen().find("can't be used"), std::string::npos) << bad;
        // The next round looks for the same words, so the old message gets time to go.
        player.wait(5);
    }
    player.choose("red.png");
    EXPECT_EQ(Photographer::shown(), "photo");

    // After another start, and in the next game.
    player.end();
    player.start();
    ASSERT_TRUE(player.waitForTurn());
    player.wait(4);
    EXPECT_EQ(Photographer::shown(), "photo");
    ASSERT_TRUE(player.goHome());
    EXPECT_EQ(Photographer::shown(), "ground");
    ASSERT_TRUE(player.enterGame());
    player.wait(4);
    EXPECT_EQ(Photographer::shown(), "photo");

    // The same entry takes it away, and so does a colour.
    player.choose("");
    EXPECT_EQ(Photographer::shown(), "ground");
    player.choose("red.png");
    GameMenus::i().design.setColour(TableDesign::Ground, 0x00FF00);
    EXPECT_EQ(Photographer::shown(), "ground");
    ASSERT_TRUE(player.goHome() && player.enterGame());
    player.wait(4);
    EXPECT_EQ(Photographer::shown(), "ground");

    // A game can end while the player still looks for one.
    ASSERT_TRUE(player.goHome());
    // The colour has removed the earlier photo, so the one seen at the next table can only come
    // from this event.
    GeneralModel::instance().send(GeneralModelEvent::CAMERA_ROLL_EVENT, {(player.folder / "red.png").string()});
    player.wait(1);
    ASSERT_TRUE(player.enterGame());
    player.wait(4);
    EXPECT_EQ(Photographer::shown(), "photo");
}

}  // namespace
}  // namespace tilvora
