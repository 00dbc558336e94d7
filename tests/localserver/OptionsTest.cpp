/*
 * Checks that command line words turn into options, and that words which make no sense throw
 * instead of being passed over.
 */
#include "localserver/Options.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace tilvora::localserver {
namespace {

TEST(OptionsTest, SwitchesSayWhatTheyDoNotUnderstand) {
    const Options options =
        readOptions({"here", "--port", "9000", "--delay", "50", "--deal", "1,1;0,2;/14,1;", "--robots-do", "draw"});
    EXPECT_EQ(options.folder, "here");
    EXPECT_EQ(options.port, 9000);
    // The switch takes milliseconds and the option holds seconds, so 50 becomes 0.05.
    EXPECT_EQ(options.delay, 0.05);
    // In the deal a semicolon ends each tile and a slash begins the next rack.
    const std::vector<std::vector<Tile>> racks = {{{1, 1}, {0, 2}}, {{14, 1}}};
    EXPECT_EQ(options.rules.racks, racks);
    EXPECT_EQ(options.rules.robotsDo, HouseRules::Robots::Draw);

    const std::vector<std::string> wrong[] = {{"--dance"},        {"--port"},          {"--port", "70x"},
                                              {"--port", "0"},    {"--robots", "9"},   {"--robots-do", "win"},
                                              {"one", "another"}, {"--deal", "53,1;"}, {"--deal", "1,1;/1,1;"}};
    // The last word of the failing line is printed to tell the cases apart.
    for (const auto& words : wrong) EXPECT_THROW(readOptions(words), std::invalid_argument) << words.back();
}

}  // namespace
}  // namespace tilvora::localserver
