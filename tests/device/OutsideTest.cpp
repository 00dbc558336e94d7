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

/// The only programs there are, for as long as it lives.
struct Programs {
    Programs() {
        std::filesystem::create_directories(folder);
        setenv("PATH", folder.c_str(), 1);
    }
    ~Programs() {
        setenv("PATH", before.c_str(), 1);
        std::filesystem::remove_all(folder);
    }
    void write(const char* name, const char* script) const {
        std::ofstream(folder / name) << script;
        chmod((folder / name).c_str(), 0755);
    }
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("tilvora-outside" + std::to_string(getpid()));
    const std::string before = std::getenv("PATH");
};

TEST(OutsideTest, SaysWhetherAProgramTookAnAddress) {
    const Programs programs;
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
    for (const auto& c : cases) {
        if (c.script) programs.write("xdg-open", c.script);
        outside.open("https://tilvora.example/a", {&asker, &Asker::onOpened});
        platform.clock().advance(0.1);
        EXPECT_EQ(asker.answer, c.answer) << c.name;
    }
}

TEST(OutsideTest, AsksTheDesktopForAPicture) {
    struct Asker : Owner {
        void onPicture(std::string& path) { answer = "chosen: " + path; }
        std::string answer;
    } asker;
    const Programs programs;
    ScriptedPlatform platform;
    setenv("DISPLAY", ":0", 0);
    SystemOutside outside;
    EXPECT_FALSE(outside.canPickPicture());
    const struct {
        const char *script, *answer;
    } cases[] = {{"#!/bin/sh\necho '/home/ann/My photo; 1.jpg'\n", "chosen: /home/ann/My photo; 1.jpg"},
                 {"#!/bin/sh\necho /home/ann\nexit 1\n", "chosen: "}};
    for (const auto& c : cases) {
        programs.write("zenity", c.script);
        EXPECT_TRUE(outside.canPickPicture());
        asker.answer.clear();
        outside.pickPicture({&asker, &Asker::onPicture});
        for (int i = 0; i < 500 && asker.answer.empty(); ++i) {
            usleep(10'000);  // a program of its own has a time of its own
            platform.clock().advance(0.2);
        }
        EXPECT_EQ(asker.answer, c.answer);
    }
}

}  // namespace
}  // namespace tilvora
