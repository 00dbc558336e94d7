#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "base/LogFile.h"

namespace tilvora {
namespace {

std::string contentOf(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(LogFile, GoesOnWhereItEndedAndStaysSmall) {
    const std::string path = testing::TempDir() + "small.log";
    std::filesystem::remove(path);
    for (int run = 0; run < 2; ++run) LogFile(path, 100).write("run " + std::to_string(run));
    EXPECT_EQ(contentOf(path), "run 0\nrun 1\n");
    LogFile log(path, 100);
    for (int i = 0; i < 50; ++i) log.write("line " + std::to_string(i));
    EXPECT_LE(std::filesystem::file_size(path), 100u);
    EXPECT_LE(std::filesystem::file_size(path + ".old"), 100u);
    EXPECT_THAT(contentOf(path), testing::EndsWith("line 49\n"));
}

}  // namespace
}  // namespace tilvora
