/*
 * Feeds missedBetween a table state from before an absence, one from after it and an Absence, and
 * compares the result with a text. told turns the four flags into words in a fixed order, so one
 * string per row covers the flags that must be set and those that must stay unset.
 */
#include <gtest/gtest.h>

#include "logic/manager/Missed.h"

namespace tilvora {
namespace {

using enum AtTable;

std::string told(const Missed& missed) {
    return std::string(missed.seat ? "seat " : "") + (missed.start ? "start " : "") + (missed.end ? "end " : "") +
           (missed.game ? "game " : "");
}

TEST(MissedTest, IsToldByTheTwoViewsOfTheTable) {
    // The rows below refer to these by reference, so they need names and must outlive the table.
    const Absence wanted{.isGameWanted = true}, givenUp{}, unanswered{.isGameWanted = true, .wasPlaceAwaited = true},
        ledBack{.isGameOpen = true};
    const struct {
        AtTable before, now;
        const Absence& absence;
        const char* missed;
    } cases[] = {
        {No, Playing, wanted, "start "},       {Seated, No, wanted, ""},           {Seated, Seated, wanted, ""},
        {Seated, Seated, unanswered, "game "}, {Seated, Joined, unanswered, ""},   {Joined, No, wanted, "seat game "},
        {Joined, No, givenUp, "game "},        {Joined, Seated, wanted, "game "},  {Joined, Joined, wanted, ""},
        {Joined, Playing, wanted, "start "},   {Playing, No, wanted, "seat end "}, {Playing, No, givenUp, "end "},
        {Playing, Joined, wanted, "end "},     {Playing, Playing, wanted, ""},     {No, No, ledBack, "seat end "},
        {No, Seated, ledBack, "end "},         {No, Playing, ledBack, "start "},
    };
    // Joined to No gives "seat game " while the game is still wanted, but just "game " once it is
    // given up.
    for (const auto& c : cases) {
        const auto before = static_cast<int>(c.before), now = static_cast<int>(c.now);
        EXPECT_EQ(told(missedBetween(c.before, c.now, c.absence)), c.missed) << before << " to " << now;
    }
}

}  // namespace
}  // namespace tilvora
