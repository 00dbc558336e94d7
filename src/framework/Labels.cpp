/*
 * Turns a label into a screen view for the analytics. `track` asks the filter first and hands what
 * passes to `trackAlways`, which puts the current screen before the label and sends it.
 */
#include "framework/Labels.h"

#include <algorithm>

#include "base/Errors.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "framework/Build.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

bool isWanted(const std::string& label) {
    // Only the label is lowered here, the words are compared as they stand:
    // "Logic_Lang_NoCach_Device_ko" passes by "device".
    const auto isIn = [lower = toLower(label)](const auto& word) { return contains(lower, word); };
    constexpr const char* WORDS[] = {"coffee_ui", "_err", "purchase", "pwf", "device"};
    return std::ranges::any_of(WORDS, isIn) ||
           std::ranges::any_of(RoomTypesManager::instance().mobile().analyticsWords, isIn);
}

}  // namespace

bool track(const std::string& label, LabelFrom from) {
    if (!isWanted(label)) return false;
    trackAlways(label, from);
    // True says that the filter let the label pass, not that it arrived: `trackAlways` reports
    // nothing back.
    return true;
}

void trackAlways(const std::string& label, LabelFrom from) {
    guarded([&] {
        // On the screen "home", "purchase_done" becomes "/UI_home_purchase_done" from the
        // interface and "/home_purchase_done" from the logic.
        const std::string mark = from == LabelFrom::Ui ? "UI_" : "";
        services().analytics->screenView({.property = configuration().analyticsId,
                                          .appName = Build::APP_NAME,
                                          .appVersion = Build::appVersion(),
                                          .screen = "/" + mark + ScreenState::currentScreen() + "_" + label});
    });
}

}  // namespace tilvora
