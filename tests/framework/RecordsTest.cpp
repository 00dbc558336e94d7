#include <gtest/gtest.h>

#include <cmath>

#include "base/Platform.h"
#include "framework/records/CommunityOffer.h"
#include "framework/records/CommunityUser.h"

namespace tilvora {
namespace {

TEST(CommunityUserTest, JoinDatesComeAMonthLate) {
    const ScriptedPlatform platform;
    const struct {
        const char* written;
        int year, month, day;
    } cases[] = {{"2015-03-07T10:00:00", 2015, 4, 7}, {"2015-12-03T10:00:00", 2016, 1, 3}};
    for (const auto& c : cases) {
        const CommunityUser user =
            parseUserData(*parseXml("<PlayerInfo><JoinDate>" + std::string(c.written) + "</JoinDate></PlayerInfo>"));
        ASSERT_TRUE(user.joinDate);
        EXPECT_EQ(user.joinDate->year, c.year);
        EXPECT_EQ(user.joinDate->month, c.month);
        EXPECT_EQ(user.joinDate->day, c.day);
    }
}

TEST(CommunityOfferTest, AnEndlessOfferStillHasATime) {
    for (const char* minutes : {"1e300", "-1e300", "soon"}) {
        const CommunityUserOfferPopup offer = parseUserOfferPopupObject(
            *parseXml("<O><PopupID>7</PopupID><MinToExpired>" + std::string(minutes) + "</MinToExpired></O>"));
        EXPECT_LE(std::abs(offer.timeLeft), 1e13) << minutes;  // milliseconds that a clock can add to its own
    }
}

}  // namespace
}  // namespace tilvora
