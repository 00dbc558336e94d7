/*
 * Feeds small XML documents and raw names to the readers of the community records and checks the
 * values at their limits: dates, names for display, amounts of coins and remaining times.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "base/Platform.h"
#include "base/Xml.h"
#include "framework/records/CommunityOffer.h"
#include "framework/records/CommunityRequest.h"
#include "framework/records/CommunityUser.h"
#include "framework/records/Conventions.h"

namespace tilvora {
namespace {

// Months count from 1, so January is 1 and not 0.
TEST(CommunityUserTest, JoinedInTheMonthThatTheServiceTells) {
    const ScriptedPlatform platform;
    const CommunityUser user =
        parseUserData(*parseXml("<PlayerInfo><JoinDate>2016-01-31T10:00:00</JoinDate></PlayerInfo>"));
    ASSERT_TRUE(user.joinDate);
    EXPECT_EQ(user.joinDate->year, 2016);
    EXPECT_EQ(user.joinDate->month, 1);
    EXPECT_EQ(user.joinDate->day, 31);
}

TEST(CommunityUserTest, NoNameLeavesItsLine) {
    // A line break becomes a blank, and a letter keeps at most three combining marks: the five
    // accents on the A shrink to three, while the two on the u stay. Each byte that is not valid
    // UTF-8 turns into one replacement character.
    const std::pair<const char*, const char*> names[] = {
        {"Thu\u031B\u0309\nA\u0301\u0301\u0301\u0301\u0301n", "Thu\u031B\u0309 A\u0301\u0301\u0301n"},
        {"\xFF\xFE Ann", "\uFFFD\uFFFD Ann"}};
    for (const auto& [written, shown] : names) EXPECT_EQ(shownName(written), shown);
}

TEST(CommunityRequestTest, NoLetterTakesCoins) {
    // The first pair is spelled out because the type of the whole list is deduced from it. A
    // negative amount gives 0 instead of wrapping round to a huge unsigned number, and so does
    // 4294967295, the largest value of 32 bits.
    for (const auto& [amount, coins] : {std::pair("15", 15u), {"-400", 0u}, {"4294967295", 0u}}) {
        const std::string letter = "<UserRequest><Amt>" + std::string(amount) + "</Amt></UserRequest>";
        EXPECT_EQ(parseUserRequestObject(*parseXml(letter)).creditsAmount, coins) << amount;
    }
}

TEST(CommunityOfferTest, AnEndlessOfferStillHasATime) {
    // Huge minutes of either sign and a word that is no number must all give a bounded time, since
    // 1e300 would swamp any clock value it is added to.
    for (const char* minutes : {"1e300", "-1e300", "soon"}) {
        const CommunityUserOfferPopup offer = parseUserOfferPopupObject(
            *parseXml("<O><PopupID>7</PopupID><MinToExpired>" + std::string(minutes) + "</MinToExpired></O>"));
        EXPECT_LE(std::abs(offer.timeLeft), 1e13) << minutes;  // milliseconds that a clock can add to its own
    }
}

}  // namespace
}  // namespace tilvora
