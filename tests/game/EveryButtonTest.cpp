#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>
#include <set>

#include "device/Button.h"
#include "device/Outside.h"
#include "framework/Lang.h"
#include "game/lookbook/Gallery.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

/// A player on a desktop who presses whatever can be pressed, one thing after the other, and looks what happens.
class Curious : public FingerPlayer {
public:
    Curious()
        : FingerPlayer({.rules = {.countdown = 5, .turnSeconds = 50'000, .robotPause = 1, .robots = 2, .seed = 7}}) {}

    /// Home, with nothing open, wherever the last button has led.
    void leaveAll() {
        if (ScreenState::currentScreen() == "init") end();
        ASSERT_TRUE(goHome());
        // One window makes room for the next that comes by itself.
        for (int calm = 0, seconds = 0; calm < 3 && seconds < 60; ++seconds) {
            calm = openPopups().isAnyOpen() ? 0 : calm + 1;
            openPopups().closeAll();
            wait(1);
        }
    }
    /// Each button of what `open` shows, with what is wrong with it. Whatever a button has led to is left before the
    /// next one is pressed.
    std::string deadEnds(const std::function<void()>& open) {
        std::set<std::string> pressed;
        std::string found;
        for (;;) {
            open();
            const auto buttons = pressable();
            const auto next =
                std::ranges::find_if(buttons, [&](const auto& one) { return pressed.insert(one.first).second; });
            if (next == buttons.end()) return found;
            ++presses;
            const std::string fault = press(next->second);
            if (!fault.empty()) found += next->first + ": " + fault + "\n";
        }
    }

    int presses = 0;

private:
    using Named = std::pair<std::string, Point>;

    /// All buttons that a finger can reach, by the names of what they stand in.
    static std::vector<Named> pressable() {
        std::vector<Named> found;
        for (const NodePtr& root : {stage().root(), stage().top()}) collect(*root, "", found);
        return found;
    }
    static void collect(const Node& node, const std::string& path, std::vector<Named>& found) {
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible() || !child->isTouchable()) continue;
            const std::string name = path + (child->name().empty() ? "" : "/" + child->name());
            const auto* button = dynamic_cast<const Button*>(child.get());
            const Point place = child->stageBounds().centre();
            if (button && button->look() != Button::Disabled && isHit(*button, place)) found.emplace_back(name, place);
            collect(*child, name, found);
        }
    }
    static bool isHit(const Button& button, Point place) {
        if (!stage().box().contains(place)) return false;
        for (NodePtr hit = stage().hit(place); hit; hit = hit->parent()) {
            if (hit.get() == &button) return true;
        }
        return false;
    }

    std::string press(Point place) {
        wait(5);  // what the last one has said is over
        const std::string before = scene();
        const size_t opened = desktop.outside.opened.size();
        const bool wasQuitting = loop().isQuitting();
        desktop.outside.copied.clear();
        finger().tap(place);
        wait(1.5);
        const std::string words = seen();
        for (const char* refusal : {"UI_notAvailable", "UI_ComingSoon"}) {
            if (words.find(text(refusal)) != std::string::npos) return text(refusal);
        }
        const bool hasLed = scene() != before || desktop.outside.opened.size() > opened ||
                            !desktop.outside.copied.empty() || loop().isQuitting() != wasQuitting;
        return hasLed ? "" : "nothing happens";
    }

    /// What is seen, without figures that change by themselves.
    static std::string scene() {
        std::string all = ScreenState::currentScreen();
        for (const NodePtr& root : {stage().root(), stage().top()}) describe(*root, all);
        return all;
    }
    static void describe(const Node& node, std::string& all) {
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible() || child->alpha() < 0.1) continue;
            all += "(" + child->name();
            if (const auto* field = dynamic_cast<const TextField*>(child.get())) {
                for (const char letter : field->text())
                    all += std::isdigit(static_cast<unsigned char>(letter)) ? '0' : letter;
            }
            if (child->name() != "friendsTab") describe(*child, all);  // it speaks word by word
            all += ")";
        }
    }
};

TEST(EveryButton, OfHomeLeadsSomewhere) {
    Curious player;
    EXPECT_EQ(player.deadEnds([&] { player.leaveAll(); }), "");
    EXPECT_GT(player.presses, 15);
}

}  // namespace
}  // namespace tilvora
