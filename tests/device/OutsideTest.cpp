#include "device/Outside.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "base/Clock.h"
#include "base/Platform.h"

namespace tilvora {
namespace {

TEST(OutsideTest, SaysWhetherAProgramTookAnAddress) {
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("tilvora-outside" + std::to_string(getpid()));
    std::filesystem::create_directories(folder);
    const std::string program = folder / "xdg-open", before = std::getenv("PATH");
    struct Asker : Owner {
        void onOpened(bool& isTaken) { answer = isTaken ? "taken" : "not taken"; }
        std::string answer;
    } asker;
    ScriptedPlatform platform;
    SystemOutside outside;
    const struct {
        const char *name, *script, *answer;
    } cases[] = {
        {"there is no such program", nullptr, "not taken"},
        {"it finds nobody who takes it", "#!/bin/sh\nexit 3\n", "not taken"},
        {"it opens it", "#!/bin/sh\n[ \"$1\" = https://tilvora.example/a ]\n", "taken"},
    };
    setenv("PATH", folder.c_str(), 1);
    for (const auto& c : cases) {
        if (c.script) std::ofstream(program) << c.script;
        chmod(program.c_str(), 0755);
        outside.open("https://tilvora.example/a", {&asker, &Asker::onOpened});
        platform.clock().advance(0.1);
        EXPECT_EQ(asker.answer, c.answer) << c.name;
    }
    setenv("PATH", before.c_str(), 1);
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace tilvora
