/*
 * Loads small room catalogues into RoomTypesManager and asks it for records, prices, features and
 * bonus marks. A line of text is turned into the XML that the manager reads, handed over with
 * setRoomTypesXML() and put into effect with init(). The manager is a single, so within one test a
 * second load meets what the first has left behind, and some expectations rest on just that.
 */
#include "base/Xml.h"
#include "framework/RoomTypesManager.h"

#include <gtest/gtest.h>

#include "base/Platform.h"
#include "base/TextTools.h"
#include "framework/GeneralCachManager.h"

namespace tilvora {
namespace {

struct RoomTypesTest : testing::Test {
    ~RoomTypesTest() override { Singles::takeDown(); }
    static RoomTypesManager& rooms() { return RoomTypesManager::instance(); }

    /// "rio 7 100 yes" is an item's key, category, price and whether it is active.
    static void load(const std::string& items, const std::string& features = "") {
        Xml content("content");
        for (const std::string& item : split(items, "; ")) {
            // The four words are taken by position without a check, so an item must name all of
            // them. The features are the same for each item of one load.
            const std::vector<std::string> words = split(item, " ");
            Xml xml = content.add("items").add("item");
            xml.addText("key", words[0]).addText("param", words[1]).addText("gamePrice", words[2]);
            xml.addText("active", words[3]).addText("features", features);
        }
        rooms().setRoomTypesXML(content);
        rooms().init();
    }

    ScriptedPlatform platform;
};

TEST_F(RoomTypesTest, EveryCategoryHasARecordThatAnswers) {
    // Before any catalogue is loaded, a price and a skill limit are still answered, with 10000 and
    // -1.
    EXPECT_EQ(rooms().getRoomGamePrice(7), 10000);
    EXPECT_EQ(rooms().getRoomIsForcedFromSkill(7), -1);

    load(
        "rooms 1 10 yes; old 7 90 yes; rio 7 100 yes; own my_room 5 yes; practice 12 0 yes; off 8 1 no; bare 9 2 "
        "true_");
    const struct {
        unsigned category;
        bool isOwner;
        const char* key;
    } cases[] = {{7, false, "rio"},   {7, true, "own"},    {12, true, "practice"},
                 {8, false, "rooms"}, {9, false, "rooms"}, {99, false, "rooms"}};
    // For category 7 the later item, rio, wins over old. An owner gets the my_room item, but in
    // category 12 still gets practice. Category 8 is inactive, 9 has "true_", which does not count
    // as active, and 99 is unknown; these three fall back to rooms.
    for (const auto& c : cases) EXPECT_EQ(rooms().getRoomTypeObj(c.category, c.isOwner)->key, c.key) << c.category;
    EXPECT_EQ(rooms().roomTypeArrIndex.size(), 5u);

    load("rio 7 100 yes");
    // The new catalogue has no rooms item, so there is nothing left to fall back to and callers
    // must expect null.
    EXPECT_EQ(rooms().getRoomTypeObj(8), nullptr);
    EXPECT_EQ(rooms().getRoomGamePrice(7, true), 5) << "it is withdrawn, but players may still be there";
    EXPECT_FALSE(rooms().isReshuffleRoom(8));
}

// The search is for a part of the text, so "noreshuffle" counts as reshuffle too. Without a jokers
// entry there are 2; of jokers_4 and jokers_5 the later one counts, and "jokers" without a number
// gives 0.
TEST_F(RoomTypesTest, FeaturesAreFoundAnywhereInTheirList) {
    const struct {
        const char* features;
        bool isReshuffle;
        int jokers;
    } cases[] = {
        {"", false, 2}, {"score,noreshuffle", true, 2}, {"jokers_4,reshuffle,jokers_5", true, 5}, {"jokers", false, 0}};
    for (const auto& c : cases) {
        load("rooms 1 10 yes", c.features);
        EXPECT_EQ(rooms().isReshuffleRoom(1), c.isReshuffle) << c.features;
        EXPECT_EQ(RoomTypesManager::jokersOf(*rooms().getRoomTypeObj(1)), c.jokers) << c.features;
    }
}

TEST_F(RoomTypesTest, TheBonusListMarksItsCategoriesOnly) {
    load("rooms 1 10 yes; rio 7 100 yes; practice 12 0 yes");
    int heard = 0;
    rooms().afterRoomBonusInitiatedFunc = [&heard] { ++heard; };
    const auto marked = [] {
        std::string list;
        for (const auto& room : rooms().roomTypeArrIndex) list += room->isBonusCountdown ? room->param + " " : "";
        return list;
    };
    // The entries are not trimmed: " 1" does not match category 1, so only 7 and 12 are marked.
    rooms().updateRoomBonusCountdownFeature("7,12, 1");
    EXPECT_EQ(marked(), "7 12 ");
    // Each list replaces the one before, so an empty one clears the marks. The callback is not
    // called a second time.
    rooms().updateRoomBonusCountdownFeature("");
    EXPECT_EQ(marked(), "");
    EXPECT_TRUE(rooms().roomBonusInitiated);
    EXPECT_EQ(heard, 1);
}

TEST_F(RoomTypesTest, OldCountersOfActiveRoomsAreRemoved) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    for (const char* key :
         {"_roomTypeCounter__dev12_rio", "_roomTypeCounter__dev12_off", "Ann_roomTypeCounter__dev12_rio"})
        cache.setValue("3", key);
    // No user name is set yet, so loading removes the counter whose key has nothing before
    // "_roomTypeCounter". The counter of the inactive room stays.
    load("rio 7 100 yes; off 8 1 no");
    EXPECT_FALSE(cache.valueExists("_roomTypeCounter__dev12_rio"));
    EXPECT_TRUE(cache.valueExists("_roomTypeCounter__dev12_off"));
    rooms().userName = "Ann";
    // Ann's counter is removed only now, since the key begins with the user's name, which was not
    // known at loading.
    rooms().onGameStarted(7, false);
    EXPECT_FALSE(cache.valueExists("Ann_roomTypeCounter__dev12_rio"));
}

}  // namespace
}  // namespace tilvora
