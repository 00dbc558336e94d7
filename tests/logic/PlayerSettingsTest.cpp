#include "logic/model/PlayerSettings.h"

#include <gtest/gtest.h>

#include "base/Platform.h"
#include "framework/GeneralCachManager.h"
#include "framework/SizeManager.h"

namespace tilvora {
namespace {

TEST(PlayerSettingsTest, WhatWasChosenHoldsAndTheRestIsKeptAsItStands) {
    const ScriptedPlatform platform;
    GeneralCachManager& cache = GeneralCachManager::instance();
    cache.setValue(false, "sound");
    cache.setValue(true, "enable_turn_zoom");
    PlayerSettings settings;
    settings.initCachData();
    EXPECT_FALSE(settings.sound);
    EXPECT_TRUE(settings.vibrate);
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

}  // namespace
}  // namespace tilvora
