/*
 * Checks what the log keeps: its size, its last words at a crash, and how often it repeats a
 * trouble. The first two tests write real files in the test folder and read them back with
 * contentOf, removing old ones first because the log appends. The last one runs three hours on a
 * scripted clock and reads the error output.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <thread>

#include "base/Clock.h"
#include "base/Crashes.h"
#include "base/Errors.h"
#include "base/Log.h"
#include "base/LogFile.h"
#include "base/Platform.h"

namespace tilvora {
namespace {

std::string contentOf(const std::string& path) {
    std::ifstream file(path);
    return {std::istreambuf_iterator<char>(file), {}};
}

TEST(LogFile, GoesOnWhereItEndedAndStaysSmall) {
    const std::string path = testing::TempDir() + "small.log";
    std::filesystem::remove(path);
    // Each run opens the file anew, so the second must append to what the first left.
    for (int run = 0; run < 2; ++run) LogFile(path, 100).write("run " + std::to_string(run));
    EXPECT_EQ(contentOf(path), "run 0\nrun 1\n");
    LogFile log(path, 100);
    for (int i = 0; i < 50; ++i) log.write("line " + std::to_string(i));
    EXPECT_LE(std::filesystem::file_size(path), 100u);
    // When the file is full its lines move to ".old", so the two together stay within 200 bytes.
    EXPECT_LE(std::filesystem::file_size(path + ".old"), 100u);
    EXPECT_THAT(contentOf(path), testing::EndsWith("line 49\n"));
}

/// The memory checks of a test report the other signals themselves.
TEST(Log, TellsOfACrashOnceAndTheProgramEndsByItsSignal) {
    const std::string path = testing::TempDir() + "crash.log";
    std::filesystem::remove(path);
    // Runs in the child process of EXPECT_EXIT, which dies of the signal. The test itself then
    // reads the file it left behind.
    const auto crash = [&] {
        keepLog(path);
        logCrashes();
        writeLog("before");
        const auto fail = [] { std::raise(SIGABRT); };
        // Two threads fail at about the same time, yet only one report may be written.
        std::thread other(fail);
        fail();
        other.join();
    };
    EXPECT_EXIT(crash(), testing::KilledBySignal(SIGABRT), "");
    EXPECT_THAT(contentOf(path), testing::MatchesRegex("[0-9T:-]+Z before\n[0-9T:-]+Z Tilvora has crashed: SIGABRT\n"
                                                       "([^\n]+ \\[[^\n]+\\+0x[0-9a-f]+\\]\n)+"));
}

TEST(Log, TellsOnceAnHourOfATroubleThatGoesOn) {
    const ScriptedPlatform platform;
    testing::internal::CaptureStderr();
    for (int minute = 0; minute < 180; ++minute) {
        errors().noteTrouble("No answer");
        errors().noteTrouble("Refused:\n" + std::string(5'000'000, 'x'));  // as a server may say it
        platform.clock().advance(60);
    }
    const std::string log = testing::internal::GetCapturedStderr();
    // Two troubles, each told once in each of 3 hours, make 6 lines. The line break inside the
    // second must not add more.
    EXPECT_EQ(std::ranges::count(log, '\n'), 6);
    EXPECT_LT(log.size(), 1000U);
}

}  // namespace
}  // namespace tilvora
