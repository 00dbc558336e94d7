/*
 * Measures how far a finger may miss the middle of a control and still press it, and compares that
 * with the size of a fingertip on two phone screens. The fixture derives the density from the
 * screen's pixels, which turns the fingertip into a number of pixels. Each scene opens a window
 * from the gallery, or none, and measures its controls in both directions. A last test checks that
 * the words of a tab at home stay clear of the notch.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "base/Device.h"
#include "base/ScriptedServices.h"
#include "device/Fingertip.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/lookbook/Gallery.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

struct PhonePlayer : FingerPlayer {
    explicit PhonePlayer(Size screen) : FingerPlayer({.width = screen.width, .height = screen.height}) {
        // For 2400 x 1080 the diagonal is about 2632 pixels, which gives some 479 dots per inch;
        // 1334 x 750 gives about 278.
        constexpr double INCHES = 5.5;
        device().dotsPerInch = std::hypot(screen.width, screen.height) / INCHES;
    }
};

/// As far as a finger can go from the middle of that node to each side and still press it.
Size reachOf(const std::string& name) {
    const Point middle = TestFinger::reachable(name);
    // The node that answers the press is compared, not the one hit, so a label or picture inside a
    // control counts as part of it.
    const NodePtr pressed = hearerOf(pressedAt(middle, false));
    const auto way = [&](double x, double y) {
        // Goes outwards pixel by pixel and stops at the first point that presses something else,
        // or at 200. A control that answers up to 30 pixels on both sides gives 31 + 31 = 62.
        double far = 0;
        while (far < 200 && hearerOf(pressedAt({middle.x + far * x, middle.y + far * y}, false)) == pressed) ++far;
        return far;
    };
    return {way(1, 0) + way(-1, 0), way(0, 1) + way(0, -1)};
}

TEST(TouchAreas, AreAsLargeAsAFingertipOnPhones) {
    const struct {
        const char* exhibit;  // "" is the screen itself
        std::vector<const char*> controls;
        bool isAtTable = false;
    } scenes[] = {{"settings", {"round_time/30", "round_time/60", "sound", "close"}},
                  {"inviteWindow", {"inviteWindow/button_close"}},
                  {"beSocialWindow", {"beSocialWindow/button_close", "button_connect"}},
                  {"waitingForFriends", {"via_email"}, true},
                  {"starting", {"staringGame/btn_cancel"}, true},
                  {"", {"designOpener", "menuOpener", "stop_raster_btn_add_credits"}, true}};
    for (const Size screen : {Size{2400, 1080}, Size{1334, 750}}) {
        PhonePlayer player(screen);
        const ScriptedServices phone;
        const double least = device().pixelsFor(FINGERTIP) - 3;
        player.start();
        ASSERT_TRUE(player.waitFor(30, [] { return FingerPlayer::canPress("guest"); }));
        const auto measure = [&](const std::string& name) {
            const Size reach = reachOf(name);
            EXPECT_GE(reach.width, least) << name << " on " << screen.width;
            EXPECT_GE(reach.height, least) << name << " on " << screen.width;
        };
        // The guest button belongs to the start screen, so it is measured before a scene enters a
        // game.
        measure("guest");
        for (const auto& scene : scenes) {
            // A game is entered only when the scene and the current place differ. Nothing here
            // goes back home, so scenes without a table have to stand before those at one.
            ASSERT_TRUE(scene.isAtTable == ScreenState::inGame() || player.enterGame());
            openPopups().closeAll();
            TilesContainer::i().bigTable.makeTableBigger(false);  // in the player's turn it covers the top bar
            // The search result is used at once, so each name in the scenes must exist in the
            // gallery.
            if (*scene.exhibit) std::ranges::find(gallery(), std::string_view(scene.exhibit), &Exhibit::name)->open();
            player.wait(2);
            for (const char* control : scene.controls) measure(control);
        }
    }
}

TEST(TouchAreas, HomesTabsKeepClearOfANotch) {
    PhonePlayer player({2400, 1080});
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    const NodePtr words = stage().find("friendsTab")->children().back();
    EXPECT_LE(words->stageBounds().right(), 2400 - SizeManager::i().black_offset);
}

}  // namespace
}  // namespace tilvora
