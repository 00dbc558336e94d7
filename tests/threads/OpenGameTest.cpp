/*
 * Starts one game twice on the same storage folder and checks which start gets it. A forked child
 * waits at a pipe while the parent builds its Platform, then tries to build its own and reports a
 * Fate as its exit code. The parent turns its network and loop until the child's link reaches
 * Game, or just once when it is ending.
 */
#include "base/OpenGame.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>

#include "base/App.h"
#include "base/Platform.h"
#include "base/RealNetwork.h"

namespace tilvora {
namespace {

enum Fate { HasTheFolder, IsLedToTheOpenGame, Fails };

/// The same game, started once more in a process of its own when `go` says so. It ends with its fate.
pid_t startAgain(const PlatformOptions& options, const int (&go)[2]) {
    // Forked while the parent has no live Platform, so the child inherits no loop or folder from
    // one.
    const pid_t process = fork();
    if (process != 0) return process;
    close(go[1]);  // else it would wait for ever when the test has failed
    char word = 0;
    // A closed pipe without a byte reads as 0, which ends the child too.
    if (read(go[0], &word, 1) != 1) _exit(Fails);
    try {
        const Platform platform(options);
        _exit(HasTheFolder);
    } catch (const GameIsOpen&) {
        _exit(IsLedToTheOpenGame);
    } catch (const std::exception&) {
        _exit(Fails);
    }
}

struct Game : Owner {
    Game() { app().listen(STARTED_AGAIN, this, &Game::onStartedAgain); }
    // The brackets make even an empty link leave "[]", so the test's wait on heard.empty() ends.
    void onStartedAgain(std::string& link) { heard += "[" + link + "]"; }
    std::string heard;
};

TEST(OpenGame, TakesTheLinksOfOtherStartsUntilItEnds) {
    const std::string longest(1990, '7');
    // Other runs of this test may go on at the same time.
    const std::string folder = testing::TempDir() + "Ann's дом " + std::string(150, 'o') + std::to_string(getpid());
    const struct {
        std::string link;
        bool isEnding;
        std::string heard;
        Fate fate;
    } cases[] = {{"https://friends.example/7", false, "[https://friends.example/7]", IsLedToTheOpenGame},
                 {longest, false, "[" + longest + "]", IsLedToTheOpenGame},
                 {"", false, "[]", IsLedToTheOpenGame},
                 {"https://friends.example/7", true, "", HasTheFolder}};
    for (const auto& c : cases) {
        const PlatformOptions options{.storageDirectory = folder, .isAlone = true, .link = c.link};
        int go[2];
        ASSERT_EQ(pipe(go), 0);
        const pid_t other = startAgain(options, go);
        {
            const Platform platform(options);
            const Game game;
            // Quits before the byte is written, so the child can't try the folder before the game
            // is ending.
            if (c.isEnding) loop().quit();
            ASSERT_EQ(write(go[1], "!", 1), 1);
            do {
                static_cast<RealNetwork&>(Network::current()).wait(10);
                loop().turn();
            } while (game.heard.empty() && !c.isEnding);
            EXPECT_EQ(game.heard, c.heard);
            EXPECT_EQ(std::filesystem::status(options.storageDirectory + "/game.calls").permissions(),
                      std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
        }
        // The parent's Platform is gone by now; waiting inside the block would hang if the child
        // needed the folder freed first.
        int status = 0;
        waitpid(other, &status, 0);
        EXPECT_EQ(WEXITSTATUS(status), c.fate) << c.link;
        close(go[0]);
        close(go[1]);
    }
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace tilvora
