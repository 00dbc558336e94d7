/*
 * Checks what the root does when a room is entered, a view arrives, the settings change or a game
 * is still open. NotingRoot replaces the screen calls with words added to one string, so a
 * comparison covers both which calls came and their order. Delays pass only when a test advances
 * the clock.
 */
#include "ui/root/DC.h"

#include "device/Stage.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "tests/logic/GameTest.h"
#include "ui/assets/AssetsManager.h"
#include "ui/sound/SoundManager.h"
#include "ui/views/BaseView.h"

namespace tilvora {
namespace {

/// A root that notes what is asked of its screens.
struct NotingRoot : DC {
    void handleFlashElements(Overlay overlay) override { road += overlay == Overlay::Busy ? "busy " : "other "; }
    void closeInitScreen() override { road += "no-login "; }
    void closeScreens() override { road += "no-screens "; }
    void showGameScreen() override { road += "game "; }
    void fitTable() override { road += "fit "; }
    // Notes the action asked for, which is where the word "rooms" in the last test comes from.
    void initGameDMT(GeneralViewEvent::Navigation& request) override { road += request.action + " "; }
    std::string road;
};

struct DCTest : GameTest {
    NotingRoot root;
};

TEST_F(DCTest, EveryRoomBringsItsContextAndThePackagedTheme) {
    enterRoom();
    const AssetsManager& assets = AssetsManager::instance();
    EXPECT_EQ(assets.room.roomId, models().game.room.roomID);
    EXPECT_EQ(assets.room.roomCatID, 1);
    EXPECT_TRUE(assets.room.type());
    const Asset* tiles = assets.theme.getAssetByName("tiles");
    ASSERT_TRUE(tiles);
    EXPECT_EQ(tiles->status, Asset::LOADED);
    // It stands for the room's pictures without being seen.
    const Rect box = tiles->content->stageBounds();
    // With its right and bottom edges both negative, the whole box lies beyond the top left corner
    // of the stage.
    EXPECT_TRUE(box.right() < 0 && box.bottom() < 0);
}

TEST_F(DCTest, ViewsAreBoundOnceHoweverLateTheyCome) {
    struct View : BaseView {
        explicit View(std::string& itsRoad) : BaseView("rack"), road(itsRoad) {}
        void setMVC() override { road += "bound "; }
        void init() override { road += "built "; }
        std::string& road;
    };
    std::string road;
    // This view is made before init() but added after it, the other is made and added afterwards.
    // Each must be bound exactly once, and before it is built.
    const auto early = std::make_shared<View>(road);
    root.init();
    desktop.stage->root()->add(early);
    desktop.stage->root()->add(std::make_shared<View>(road));
    EXPECT_EQ(road, "bound built bound built ");
}

TEST_F(DCTest, TheGameScreenComesWithItsSounds) {
    root.showRoom(true);
    EXPECT_EQ(root.road, "game fit ");
    // The sounds must not be there after 3.9 seconds but must be after 4.1, so they come about
    // four seconds after the screen.
    desktop.clock().advance(3.9);
    EXPECT_FALSE(SoundManager::instance().isSoundLoaded());
    desktop.clock().advance(0.2);
    EXPECT_TRUE(SoundManager::instance().isSoundLoaded());
}

TEST_F(DCTest, ThePlayerDecidesWhetherThereIsSound) {
    // Off comes after on, so the second round shows that sounds already switched on are silenced
    // again.
    for (const bool isLoud : {true, false}) {
        models().game.playerSettings.sound = isLoud;
        GeneralModel::instance().updateSettings();
        const SoundManager& sounds = SoundManager::instance();
        EXPECT_TRUE(sounds.playSound == isLoud && sounds.soundEffects == isLoud && sounds.bgMusic == isLoud);
    }
}

TEST_F(DCTest, AnOpenGameIsPreparedBehindTheBusySign) {
    root.prepareDMTOnOpenSession();
    EXPECT_EQ(root.road, "no-login busy ");
    // The first two steps happen within the call itself; the request for the rooms needs the clock
    // to move.
    desktop.clock().advance(0.2);
    EXPECT_EQ(root.road, "no-login busy rooms ");
}

}  // namespace
}  // namespace tilvora
