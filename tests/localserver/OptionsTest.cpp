#include "localserver/Options.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "localserver/LogFile.h"

namespace tilvora::localserver {
namespace {

TEST(OptionsTest, SwitchesSayWhatTheyDoNotUnderstand) {
    const Options options =
        readOptions({"here", "--port", "9000", "--delay", "50", "--deal", "1,1;0,2;/14,1;", "--robots-do", "draw"});
    EXPECT_EQ(options.folder, "here");
    EXPECT_EQ(options.port, 9000);
    EXPECT_EQ(options.delay, 0.05);
    const std::vector<std::vector<Tile>> racks = {{{1, 1}, {0, 2}}, {{14, 1}}};
    EXPECT_EQ(options.rules.racks, racks);
    EXPECT_EQ(options.rules.robotsDo, HouseRules::Robots::Draw);

    const std::vector<std::string> wrong[] = {{"--dance"},        {"--port"},          {"--port", "70x"},
                                              {"--port", "0"},    {"--robots", "9"},   {"--robots-do", "win"},
                                              {"one", "another"}, {"--deal", "53,1;"}, {"--deal", "1,1;/1,1;"}};
    for (const auto& words : wrong) EXPECT_THROW(readOptions(words), std::invalid_argument) << words.back();
}

TEST(OptionsTest, TheLogStaysSmall) {
    const std::string path = testing::TempDir() + "small.log";
    LogFile log(path, 100);
    for (int i = 0; i < 50; ++i) log.write("line " + std::to_string(i));
    EXPECT_LE(std::filesystem::file_size(path), 100u);
    EXPECT_LE(std::filesystem::file_size(path + ".old"), 100u);
    std::ifstream file(path);
    const std::string text{std::istreambuf_iterator<char>(file), {}};
    EXPECT_THAT(text, testing::EndsWith("line 49\n"));
}

}  // namespace
}  // namespace tilvora::localserver
