#pragma once

#include <string>

namespace tilvora {

/// What a product is bought for. It travels with the purchase and comes back with the service's answer, so that an
/// answer never applies to another purchase.
struct ProductUse {
    int productId = 0;
    int count = 1;
    int price = 0;  // of one, in coins
    int stay = 0;   // the number of the stay in a room that it is for

    std::string memID;  // of a robot, with its seat
    int seatNumber = 0;
    std::string targetPlayerId;  // who gets a gift, separated by commas
    int roomAccessPermission = 0;
};

}  // namespace tilvora
