#include "logic/controllers/PaidHelp.h"

#include <algorithm>
#include <utility>

#include "base/Time.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr double RESHUFFLE_SHOWN = 1;  // seconds; the rack has been cleared by then
constexpr double NEXT_LOOK = 1;        // seconds between two looks whether there is a connection

CoinPurchases& purchases() {
    return PurchasingManager::instance().coinPurchases;
}

/// What costs coins is used once for each payment.
bool take(const ProductUse& use) {
    return use.price == 0 || purchases().take(use.productId, use.count);
}

}  // namespace

PaidHelp::PaidHelp() {
    logic().listen(LogicManagerEvent::ROOM_LEFT, this, &PaidHelp::forgetRoom);
    purchases().listen(CoinPurchases::BOUGHT, this, &PaidHelp::onBought);
    models().rack.listen(RackModelEvent::UPDATE_ALL, this, &PaidHelp::onRack);
}

void PaidHelp::tryProduct(ProductUse use) {
    use.stay = _stay;
    ProductsModel& products = models().products;
    const std::optional<CommunityUserProduct> product = products.offered(use.productId);
    const bool isPaid = product && purchases().unused(product->id) >= use.count;
    if (!isPaid && (!products.tryToUse(use.productId, use.count) || !product)) return refuse(use);
    use.productId = product->id;
    use.price = product->price;
    if (use.price == 0) return useProduct(use);
    if (!purchases().buyProduct(use)) refuse(use);
}

void PaidHelp::onBought(CoinPurchases::Bought& bought) {
    ProductUse& use = bought.use;
    if (use.stay != _stay) return;  // the player has left that room, perhaps for another game there
    const bool ownsRobot = use.seatNumber > 0 && models().products.userProducts.getProductById(use.productId);
    if (!bought.isPaid && ownsRobot) use.price = 0;
    bought.isPaid || ownsRobot ? useProduct(use) : refuse(use);
}

void PaidHelp::useProduct(const ProductUse& use) {
    if (use.seatNumber > 0) return _robots.bring(use);
    const bool isGift = !use.targetPlayerId.empty(), isLock = use.productId == ProductsModel::PRODUCT_ID_LOCK_ROOM;
    const bool isInRoom = logic().echoes.isInRoom();
    if (!isGift && !isLock) return isInRoom ? help(use) : refuse(use);
    // These are sent once: what is paid for while the connection is made anew goes out on the next one.
    if (!isInRoom || !logic().protocol().canSend()) return time().after(NEXT_LOOK, this, &PaidHelp::tryProduct, use);
    if (!take(use)) return;
    if (isGift) {
        logic().echoes.sendAGift(use.productId, use.targetPlayerId);
    } else {
        logic().echoes.changeRoomAccessPerm(use.roomAccessPermission);
    }
}

void PaidHelp::help(const ProductUse& use) {
    // The game, or the time for another rack, may have ended while it was paid for.
    const bool isRack = use.productId == ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY;
    if (!models().table.isSelfInGame() || (isRack && !models().rack.isAsDealt())) return refuse(use);
    if (isRack) {
        models().rack.onReshuffleBuyingResult(true);
        return time().restart(RESHUFFLE_SHOWN, this, &PaidHelp::reshuffle);  // used when the new rack comes
    }
    if (!take(use)) return;
    const bool isSingle = use.productId == ProductsModel::PRODUCT_ID_SINGLE_MOVE;
    if (isSingle || use.productId == ProductsModel::PRODUCT_ID_AUTO_TURN)
        logic().autoPlay.activateFindNextTurn(isSingle ? AutoPlay::Mode::SingleMove : AutoPlay::Mode::Turns);
}

void PaidHelp::refuse(const ProductUse& use) {
    if (use.seatNumber > 0) return _robots.forget(use);
    switch (use.productId) {
        case ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY: models().rack.onReshuffleBuyingResult(false); break;
        case ProductsModel::PRODUCT_ID_AUTO_TURN:
        case ProductsModel::PRODUCT_ID_SINGLE_MOVE: models().rack.startAutoMode({.success = false}); break;
        case ProductsModel::PRODUCT_ID_LOCK_ROOM: game().updateRoomAccessResult(false); break;
        default: break;
    }
}

void PaidHelp::reshuffle() {
    if (!models().table.isSelfInGame()) return;
    _returned = {game().gameID, models().rack.matrix().tiles()};
    logic().actions.reshuffle();
}

/// Another rack is used when it comes, also with the table's state because the answer was lost. Only for that do
/// tiles go back to the pool: else they are on the rack, or laid.
void PaidHelp::onRack() {
    const std::vector<Tile> rack = models().rack.matrix().tiles(), table = models().table.matrix().tiles();
    const auto isThere = [&](const Tile& tile) {
        return std::ranges::find(rack, tile) != rack.end() || std::ranges::find(table, tile) != table.end();
    };
    if (rack.empty() || std::ranges::all_of(_returned.tiles, isThere)) return;
    if (std::exchange(_returned, {}).gameID == game().gameID)
        purchases().take(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY);
}

void PaidHelp::forgetRoom() {
    ++_stay;
    time().cancel(this, &PaidHelp::tryProduct);
    _returned = {};
}

}  // namespace tilvora
