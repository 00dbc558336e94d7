/*
 * Hands judge() one popup and one kind of user at a time and compares the verdict with a table.
 */
#include "logic/page/BannerRules.h"

#include <gtest/gtest.h>

namespace tilvora {
namespace {

TEST(BannerRules, EachPlaceHasItsOffers) {
    using enum BannerVerdict;
    // Borders are tried on both sides: the preloader closes 49 and shows 50, a link closes 19 and
    // shows 20, a bundle shows 80 but not 79 or 83. Without a mode, -1 is no banner; with a link
    // it closes.
    const struct {
        int popup;
        BannerUser user;
        BannerVerdict verdict;
    } cases[] = {
        {60, {}, Show},
        {-1, {}, NoBanner},
        {9, {.applicationSite = "tilvora"}, Plasma},
        {9, {.applicationSite = "vesk"}, Show},
        {49, {.mode = MODE_PRELOADER}, Close},
        {50, {.mode = MODE_PRELOADER}, Show},
        {72, {.mode = MODE_PRELOADER}, Close},  // asks friends, whom the page doesn't reach
        {72, {.mode = MODE_PRELOADER, .enableRequests = true}, Show},
        {-1, {.mode = MODE_LINK}, Close},
        {19, {.mode = MODE_LINK}, Close},
        {20, {.mode = MODE_LINK}, Show},
        {79, {.mode = MODE_BUNDLE}, Close},
        {80, {.mode = MODE_BUNDLE}, Show},
        {83, {.mode = MODE_BUNDLE}, Close},
    };
    for (const auto& c : cases) EXPECT_EQ(judge({.popupId = c.popup}, c.user), c.verdict) << c.popup;
}

}  // namespace
}  // namespace tilvora
