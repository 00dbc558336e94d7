#include "logic/store/CoinPurchases.h"

#include "base/TextTools.h"
#include "framework/records/CommunityProduct.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

bool CoinPurchases::buyProduct(const ProductUse& use) {
    if (CommunityManager::instance().userID.empty()) return false;
    buyNext(use, 0);
    return true;
}

void CoinPurchases::buyNext(const ProductUse& use, int bought) {
    // The service knows the price better; this field has always said 40.
    const CommunityUserProduct product{.id = use.productId, .price = 40, .name = "null"};
    rest().ask(RestCalls::BUY_PRODUCT, {},
               {this, &CoinPurchases::onBought, use, Step{bought, models().game.account.userBalance}},
               parseUserProductToXML(product));
}

void CoinPurchases::onBought(const ProductUse& use, Step step, RestReply& reply) {
    auto [bought, coins] = step;
    const CommunityUserProductList list = parseUserProductListObject(reply.document);
    if (!list.products.empty()) models().products.userProducts.setList(list.products);
    // Else there are coins that the player has yet to hear of, or a later answer has overtaken this one.
    const bool isAsExpected = list.userBalance == int64_t{models().game.account.userBalance} - use.price;
    // A profile that came in the meantime may have told of the new balance first, and of other purchases too.
    const bool isPaid =
        list.userBalance && (takeBalance(*list.userBalance, use.price) || *list.userBalance <= coins - use.price);
    SelfUser& self = CommunityManager::instance().self;
    if (isAsExpected) {
        self.outdateAnswers();
    } else if (reply.error.empty()) {
        self.activateSelfUserProcess(true);  // whether the coins are gone is the service's to say
    }
    if (isPaid && ++bought < use.count) return buyNext(use, bought);
    finish(use, bought);
}

bool CoinPurchases::takeBalance(int balance, int price) {
    UserAccount& account = models().game.account;
    // More than is shown: coins that the player has yet to hear of came meanwhile.
    if (balance > account.userBalance) balance = limited(int64_t{account.userBalance} - price);
    const bool hasChanged = account.updateUserBalance(balance);
    if (hasChanged) GeneralModel::instance().updateUserBalance({.userBalance = balance});
    return hasChanged;
}

/// Of several, only some may have been paid: then the first receivers get theirs.
void CoinPurchases::finish(ProductUse use, int bought) {
    if (bought > 0 && bought < use.count) {
        std::vector<std::string> receivers = split(use.targetPlayerId);
        if (receivers.size() > static_cast<size_t>(bought)) receivers.resize(static_cast<size_t>(bought));
        use.targetPlayerId = join(receivers);
        use.count = bought;
    }
    send(BOUGHT, {std::move(use), bought > 0});
}

}  // namespace tilvora
