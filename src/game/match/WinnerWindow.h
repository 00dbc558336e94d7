#pragma once

#include <memory>

#include "logic/model/GameModelEvent.h"
#include "ui/popups/Popup.h"

namespace tilvora {

class TextField;

/// The winner is celebrated: stars, confetti and the coins of the game, which run down from the last star and fly to
/// the player's seat in the end. A touch anywhere ends it, and so does its time.
class WinnerWindow final : public Popup {
public:
    static constexpr double SECONDS = 8;

    explicit WinnerWindow(const GameModelEvent::Ended& end);

protected:
    void build() override;
    void onClosed() override;

private:
    void buildCoins();
    void buildPraise();
    void buildWords();
    void buildStars();
    void buildRain();
    void burst(const NodePtr& star, double at, double seconds);
    void startBurst(std::weak_ptr<Node> emitter, double seconds);
    void pourCoins(double seconds);
    void showCredits(double credits);
    void flyToSeat();

    GameModelEvent::Ended _end;
    std::shared_ptr<TextField> _credits;
    NodePtr _coins;
};

}  // namespace tilvora
