/*
 * Checks that readOptions() turns the words of a command line into Options or refuses them with an
 * exact message, and that a link sets nothing but itself, with friendOf() reading the friend from
 * it.
 */
#include "game/start/Options.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace tilvora {
namespace {

TEST(GameOptions, AreReadOrSayWhatIsWrong) {
    // A word without dashes is a parameter when it has the form name=value, and a link when it is
    // an address. Presses are split at the comma only, so a,b/c gives a and b/c.
    const Options options = readOptions({"--size", "2400x1080", "--phone", "cancelled", "--lookbook", "--press",
                                         "a,b/c", "Enviroment=2", "https://friends.example/7", "--push", "inbox"});
    EXPECT_EQ(options.window.width, 2400);
    EXPECT_EQ(options.window.height, 1080);
    EXPECT_EQ(options.phone, PaymentEnd::Cancelled);
    EXPECT_TRUE(options.isLookbook);
    EXPECT_EQ(options.presses, (std::vector<std::string>{"a", "b/c"}));
    EXPECT_EQ(options.platform.parameters.at("Enviroment"), "2");
    EXPECT_EQ(options.platform.link, "https://friends.example/7");
    EXPECT_EQ(options.push, "AppNotifications_22");

    const struct {
        std::vector<std::string> words;
        const char* reason;
    } cases[] = {{{"--sise", "1x1"}, "Nothing is known of --sise"},
                 {{"--size"}, "--size needs a value"},
                 {{"--size", "large"}, "A size is written as 1280x720, not as large"},
                 {{"--inches", "wide"}, "wide is not a number from 1"},
                 {{"--app", "nowhere"}, "There is no Config.xml in nowhere"},
                 {{"--phone", "broken"}, "A payment is paid, waits, cancelled or failed, not broken"},
                 {{"--push", "rain"}, "A push is about inbox or offer, not rain"},
                 {{"--open", "settings"}, "--open goes with --picture: windows of a running game open by themselves"}};
    for (const auto& c : cases) {
        try {
            readOptions(c.words);
            // Reached only when nothing was thrown, so the reason names the message that failed to
            // come.
            ADD_FAILURE() << c.reason;
        } catch (const std::invalid_argument& error) {
            EXPECT_STREQ(error.what(), c.reason);
        }
    }
}

/// Any web page can open one.
TEST(GameOptions, ALinkNamesAFriendAndSetsNothing) {
    const struct {
        const char *link, *friendId;
    } cases[] = {{"https://friends.example/friend/7", "7"},
                 {"https://friends.example/friend/7?from=chat12", "7"},
                 {"https://friends.example/join?friend=7&from=chat12", "7"},
                 {"https://friends.example:7701", ""},
                 {"tilvora:7", "7"},
                 {"TILVORA://7", "7"},
                 {"tilvora:", ""},
                 {"tilvora:%37", ""},
                 {"tilvora:?Enviroment=7", "7"},
                 {"tilvora:7 --storage=home", ""},
                 {"tilvora:7\",\"error\":\"7", ""}};
    // The escape %37 stands for 7 but is not unescaped, and a number followed by a space or a
    // quote names nobody. Even ?Enviroment=7, which as a bare word would set a parameter, gives
    // only a friend here.
    for (const auto& c : cases) {
        const PlatformOptions platform = readOptions({c.link}).platform;
        EXPECT_EQ(friendOf(platform.link), c.friendId) << c.link;
        EXPECT_TRUE(platform.parameters.empty() && platform.storageDirectory.empty()) << c.link;
    }
}

}  // namespace
}  // namespace tilvora
