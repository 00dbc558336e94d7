/*
 * Simulates the economy of a player's month without playing any tiles. A game is a call to the
 * ledger at its start and another at its end, with a random number deciding the winner in between,
 * and after each game the player collects the daily bonus and prizes through the same calls that
 * answer a client. Balance and skill live in the accounts, which ledger and calls share, so each
 * result decides which room the player can enter next. One test plays for 30 days, the other only
 * walks out of games.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "base/Clock.h"
#include "base/Platform.h"
#include "base/Random.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "localserver/Accounts.h"
#include "localserver/RoomTypes.h"
#include "localserver/community/BonusCalls.h"
#include "localserver/community/Call.h"
#include "localserver/community/MissionCalls.h"
#include "localserver/game/Ledger.h"
#include "localserver/robots/Robot.h"

namespace tilvora::localserver {
namespace {

/// Somebody who plays against two robots each evening. A win is a matter of chance: one game in three against robots
/// that are as good as the player, and more against weaker ones.
struct Evenings {
    explicit Evenings(int itsStrength) : strength(itsStrength) {}

    const Account& account() const { return *accounts.withID(id); }
    void ask(std::vector<CallKind> kinds, std::string_view path, std::vector<std::string> parts = {}) {
        // The call gets a pointer to this copy, so the player it sees stays as it was when it
        // asked, whatever happens to the stored account.
        const Account player = account();
        // The path must occur in one of the kinds, because the result is used without a check.
        const auto kind = std::ranges::find_if(kinds, [&](const CallKind& one) { return contains(one.path, path); });
        answer = kind->answer({.parts = std::move(parts), .player = &player, .body = Xml("Nothing")});
    }
    /// The daily bonus and all missions.
    void collect() {
        ask(BonusCalls(accounts).kinds(), "collectdailybonus");
        ask(MissionCalls(accounts).kinds(), "usergiftcampaign");
        // Parsed before the loop, since each prize request in it overwrites the answer.
        const auto missions = parseXml(answer);
        for (const Xml& mission : missions->children()) {
            if (mission.child("CampaignType").text() != "CompleteMissions") continue;
            ask(MissionCalls(accounts).kinds(), "giveusercampaignprize", {mission.attribute("CampaignID")});
        }
    }
    /// The dearest room that the player may enter and can pay.
    const RoomType& dearest() const {
        // The practice room is the fallback when nothing dearer is open. Only a higher price
        // replaces the best so far, so of equally dear rooms the first stays.
        const RoomType* best = &roomType(PRACTICE_ROOMS);
        for (const RoomType& type : roomTypes()) {
            const bool isOpen = type.price <= account().balance && type.fromSkill <= account().skill;
            if (isOpen && type.seats > 2 && type.price > best->price) best = &type;
        }
        return *best;
    }
    bool play(const RoomType& type) {
        const std::string player = account().membershipID;
        // Starting the game also tells how strong the opposition is, so this must come before the
        // chance is worked out.
        const int better = strength - ledger.onGameStarted(type, {player}, 2);
        // Equal strength gives 1/3, and two levels better gives about 0.45. Six levels worse would
        // fall below zero, so the chance is held at 0.02.
        const bool isWon = random.real() < std::clamp(1 / 3. + 0.06 * better, 0.02, 0.98);
        // The player's place in the list carries the result: first after a win, second after a
        // loss.
        ledger.onGameEnded(type,
                           isWon ? std::vector<std::string>{player, "", ""} : std::vector<std::string>{"", player, ""});
        collect();
        return isWon;
    }
    void leave(const RoomType& type) {
        ledger.onGameStarted(type, {account().membershipID}, 2);
        ledger.onGameLeft(type, account().membershipID);
        collect();
    }

    int strength;
    ScriptedPlatform platform;
    // The ledger refers to the accounts and the id comes from opening one in them, so both must be
    // declared below this member.
    Accounts accounts;
    Ledger ledger{accounts};
    Random random{7};
    int id = accounts.open({.userName = "ann"}, "pw").id;
    std::string answer;
};

TEST(MonthTest, EverybodyWinsAFairShareAndCanAlwaysPlay) {
    for (const int strength : {LOWEST_STRENGTH, 0, HIGHEST_STRENGTH}) {
        Evenings player(strength);
        int played = 0, won = 0, practised = 0;
        for (int day = 0; day < 30; ++day) {
            for (int game = 0; game < 6; ++game) {
                const RoomType& type = player.dearest();
                const bool isWon = player.play(type);
                // Only games that cost something count towards the share of wins; practice games
                // are counted apart.
                type.price > 0 ? won += isWon : ++practised;
                played += type.price > 0;
            }
            player.platform.clock().advance(23.5 * 60 * 60);
        }
        // With all 180 games paid for, 37 to 89 wins would pass.
        EXPECT_GT(won, played / 5) << strength;
        EXPECT_LT(won, played / 2) << strength;
        EXPECT_LT(practised, 30) << strength;
    }
}

TEST(MonthTest, NobodyEarnsByLeavingGames) {
    Evenings player(0);
    player.collect();
    // Taken after the first collecting, so that those rewards do not count as earned by leaving.
    const int before = player.account().balance;
    for (int game = 0; game < 30; ++game) player.leave(roomType(game % 3 < 2 ? ORDINARY_ROOMS : ONE_ON_ONE_ROOMS));
    EXPECT_LT(player.account().balance, before);
}

}  // namespace
}  // namespace tilvora::localserver
