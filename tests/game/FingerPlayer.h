#pragma once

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

protected:
    std::shared_ptr<void> makeGame() override { return std::make_shared<Tilvora>(); }
};

}  // namespace tilvora
