/*
 * Drives the whole game with random taps on whatever can be pressed, while the line, the service
 * and the player's attention fail at random, and then checks that no harm stays behind. One seed
 * feeds both the rules of the game and the choices of the player, and the presses and troubles are
 * gathered in a story that is shown beside the seed when a check fails. Each round takes 40 steps,
 * ends the troubles, goes home, looks for leftovers and begins another game.
 */
#include <gtest/gtest.h>

#include "base/Random.h"
#include "base/ScriptedServices.h"
#include "game/layers/GameManager.h"
#include "game/table/AutoModePanel.h"
#include "game/windows/GeneralView.h"
#include "tests/FromOutside.h"
#include "tests/game/FingerPlayer.h"
#include "tests/game/PressableButtons.h"

namespace tilvora {
namespace {

/// Presses whatever is there, sometimes twice, on a slow line that breaks now and then. Some calls come late or never,
/// and the player looks away in between.
struct Impatient : FingerPlayer {
    explicit Impatient(unsigned seed)
        : FingerPlayer(
              {.delay = 0.4, .rules = {.countdown = 5, .turnSeconds = 20, .robotPause = 1, .robots = 2, .seed = seed}}),
          chance(static_cast<int>(seed)) {
        readsInbox = true;
    }

    template <class Any, size_t COUNT>
    const Any& anyOf(const Any (&all)[COUNT]) {
        // A braced list given here lives until the end of the calling statement, so the reference
        // may be used there but not kept.
        return all[chance.whole(0, COUNT - 1)];
    }
    void press() {
        const auto buttons = pressableButtons();
        if (buttons.empty()) return (void)wait(1);
        const auto& [name, place] = buttons[static_cast<size_t>(chance.whole(0, static_cast<int>(buttons.size()) - 1))];
        // Only the last part of the name is told; without a slash npos + 1 is 0, which keeps all
        // of it.
        story += name.substr(name.rfind('/') + 1) + " ";
        for (int taps = chance.whole(0, 4) == 0 ? 2 : 1; taps > 0; --taps) {
            // The second tap goes to the same place, not to the same button, so it may hit what
            // the first one has opened.
            finger().tap(place);
            wait(0.2);
        }
        wait(anyOf({0.1, 0.5, 1.0, 3.0, 8.0}));
    }
    void haveTrouble() {
        using localserver::Mishap;
        constexpr const char* CALLS[] = {"login/", "rooms/",   "CreateDefaultRoom", "playerInfo",     "userRequests",
                                         "users/", "products", "collectdailybonus", "userdailybonus", "TimerGift"};
        const char* const call = anyOf(CALLS);
        // Six of the sixteen values bring trouble, so the greater part of the steps passes
        // undisturbed.
        switch (chance.whole(0, 15)) {
            case 0: network().breakAll(); break;
            case 1: lookAway(anyOf({1.0, 20.0, 170.0})); break;
            case 2: servers.community.mishap(call, {.delay = 12}); break;
            case 3: servers.community.mishap(call, {.isSilent = true}); break;
            case 4: servers.community.mishap(call, Mishap::refusal()); break;
            case 5: playTurns(chance.whole(1, 5)); break;
            default: return;
        }
        story += "(trouble) ";
    }
    /// What is wrong at home, once all is calm.
    std::string leftovers() const {
        std::string all;
        if (account().balance != models().game.account.userBalance) all += "coins ";
        for (const NodePtr& window : GameManager::i().windowsHolder->children()) all += window->name() + " ";
        if (ScreenState::isPWFmode || ScreenState::isCovered || AutoModePanel::i().isActive()) all += "a mode ";
        if (logic().protocol().isConnected()) all += "the game's channel ";
        return all;
    }

    Random chance;
    std::string story;
};

/// TIMES=500 tries it longer.
TEST(Impatient, WhateverIsPressedAllCoinsAreThereAndTheNextGameBegins) {
    const unsigned times = fromOutside("TIMES", 12U);
    for (unsigned seed = 1; seed <= times; ++seed) {
        Impatient player(seed);
        if (seed % 2 == 0) ScriptedServices();  // a phone, with a store and friends
        ASSERT_TRUE(player.goHome());
        for (int i = 0; i < 40; ++i) {
            player.haveTrouble();
            player.press();
        }
        SCOPED_TRACE("seed " + std::to_string(seed) + ": " + player.story);
        // The mishaps end before the long wait, so that calls still to come get ordinary answers.
        player.servers.community.endMishaps();
        player.wait(60);
        if (ScreenState::currentScreen() == "init") player.finger().tap("guest");
        ASSERT_TRUE(player.goHome());
        player.wait(25);
        EXPECT_EQ(player.leftovers(), "");
        generalView().navigatorClicked("practice");
        EXPECT_TRUE(player.beginGame());
    }
}

}  // namespace
}  // namespace tilvora
