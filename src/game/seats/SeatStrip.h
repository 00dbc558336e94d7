#pragma once

#include <memory>

#include "device/TextField.h"
#include "game/seats/SeatTimer.h"

namespace tilvora {

/// What is seen of a seat above the enlarged table: how many tiles its player has, how much time, and how many lines
/// they have said meanwhile.
class SeatStrip : public Node {
public:
    /// Takes its parts out of the seat's art.
    explicit SeatStrip(const Node& seat);

    void showTiles(int tiles);
    void setTurn(int turnTime, int timeLeft);

    void countLine();
    void forgetLines();

private:
    void showBrightness();
    void hideLines();

    std::shared_ptr<TextField> _tiles, _lines;
    NodePtr _badge;  // with the lines
    SeatTimer _timer;
    int _lineCount = 0;
};

}  // namespace tilvora
