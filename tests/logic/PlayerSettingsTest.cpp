/*
 * Checks how settings pass between the device's cache, PlayerSettings, SizeManager and the
 * logged-in user. The first test works on the singletons directly, the others on the ModelTest
 * fixture, where taken() hands over what was recorded and starts afresh.
 */
#include "logic/model/PlayerSettings.h"

#include "framework/GeneralCachManager.h"
#include "framework/SizeManager.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

TEST(PlayerSettingsTest, WhatWasChosenHoldsAndTheRestIsKeptAsItStands) {
    const ScriptedPlatform platform;
    GeneralCachManager& cache = GeneralCachManager::instance();
    // Both values must be cached before initCachData reads them: a cached choice has to hold,
    // while absent keys such as vibrate and show_error get a default and are written back.
    cache.setValue(false, "sound");
    cache.setValue(true, "enable_turn_zoom");
    PlayerSettings settings;
    settings.initCachData();
    EXPECT_FALSE(settings.sound);
    EXPECT_TRUE(settings.vibrate && settings.showGrid);
    EXPECT_TRUE(cache.getBooleanValueByKey("vibrate"));
    EXPECT_TRUE(cache.valueExists("show_error"));
    EXPECT_FALSE(cache.getBooleanValueByKey("show_error"));
    EXPECT_TRUE(SizeManager::i().enalbeBigTableOnTurn);
    EXPECT_FALSE(cache.valueExists("enable_dragging_zoom"));  // another device may decide otherwise

    settings.updatePlayerShowGrid(false);
    settings.initCachData();
    EXPECT_FALSE(settings.showGrid);
    Singles::takeDown();
}

struct SettingsWindow : ModelTest {
    // Appends, so that two saves for one change would read "savesave" and fail.
    void saveSelfUserInfo() override { asked += "save"; }
};

TEST_F(SettingsWindow, TheRoundTimeIsThePlayersAtTheService) {
    constexpr const char* KEY = "round_time";
    game().playerSettings.updateSettings({{KEY, "60-60"}});  // nobody is logged in
    game().account.selfUser = CommunityUser{.playNowMinPref = 30, .playNowMaxPref = 30};
    const struct {
        const char *text, *asked;
        int shortest, longest;
    } cases[] = {
        {"60-120", "save", 60, 120}, {"60-120", "", 60, 120}, {"45-90", "save", 30, 30}, {"60", "save", 60, 30}};
    // The cases build on each other. The same text twice saves once; "45-90" is not taken over but
    // sets 30 and 30, though the cache keeps the text; "60" lacks a second part, which becomes 30.
    for (const auto& c : cases) {
        game().playerSettings.updateSettings({{KEY, c.text}});
        EXPECT_EQ(taken(), c.asked) << c.text;
        EXPECT_EQ(game().account.selfUser->playNowMinPref, c.shortest) << c.text;
        EXPECT_EQ(game().account.selfUser->playNowMaxPref, c.longest) << c.text;
        EXPECT_EQ(GeneralCachManager::instance().getStringValueByKey(KEY), c.text);
    }
}

TEST_F(SettingsWindow, OnlyAZoomThatWasChangedIsKept) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    // True is already in force, so updating with true is no change and leaves no cache entry; the
    // later false is one and is stored.
    SizeManager::i().enalbeBigTableOnTurn = true;
    PlayerSettings& settings = game().playerSettings;
    settings.updateSettings({{"enable_turn_zoom", true}, {"vibrate", false}, {"App_Version", "3.23"}});
    EXPECT_FALSE(cache.valueExists("enable_turn_zoom"));
    EXPECT_FALSE(settings.vibrate);
    EXPECT_TRUE(cache.valueExists("vibrate") && !cache.getBooleanValueByKey("vibrate"));
    EXPECT_EQ(cache.getStringValueByKey("App_Version"), "3.23");
    settings.updateSettings({{"enable_turn_zoom", false}});
    EXPECT_TRUE(cache.valueExists("enable_turn_zoom"));
    EXPECT_FALSE(SizeManager::i().enalbeBigTableOnTurn);
}

}  // namespace
}  // namespace tilvora
