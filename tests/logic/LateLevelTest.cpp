/*
 * Lets a player win in the first turn, then puts the stored account back to its state before that
 * turn, so the win is shown by the client but missing from the service. The tests compare the
 * client's model with the stored account while the count is late, when coins are added meanwhile
 * and when the count does not come. winAndGoHome() has to run first, because it fills the account
 * that count() saves later.
 */
#include <gtest/gtest.h>

#include "base/ScriptedServices.h"
#include "logic/community/CommunityManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

/// Lays a whole rack in the first turn, of which the service knows nothing yet.
struct Winner : TestClient {
    static Options options() {
        std::vector<Tile> winning;
        // Seven numbers in two kinds each make 14 tiles, the rack of the first player; the robot
        // gets a single tile.
        for (int number = 1; number <= 7; ++number)
            winning.insert(winning.end(), {tileOf(0, number), tileOf(1, number)});
        return {
            .delay = 0.2,
            .rules = {.countdown = 5, .robotPause = 0.2, .robots = 1, .seed = 7, .racks = {winning, {tileOf(3, 1)}}}};
    }
    Winner() : TestClient(options()) {}

    bool winAndGoHome() {
        if (!enterRoom() || !waitFor(60, [] { return models().game.isSelfTurn(); })) return false;
        wait(2);
        // A copy, since account() refers to the record that the won game is about to change.
        const localserver::Account before = account();
        takeTurn();
        waitFor(1, [&] { return account().gamesWon > before.gamesWon; });
        after = account();
        servers.accounts.save(before);
        wait(5);
        UserAccount& known = models().game.account;
        known.level = {known.selfUser->gameSkill, known.selfUser->rankPercent};  // the results have told it
        return goHome();
    }
    void count() { servers.accounts.save(after); }
    const localserver::Account& account() const { return *servers.accounts.member(member()); }
    static std::string member() { return models().game.account.selfUser->memID; }
    /// "2: 30 %, 525 coins"
    static std::string shown() {
        const Wallet& wallet = models().game.account;
        return toText(wallet.level.skill) + ": " + toText(wallet.level.rankPercent) + " %, " +
               toText(wallet.shownBalance()) + " coins";
    }
    // Same form as shown(), so the two texts match just when skill, percentage and balance agree.
    static std::string of(const localserver::Account& one) {
        return toText(one.skill) + ": " + toText(one.rankPercent) + " %, " + toText(one.balance) + " coins";
    }
    void logIn(const char* player) {
        BasicSessionManager::instance().goToLoginScreen();
        wait(1);
        phone.network.id = player;
        goHome();
    }

    ScriptedServices phone;
    localserver::Account after;
};

TEST(LateLevel, AWonGameThatTheServiceCountsLateIsNeverTakenBack) {
    void (*const meanwhile[])(Winner&) = {
        [](Winner&) {},
        [](Winner& player) { player.lookAway(3); },
        [](Winner& player) {
            player.logIn("8");
            EXPECT_EQ(player.shown(), player.of(player.account())) << "a new player";
            player.logIn("7");
        },
    };
    for (const auto happens : meanwhile) {
        for (const double late : {5.0, 20.0}) {  // seconds
            Winner player;
            player.phone.network.id = "7";
            ASSERT_TRUE(player.winAndGoHome());
            happens(player);
            // With late = 5 this checks five times, at 0 to 4, that the win is still shown
            // although the stored account lacks it.
            for (double seconds = 0; seconds < late; ++seconds) {
                player.wait(1);
                ASSERT_EQ(player.shown(), player.of(player.after)) << seconds;
            }
            player.count();
            // Time to read the counted win, which must replace the one shown and not be added to
            // it.
            player.wait(10);
            EXPECT_EQ(player.shown(), player.of(player.after));
        }
    }
}

/// After a game, players buy coins for the next one.
TEST(LateLevel, CoinsThatAreBoughtMeanwhileCountAtOnce) {
    Winner player;
    player.phone.network.id = "7";
    ASSERT_TRUE(player.winAndGoHome());
    localserver::Account richer = player.account();
    // The 600 coins go on top of the balance without the win, and the model has to follow that
    // sum.
    richer.balance += 600;
    player.servers.accounts.save(richer);
    CommunityManager::instance().checkBalance();
    player.wait(2);
    EXPECT_EQ(player.account().balance, models().game.account.userBalance);
}

/// A mistake of the operator's, which they mend.
TEST(LateLevel, AFallThatLastsIsShown) {
    Winner player;
    player.phone.network.id = "7";
    ASSERT_TRUE(player.winAndGoHome());
    // Far beyond the 20 seconds for which the first test expects the win to stay: by now the lower
    // account is believed.
    player.wait(60);
    EXPECT_EQ(player.shown(), player.of(player.account()));
}

}  // namespace
}  // namespace tilvora
