#include "base/LocalStore.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <limits>

#include "base/Clock.h"
#include "base/Device.h"
#include "base/Files.h"
#include "base/Platform.h"

namespace tilvora {
namespace {

struct LocalStoreTest : testing::Test {
    ScriptedPlatform platform;
};

TEST_F(LocalStoreTest, ValuesKeepTheirTypes) {
    const Value::Record record{{"nothing", {}},
                               {"flag", false},
                               {"whole", std::numeric_limits<int64_t>::min()},
                               {"real", 0.1},
                               {"text", "ü\0x"},
                               {"moment", Moment{-5}},
                               {"list", Value::List{1, "1", Value::Record{{"a", 2.0}}}}};
    {
        LocalStore store("localInfo1");
        store.set("all", record);
        store.set("gone", 1);
        store.erase("gone");
        platform.clock().advance(0);  // written at the end of the turn
        EXPECT_TRUE(files().readStored("localInfo1.store"));
    }
    LocalStore store("localInfo1");
    ASSERT_TRUE(store.find("all"));
    EXPECT_EQ(*store.find("all"), Value(record));
    EXPECT_EQ(store.find("all")->get<std::string>(), nullptr);
    EXPECT_EQ(store.find("gone"), nullptr);
    const auto rights = std::filesystem::status(files().storageDirectory() + "/localInfo1.store").permissions();
    EXPECT_EQ(rights & std::filesystem::perms(077), std::filesystem::perms::none);
}

TEST_F(LocalStoreTest, ADamagedFileIsKeptAside) {
    { LocalStore("s").set("a", 1); }
    std::string bytes = *files().readStored("s.store");
    bytes.back() ^= 1;
    files().store("s.store", bytes);
    LocalStore store("s");
    EXPECT_EQ(store.find("a"), nullptr);
    EXPECT_EQ(files().readStored("s.store.damaged"), bytes);
}

TEST_F(LocalStoreTest, AValueThatIsTooDeepCostsOnlyItsDepth) {
    Value deep = 1;
    for (int i = 0; i < 200; ++i) deep = Value::List{std::move(deep)};
    LocalStore("s").set("deep", std::move(deep));
    LocalStore("s").set("a", 1);
    LocalStore store("s");
    EXPECT_TRUE(store.find("a") && store.find("deep"));
}

TEST_F(LocalStoreTest, ADeviceThatRefusesIsTold) {
    const std::string folder = files().storageDirectory();
    std::filesystem::create_directories(folder + "/s.store.new");  // in the way of the new file
    LocalStore store("s");
    store.set("a", 1);
    EXPECT_FALSE(store.save());
    std::filesystem::remove(folder + "/s.store.new");
    EXPECT_TRUE(store.save());
}

/// Writes the numbers from 1 on under two keys, until it is killed.
[[noreturn]] void writeForEver(const std::string& folder) {
    ScriptedPlatform platform({.storageDirectory = folder});
    LocalStore store("s");
    for (int i = 1;; ++i) {
        store.set("a", i);
        store.set("b", std::string(static_cast<size_t>(i % 5000), 'x'));
        store.set("c", i);
        store.save();
    }
}

TEST_F(LocalStoreTest, AKillAtAnyMomentLeavesTheOldOrTheNewState) {
    int written = 0;
    for (int round = 0; round < 100; ++round) {
        const pid_t writer = fork();
        if (writer == 0) writeForEver(files().storageDirectory());
        usleep(static_cast<useconds_t>(2000 + round * 97));  // a real process: there is no clock to turn
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        LocalStore store("s");
        ASSERT_FALSE(files().readStored("s.store.damaged")) << round;
        if (!store.find("a")) continue;
        ++written;
        ASSERT_EQ(*store.find("a"), *store.find("c")) << round;
    }
    EXPECT_GT(written, 20);
}

TEST_F(LocalStoreTest, PathsStayInTheirFolder) {
    for (const char* place : {"../x", "/etc/passwd", "a/../../x", ""}) {
        EXPECT_FALSE(files().store(place, "x")) << place;
        EXPECT_FALSE(files().readStored(place)) << place;
        EXPECT_FALSE(files().readApp(place)) << place;
    }
    const std::filesystem::path folder = files().storageDirectory();
    std::filesystem::create_directory(folder);
    std::filesystem::permissions(folder, std::filesystem::perms(0755));
    EXPECT_TRUE(files().store("deep/er/x", "1"));
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms(0755));  // somebody else's folder
    EXPECT_EQ(files().readStored("deep/./er/x"), "1");
}

TEST_F(LocalStoreTest, TheDeviceKeepsItsId) {
    const std::string id = device().id();
    EXPECT_EQ(id.size(), 15u);
    EXPECT_EQ(device().id(), id);
    files().store("device-id", "12a");
    EXPECT_NE(device().id(), "12a");
    EXPECT_EQ(languageOf("de_DE.UTF-8") + languageOf("C") + languageOf("") + languageOf("pt"), "deenenpt");
}

}  // namespace
}  // namespace tilvora
