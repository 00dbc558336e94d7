#include <gmock/gmock.h>

#include "base/Services.h"
#include "logic/community/CommunityManager.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;

/// The platform's store: what is paid stays there until it is consumed.
struct ScriptedStore final : Purchases {
    std::vector<StorePurchase> paid() const override { return open; }
    void consume(const StorePurchase& purchase) override {
        std::erase_if(open, [&](const StorePurchase& one) { return one.transactionId == purchase.transactionId; });
    }
    bool isAvailable() const override { return true; }
    std::vector<StorePurchase> open;
};

struct PurchasesTest : testing::Test, TestClient {
    int balance() const { return servers.accounts.all().begin()->second.balance; }
};

TEST_F(PurchasesTest, WhatIsPaidIsCreditedOnceWheneverTheGameEnds) {
    auto* store = new ScriptedStore;
    services().purchases.reset(store);
    const Mishap fine, lost{.cutAt = 0}, silent{.isSilent = true}, refused = Mishap::refusal();
    const struct {
        double endsAfter;  // seconds after the payment
        bool isTold;       // the store had the time to tell of it
        Mishap mishap;
    } cases[] = {{0, false, fine},        {0, true, fine},           {0.06, true, fine},
                 {0.12, true, fine},      {0.2, true, fine},         {0.5, true, fine},
                 {5, true, lost},         {15, true, lost},          {5, true, silent},
                 {15, true, silent},      {60, true, silent},        {60, true, fine},
                 {3, true, {.delay = 4}}, {60, true, {.delay = 12}}, {5, true, {.body = "nonsense"}}};
    int transaction = 0;
    for (const auto& c : cases) {
        ASSERT_TRUE(goHome());
        const int before = balance();
        store->open = {{.productId = "Package_003", .transactionId = std::to_string(++transaction), .receipt = "r"}};
        servers.community.mishap("Android_BuyProduct", c.mishap);
        if (c.isTold) CommunityManager::instance().storePurchases.confirmMobilePurchase(store->open.front());
        desktop.clock().advance(c.endsAfter);
        end();
        ASSERT_TRUE(goHome());
        desktop.clock().advance(30);
        EXPECT_EQ(balance(), before + 1000) << c.endsAfter << ' ' << c.isTold;
        EXPECT_EQ(models().game.account.userBalance, balance()) << c.endsAfter << ' ' << c.isTold;
        EXPECT_TRUE(store->open.empty());
        end();
    }
    // Somebody else has paid on this device: the coins are theirs.
    ASSERT_TRUE(goHome());
    const int mine = balance(), other = servers.accounts.open({.userName = "bo", .displayName = "Bo"}, "pw").id;
    const auto balanceOf = [&](int id) {
        for (const auto& [name, account] : servers.accounts.all()) {
            if (account.id == id) return account.balance;
        }
        return -1;
    };
    const int before = balanceOf(other);
    store->open = {{.productId = "Package_003", .transactionId = "bo's", .receipt = "r", .account = toText(other)}};
    CommunityManager::instance().storePurchases.confirmOpen();
    desktop.clock().advance(10);
    EXPECT_EQ(balanceOf(other), before + 1000);
    EXPECT_EQ(balance(), mine);
    EXPECT_EQ(models().game.account.userBalance, mine);
    end();

    // What the service refuses goes to the support, with the receipt.
    ASSERT_TRUE(goHome());
    servers.community.mishap("Android_BuyProduct", refused);
    CommunityManager::instance().storePurchases.confirmMobilePurchase({.productId = "package_001", .receipt = "r2"});
    EXPECT_THAT(wait(6), HasSubstr("Purchase failed."));
    EXPECT_EQ(callsTo("TestMessage"), 1);
}

TEST_F(PurchasesTest, CoinsBuyWhatTheyAreSpentFor) {
    const Mishap fine, refused = Mishap::refusal(), silent{.isSilent = true}, late{.delay = 3};
    const struct {
        const char* name;
        Mishap mishap;
        int coins, left;
        bool isUsed;
        const char* road;
    } cases[] = {{"paid", fine, 500, 485, true, ""},
                 {"late", late, 500, 485, true, ""},
                 {"refused", refused, 500, 500, false, ""},
                 {"silent", silent, 500, 485, false, ""},  // the service has taken them, and says so later
                 {"too few", fine, 14, 14, false, "noCredits:AutoTurn "}};
    for (const auto& c : cases) {
        ASSERT_TRUE(enterRoom());
        ASSERT_TRUE(beginGame());
        localserver::Account account = servers.accounts.all().begin()->second;
        account.balance = models().game.account.userBalance = c.coins;
        servers.accounts.save(account);
        servers.community.endMishaps();
        servers.community.mishap("membership.ashx/products", c.mishap);
        road.clear();
        controllers().game.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
        CommunityManager::instance().self.activateSelfUserProcess(true);  // may tell of the coins first
        waitFor(30, [&] { return logic().autoPlay.isFindNextTurnMode(); });
        EXPECT_EQ(logic().autoPlay.isFindNextTurnMode(), c.isUsed) << c.name;
        EXPECT_EQ(balance(), c.left) << c.name;
        EXPECT_EQ(models().game.account.userBalance, c.left) << c.name;
        EXPECT_THAT(road, HasSubstr(c.road)) << c.name;
        ASSERT_TRUE(goHome());
    }
}

TEST_F(PurchasesTest, TheCatalogueIsKeptWithItsVersion) {
    constexpr const char* CATALOGUE = "GET /api/membership.ashx/products";
    const auto calls = [&] {
        int count = 0;
        for (const HttpRequest& call : servers.community.heard())
            count += call.method + " " + call.address == CATALOGUE;
        return count;
    };
    servers.community.mishap("ashx/products", Mishap::refusal());
    for (const int expected : {1, 2, 2}) {
        ASSERT_TRUE(goHome());
        desktop.clock().advance(1);
        EXPECT_EQ(calls(), expected);
        EXPECT_EQ(models().products.allProducts.getProductById(45) != nullptr, expected > 1);
        end();
    }
}

}  // namespace
}  // namespace tilvora
