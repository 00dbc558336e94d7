/*
 * Checks that stored values, the files under them and the device's id survive restarts, damage,
 * refused writes and kills. A test mostly lets one LocalStore write and go, then opens another by
 * the same name, which has to read everything back from the file. Others spoil or block the file
 * in between and check that the old content is kept and that the failure shows in isWhole, save or
 * the error output. The scripted platform supplies the folder, the clock and the device, and must
 * exist before a store is opened.
 */
#include "base/LocalStore.h"

#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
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
        // Read while the store still lives, so the file can't come from its destructor.
        EXPECT_TRUE(files().readStored("localInfo1.store"));
    }
    LocalStore store("localInfo1");
    ASSERT_TRUE(store.find("all"));
    EXPECT_EQ(*store.find("all"), Value(record));
    // Asking for the wrong type gives null and converts nothing.
    EXPECT_EQ(store.find("all")->get<std::string>(), nullptr);
    EXPECT_EQ(store.find("gone"), nullptr);
    const auto rights = std::filesystem::status(files().storageDirectory() + "/localInfo1.store").permissions();
    // The mask 077 covers group and others: none of their rights may be set on the file.
    EXPECT_EQ(rights & std::filesystem::perms(077), std::filesystem::perms::none);
}

TEST_F(LocalStoreTest, ADamagedFileIsKeptAside) {
    // The temporary store is gone at the end of this line, and by then it must have written its
    // file, as the clock is not moved before the file is read.
    LocalStore("s").set("a", 1);
    std::string bytes = *files().readStored("s.store");
    // One flipped bit in the last byte is enough for the file to count as damaged.
    bytes.back() ^= 1;
    files().store("s.store", bytes);
    {
        testing::internal::CaptureStderr();
        LocalStore store("s");
        EXPECT_NE(testing::internal::GetCapturedStderr(), "");
        EXPECT_EQ(store.find("a"), nullptr);
        EXPECT_EQ(files().readStored("s.store.damaged"), bytes);
    }
    // A second, different damage gets a name of its own, so the file kept first is not
    // overwritten.
    files().store("s.store", "another fault");
    EXPECT_FALSE(LocalStore("s").isWhole());
    EXPECT_EQ(files().readStored("s.store.damaged"), bytes);
    EXPECT_EQ(files().readStored("s.store.damaged-2"), "another fault");
}

/// For as long as it lives this process can't open another file.
struct NoDescriptors {
    NoDescriptors() {
        getrlimit(RLIMIT_NOFILE, &before);
        // Descriptors 0 to 2 are the standard streams, so with a limit of 3 no further one can be
        // given out. Only the soft limit changes; the hard one stays, so the destructor can raise
        // the soft one again.
        const rlimit none{3, before.rlim_max};
        setrlimit(RLIMIT_NOFILE, &none);
    }
    ~NoDescriptors() { setrlimit(RLIMIT_NOFILE, &before); }
    rlimit before{};
};

TEST_F(LocalStoreTest, WhatCannotBeReadForAMomentIsNotReplaced) {
    LocalStore("s").set("a", 1);
    const std::string id = device().id();
    {
        // Held in an optional so that the limit can be lifted while the store that failed to read
        // still lives.
        std::optional<NoDescriptors> now(std::in_place);
        LocalStore store("s");
        // An id that can't be read gives an empty one for now. A new id made here could replace
        // the real one, which must still be there at the end.
        EXPECT_EQ(device().id(), "");
        now.reset();
        EXPECT_FALSE(store.isWhole());
        store.set("a", 2);
        // Files can be opened again, but this store never saw the old content. Saving would
        // replace it with the little the store knows, so it refuses and "a" stays 1.
        EXPECT_FALSE(store.save());
    }
    LocalStore store("s");
    ASSERT_TRUE(store.find("a"));
    EXPECT_EQ(*store.find("a"), Value(1));
    EXPECT_EQ(device().id(), id);
}

TEST_F(LocalStoreTest, AFolderBelongsToOneProgram) {
    const std::string folder = files().storageDirectory() + "/players/ann";
    {
        Files first("", folder), second("", folder);
        EXPECT_TRUE(first.claimStorage("game"));
        EXPECT_FALSE(second.claimStorage("game"));
        EXPECT_TRUE(second.claimStorage("servers"));  // of the game beside them
        // With a folder given there is no moving on to another one, so a name already claimed
        // there simply fails.
        EXPECT_FALSE(Files("", folder).claimSomeStorage("servers"));
    }
    // The claims ended with their owners, so the same name is free again.
    EXPECT_TRUE(Files("", folder).claimStorage("game"));
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);

    setenv("XDG_DATA_HOME", folder.c_str(), 1);
    Files first, second;
    // The order matters: && lets the first claim the plain folder, so the second has to move on to
    // the one ending in "-2".
    EXPECT_TRUE(first.claimSomeStorage("servers") && second.claimSomeStorage("servers"));
    EXPECT_EQ(second.storageDirectory(), first.storageDirectory() + "-2");
    // The variable belongs to the whole process and would send later tests to this folder.
    unsetenv("XDG_DATA_HOME");
}

TEST_F(LocalStoreTest, AValueThatIsTooDeepCostsOnlyItsDepth) {
    Value deep = 1;
    for (int i = 0; i < 200; ++i) deep = Value::List{std::move(deep)};
    LocalStore("s").set("deep", std::move(deep));
    // This store first reads the file with the deep value and then writes it again. If the depth
    // made the file unreadable, "a" or "deep" would be missing below.
    LocalStore("s").set("a", 1);
    LocalStore store("s");
    EXPECT_TRUE(store.find("a") && store.find("deep"));
}

TEST_F(LocalStoreTest, ADeviceThatRefusesIsTold) {
    const std::string folder = files().storageDirectory();
    std::filesystem::create_directories(folder + "/s.store.new");  // in the way of the new file
    LocalStore store("s");
    testing::internal::CaptureStderr();
    // Two failed saves, but only one message is expected.
    for (int i = 0; i < 2; ++i) {
        store.set("a", i);
        EXPECT_FALSE(store.save());
    }
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              folder + "/s.store can't be written, and what changes is lost when this run ends: Is a directory\n");
    std::filesystem::remove(folder + "/s.store.new");
    // Nothing was set since the failure, so the store must still know that it has something to
    // write.
    EXPECT_TRUE(store.save());
}

/// Writes the numbers from 1 on under two keys and tells each that is saved, until it is killed.
[[noreturn]] void writeForEver(const std::string& folder, int teller) {
    ScriptedPlatform platform({.storageDirectory = folder});
    LocalStore store("s");
    for (int i = 1;; ++i) {
        store.set("a", i);
        // Changes the length of the file from save to save and stands between two equal numbers. A
        // mixture of two states would show as "a" and "c" that differ.
        store.set("b", std::string(static_cast<size_t>(i % 5000), 'x'));
        store.set("c", i);
        // The number is sent only after the save has succeeded, so whatever the reader hears must
        // be on the disk. _exit leaves the forked child without running the exit handlers it took
        // over from the test program.
        if (!store.save() || write(teller, &i, sizeof i) != sizeof i) _exit(1);
    }
}

TEST_F(LocalStoreTest, AKillAtAnyMomentLeavesTheOldOrTheNewState) {
    for (int round = 0; round < 40; ++round) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t writer = fork();
        if (writer == 0) writeForEver(files().storageDirectory(), ends[1]);
        // With the parent's copy closed, the read below ends if the writer dies early, instead of
        // waiting for ever.
        close(ends[1]);
        int saved = 0;
        // Lets the writer get a different distance in each round: round 7 waits for 3 numbers and
        // then sleeps 49 microseconds.
        for (int i = 0; i < 1 + round % 5; ++i) ASSERT_EQ(read(ends[0], &saved, sizeof saved), sizeof saved) << round;
        usleep(static_cast<useconds_t>(round * 7));  // somewhere in the next save: a real process has no clock to turn
        kill(writer, SIGKILL);
        waitpid(writer, nullptr, 0);
        close(ends[0]);
        LocalStore store("s");
        ASSERT_TRUE(store.isWhole() && store.find("a")) << round;
        // A further save may have finished before the kill, so the stored number can be larger
        // than the last one told, but never smaller.
        ASSERT_GE(*store.find("a")->get<int64_t>(), saved) << round;
        ASSERT_EQ(*store.find("a"), *store.find("c")) << round;
    }
}

TEST_F(LocalStoreTest, PathsStayInTheirFolder) {
    // Three ways out of the folder and a path that names nothing. Steps that stay inside, such as
    // "deep/./er/x" below, are allowed.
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
    // Blanks and line ends around the id, as an editor may leave them, do no harm.
    files().store("device-id", " " + id + "\r\n");
    EXPECT_EQ(device().id(), id);
    // Not a valid id, so a new one takes its place.
    files().store("device-id", "12a");
    EXPECT_NE(device().id(), "12a");
    EXPECT_EQ(files().readStored("device-id.damaged"), "12a");  // it may bring an account back
}

TEST_F(LocalStoreTest, TheDeviceKnowsLanguageAndCountry) {
    const struct {
        // A country counts only as letters, so the region 419 gives none. POSIX, C and an empty
        // locale name no language and fall back to English.
        const char *locale, *language, *country;
    } cases[] = {{"de_AT.UTF-8", "de", "AT"}, {"en_US", "en", "US"}, {"sr_RS@latin", "sr", "RS"}, {"pt", "pt", ""},
                 {"es_419", "es", ""},        {"POSIX", "en", ""},   {"C.UTF-8", "en", ""},       {"", "en", ""}};
    for (const auto& c : cases) {
        EXPECT_EQ(languageOf(c.locale), c.language) << c.locale;
        EXPECT_EQ(countryOf(c.locale), c.country) << c.locale;
    }
}

}  // namespace
}  // namespace tilvora
