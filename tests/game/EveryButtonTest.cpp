#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "base/ScriptedServices.h"
#include "device/Outside.h"
#include "framework/Lang.h"
#include "game/lookbook/Gallery.h"
#include "game/match/GameEnd.h"
#include "tests/game/FingerPlayer.h"
#include "tests/game/PressableButtons.h"

namespace tilvora {
namespace {

/// A player who presses whatever can be pressed, one thing after the other, and looks what happens.
class Curious : public FingerPlayer {
public:
    Curious()
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 50'000, .robotPause = 1, .robots = 2, .seed = 7}}) {}

    /// Home, with nothing open, wherever the last button has led.
    void leaveAll() {
        if (ScreenState::currentScreen() == "init") end();
        // A room may be on its way, and one window makes room for the next that comes by itself.
        for (int calm = 0, seconds = 0; calm < 5 && seconds < 60; ++seconds) {
            ASSERT_TRUE(goHome());
            calm = openPopups().isAnyOpen() ? 0 : calm + 1;
            openPopups().closeAll();
            wait(1);
        }
    }
    /// At a table, on turn.
    void sit() {
        if (!ScreenState::inGame() || !models().table.isSelfInGame()) {
            leaveAll();
            finger().tap("practice");
        }
        ASSERT_TRUE(waitForTurn());
        GameEnd::i().cancel();
        openPopups().closeAll();
        wait(1);
    }
    /// Each button of what `open` shows, with what is wrong with it. Whatever a button has led to is left before the
    /// next one is pressed, and none is pressed twice.
    std::string deadEnds(const std::function<void()>& open) {
        std::string found;
        for (;;) {
            open();
            const auto buttons = pressableButtons();
            const auto next =
                std::ranges::find_if(buttons, [&](const auto& one) { return _pressed.insert(one.first).second; });
            if (next == buttons.end()) return found;
            const std::string fault = press(next->second);
            if (!fault.empty() && !mayBeSilent(next->first)) found += next->first + ": " + fault + "\n";
        }
    }
    size_t presses() const { return _pressed.size(); }

private:
    /// For which nothing is the right answer: robots have no profile, the first slide has none before it, one time for
    /// turns stays chosen, and a notice waits for the service to open, which has never closed here.
    static bool mayBeSilent(const std::string& name) {
        constexpr const char* SILENT[] = {"seat2/panel", "seat3/panel", "tutorial/back/txtLeft", "round_time/120",
                                          "mobileInitText/obj_window_mc1/btn_ok"};
        return std::ranges::any_of(SILENT, [&](const char* end) { return name.ends_with(end); });
    }

    std::string press(Point place) {
        wait(3.5);  // what the last one has said is over
        const Scene calm = scene();
        wait(1.5);
        const Scene before = scene();
        const size_t opened = desktop.outside.opened.size();
        const bool wasQuitting = loop().isQuitting();
        desktop.outside.copied.clear();
        finger().tap(place);
        wait(1.5);
        const std::string words = seen();
        for (const char* refusal : {"UI_notAvailable", "UI_ComingSoon"}) {
            if (words.find(text(refusal)) != std::string::npos) return text(refusal);
        }
        const bool hasLed = hasAnswered(calm, before, scene()) || desktop.outside.opened.size() > opened ||
                            !desktop.outside.copied.empty() || loop().isQuitting() != wasQuitting;
        return hasLed ? "" : "nothing happens";
    }

    /// What is seen, and where, by the places in the tree.
    using Scene = std::map<std::string, std::string>;
    static Scene scene() {
        Scene all{{"screen", ScreenState::currentScreen()}};
        for (const NodePtr& root : {stage().root(), stage().top()}) describe(*root, root->name(), all);
        return all;
    }
    static void describe(const Node& node, const std::string& path, Scene& all) {
        int number = 0;
        for (const NodePtr& child : node.children()) {
            const std::string place = path + "/" + std::to_string(number++);
            if (!child->isVisible() || child->alpha() < 0.1) continue;
            const auto* field = dynamic_cast<const TextField*>(child.get());
            all[place] = child->name() + " " + std::to_string(std::lround(child->x())) + "," +
                         std::to_string(std::lround(child->y())) + " " + (field ? field->text() : "");
            describe(*child, place, all);
        }
    }
    /// What moves all the time, like a countdown, is no answer.
    static bool hasAnswered(const Scene& calm, const Scene& before, const Scene& after) {
        if (before.size() != after.size()) return true;
        return std::ranges::any_of(before, [&](const auto& one) {
            const auto was = calm.find(one.first), is = after.find(one.first);
            const bool moves = was == calm.end() || was->second != one.second;
            return !moves && (is == after.end() || is->second != one.second);
        });
    }

    std::set<std::string> _pressed;
};

TEST(EveryButton, OfHomeAndItsWindowsLeadsSomewhere) {
    const struct {
        const char* name;
        std::set<std::string_view> lacks;  // windows that never open there
    } devices[] = {
        {"desktop", {"reward", "paymentsWindow", "offer", "beSocialWindow", "rateUsWindow", "fbConnectBonus"}},
        {"phone", {"rateUsWindow"}}};
    for (const auto& device : devices) {
        Curious player;
        if (device.name == std::string("phone")) ScriptedServices();
        EXPECT_EQ(player.deadEnds([&] { player.leaveAll(); }), "") << device.name;
        EXPECT_GT(player.presses(), 12U);
        for (const WindowRow& row : windowTable()) {
            if (device.lacks.contains(row.name)) continue;
            for (const Exhibit& window : row.exhibits) {
                const auto open = [&] {
                    player.leaveAll();
                    window.open();
                    player.wait(1);
                };
                EXPECT_EQ(player.deadEnds(open), "") << window.name << " on a " << device.name;
            }
        }
        EXPECT_GT(player.presses(), 40U);
    }
}

TEST(EveryButton, OfTheTableAndItsWindowsLeadsSomewhere) {
    Curious player;
    EXPECT_EQ(player.deadEnds([&] { player.sit(); }), "");
    EXPECT_GT(player.presses(), 12U);
    for (const Exhibit& window : gallery()) {
        if (window.name == windowTable().front().exhibits.front().name) break;  // from there on they are those of home
        if (window.name == "playForMe") continue;  // closes by itself before it is pressed here
        const auto open = [&] {
            player.sit();
            window.open();
            player.wait(1);
        };
        EXPECT_EQ(player.deadEnds(open), "") << window.name;
    }
    EXPECT_GT(player.presses(), 30U);
}

}  // namespace
}  // namespace tilvora
