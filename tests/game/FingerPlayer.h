#pragma once

#include "device/TextField.h"
#include "game/start/Tilvora.h"
#include "tests/TestClient.h"

namespace tilvora {

/// The whole program, played with a finger.
class FingerPlayer : public TestClient {
public:
    FingerPlayer() : FingerPlayer(Options{}) {}
    explicit FingerPlayer(const Options& options) : TestClient(options) {}

    /// From home into the practice room, until the player's first turn.
    bool enterGame() {
        if (!goHome()) return false;
        finger().tap("play");
        return waitFor(60, [] { return models().game.isGameProgressStatus() && models().game.isSelfTurn(); });
    }
    TestFinger& finger() { return desktop.finger; }

    /// All that can be read on a node.
    static std::string wordsOf(const Node& node) {
        std::string words;
        for (const NodePtr& child : node.children()) {
            if (!child->isVisible()) continue;
            const auto* field = dynamic_cast<const TextField*>(child.get());
            const std::string one = field ? field->text() : wordsOf(*child);
            if (!one.empty()) words += (words.empty() ? "" : " ") + one;
        }
        return words;
    }

protected:
    std::shared_ptr<void> makeGame() override { return std::make_shared<Tilvora>(); }
};

}  // namespace tilvora
