#pragma once

#include <memory>

#include "device/TextField.h"
#include "game/seats/SeatLook.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// What a free chair offers: to sit there, to invite somebody, or a robot with its price.
class FreeChair {
public:
    /// On the art of a seat whose panel has that size.
    FreeChair(const NodePtr& seat, Size panel);

    void show(const SeatLook& look);

private:
    NodePtr _seat;
    std::shared_ptr<Label> _invitation, _robot;
    std::shared_ptr<TextField> _price;
};

}  // namespace tilvora
