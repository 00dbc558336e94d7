/*
 * Starts real child processes, but with PATH cut down to one folder in which small shell scripts
 * bear the names of xdg-open, zenity, systemctl and systemd-run. A test makes a Programs, writes
 * the scripts, calls the code under test and judges it by the answer that reaches an Asker or by
 * the words that the scripts put into a file. The children run in real time while the platform's
 * clock is scripted, so the longer tests wait in short sleeps.
 */
#include "device/Outside.h"

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "base/Calendar.h"
#include "base/Clock.h"
#include "base/Platform.h"
#include "device/DesktopNotifications.h"

namespace tilvora {
namespace {

/// The folder for temporary files, or that of the tests where the system runs no programs from the first.
std::filesystem::path folderOfPrograms() {
    const std::filesystem::path usual = std::filesystem::temp_directory_path();
    struct statvfs disk = {};
    // Scripts could not be started from a folder mounted noexec, so they then go beside the test
    // program, which does run from where it is. If statvfs fails, the usual folder is taken.
    const bool runsNone = statvfs(usual.c_str(), &disk) == 0 && (disk.f_flag & ST_NOEXEC);
    return runsNone ? std::filesystem::read_symlink("/proc/self/exe").parent_path() : usual;
}

/// The only programs there are, for as long as it lives.
struct Programs {
    Programs() {
        std::filesystem::create_directories(folder);
        // With nothing else in PATH the scripts have to manage with what the shell itself offers,
        // such as printf, echo and [.
        setenv("PATH", folder.c_str(), 1);
    }
    ~Programs() {
        setenv("PATH", before.c_str(), 1);
        std::filesystem::remove_all(folder);
    }
    void write(const char* name, const char* script) const {
        // The nameless stream is closed at the end of this statement. A script still open for
        // writing could not be run.
        std::ofstream(folder / name) << script;
        chmod((folder / name).c_str(), 0755);
    }
    const std::filesystem::path folder = folderOfPrograms() / ("tilvora-outside" + std::to_string(getpid()));
    // Members are set before the constructor's body runs, so this is still the old PATH.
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
        // The case without a script has to come first, since a written xdg-open stays for the
        // cases after it. The last script exits with the result of its comparison, so "taken" also
        // proves that the address arrived whole.
        if (c.script) programs.write("xdg-open", c.script);
        outside.open("https://tilvora.example/a", {&asker, &Asker::onOpened});
        platform.clock().advance(0.1);
        EXPECT_EQ(asker.answer, c.answer) << c.name;
    }
}

/// Timers of the user's session, which shows the notice with the game's own program.
TEST(OutsideTest, TheSessionRemindsOfAGameThatHasEnded) {
    const Programs programs;
    const ScriptedPlatform platform;
    DesktopNotifications desktop;
    const std::filesystem::path session = programs.folder / "systemd", asked = programs.folder / "asked";
    setenv("XDG_RUNTIME_DIR", programs.folder.c_str(), 1);
    EXPECT_FALSE(desktop.remind(5, 60, "Gifts", "Come")) << "nobody looks after timers here";

    std::filesystem::create_directories(session / "transient");
    std::ofstream(session / "private").flush();
    for (const char* program : {"systemctl", "systemd-run"}) {
        programs.write(program, ("#!/bin/sh\nfor word in " + std::string(program) +
                                 " \"$@\"; do printf '%s|' \"$word\"; done >>'" + asked.string() + "'\n")
                                    .c_str());
    }
    const auto heard = [&](const std::string& last) {
        std::string text;
        // Waits up to 500 × 10 ms = 5 s for the word that is written last, then deletes the file
        // so that the next call hears new words alone. After a timeout it returns what is there
        // and the comparison fails.
        for (int i = 0; i < 500 && text.find(last) == std::string::npos; ++i) {
            usleep(10'000);  // programs of their own have a time of their own
            std::stringstream all;
            all << std::ifstream(asked).rdbuf();
            text = all.str();
        }
        std::filesystem::remove(asked);
        return text;
    };
    const std::string due = std::to_string(wallClock() / 1000 + 60);
    EXPECT_TRUE(desktop.remind(5, 60, "Gifts", "Come"));
    EXPECT_THAT(heard(std::filesystem::read_symlink("/proc/self/exe").string() + "|"),
                testing::StartsWith("systemctl|--user|stop|tilvora-reminder-5*.timer|systemd-run|--user|--collect|"
                                    "--unit=tilvora-reminder-5-" +
                                    due + "|--on-calendar=@" + due + "|"));

    // The timer runs out at once: the notice is shown, and a click on it opens the game.
    const std::string note = "printf '%s|' \"$@\" >>'" + asked.string() + "'\n";
    // Skips the options up to /bin/sh and runs that with the three words after it as they came,
    // but names the script game as the next one. "over|" is written when that has returned.
    programs.write("systemd-run",
                   ("#!/bin/sh\nwhile [ \"$1\" != /bin/sh ]; do shift; done\n\"$1\" \"$2\" \"$3\" \"$4\" '" +
                    (programs.folder / "game").string() + "'\nset over\n" + note)
                       .c_str());
    // The exit code of game tells whether the notice was clicked. After true it is started again
    // without arguments, and the empty word added to its list turns that into "game||".
    const struct {
        const char *clicks, *started;
    } cases[] = {{"false", ""}, {"true", "game||"}};
    for (const auto& c : cases) {
        programs.write("game", ("#!/bin/sh\nset game \"$@\" ''\n" + note + c.clicks).c_str());
        // Quotes and $HOME have to arrive letter by letter, though the text passes through a
        // shell.
        EXPECT_TRUE(desktop.remind(5, 60, "It's \"free\"", "$HOME; come"));
        EXPECT_THAT(heard("over|"),
                    testing::EndsWith("game|--notice|It's \"free\"\n$HOME; come||" + std::string(c.started) + "over|"));
    }
    desktop.forgetReminders();  // there is none: no program is troubled
    std::ofstream(session / "transient/tilvora-reminder-5.timer").flush();
    desktop.forgetReminders();
    EXPECT_EQ(heard("timer|"), "systemctl|--user|stop|tilvora-reminder-*.timer|");
    unsetenv("XDG_RUNTIME_DIR");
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
    // A path printed by a program that then fails must not be taken.
    const struct {
        const char *script, *answer;
    } cases[] = {{"#!/bin/sh\necho '/home/ann/My photo; 1.jpg'\n", "chosen: /home/ann/My photo; 1.jpg"},
                 {"#!/bin/sh\necho /home/ann\nexit 1\n", "chosen: "}};
    for (const auto& c : cases) {
        programs.write("zenity", c.script);
        EXPECT_TRUE(outside.canPickPicture());
        // The loop below waits for a text that is not empty, so the old answer must go first. The
        // "chosen: " before the path lets an empty path end the wait too.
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
