#include "base/TextTools.h"
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

struct ProductsTest : ModelTest {
    ProductsTest() { game().listen(GameModelEvent::NO_CREDITS, this, &ProductsTest::onNoCredits); }
    void onNoCredits(GameModelEvent::NoCredits& refusal) { asked += "store" + std::to_string(refusal.price) + " "; }
    void buyProduct(const CommunityUserProduct& product, int count) override {
        asked += "buy" + toText(product.id) + "x" + std::to_string(count) + " ";
    }
};

TEST_F(ProductsTest, AreHadOrPaidFor) {
    ProductsModel& products = models().products;
    products.allProducts.setList({{45, 30, "auto", 0}, {64, 0, "hints", 0}, {90, 25, "AddingRobot_9", 0}});
    products.userProducts.setList({{5, 900, "sea", ProductsModel::PRODUCT_TYPE_BACKGROUND}});
    game().room.catID = 9;
    constexpr ProductsModel::Use BUY, ASK{.buys = false}, TWICE{.count = 2}, SILENTLY{.opensStore = false};
    const int price = game().account.gamePrice();
    const struct {
        int id;
        ProductsModel::Use use;
        int balance;
        bool isFine;
        std::string asked;
    } cases[] = {
        {45, BUY, 30, true, "buy45x1 "},
        {45, ASK, 30, true, ""},
        {45, ASK, 29, false, "store30 "},
        {45, TWICE, 59, false, "store30 "},
        {45, SILENTLY, 29, false, ""},
        {64, ASK, 0, true, ""},
        {5, ASK, 0, true, ""},     // a background of his own
        {77, BUY, 99, false, ""},  // nobody sells it
        {49, BUY, price + 25, true, "buy90x1 "},
        {49, BUY, price + 24, false, "store25 "},
        {41, ASK, price, true, ""},
        {41, ASK, price - 1, false, "store" + std::to_string(price) + " "},
    };
    for (const auto& c : cases) {
        game().account.userBalance = c.balance;
        EXPECT_EQ(products.canUserUseProduct(c.id, c.use), c.isFine) << c.id << ' ' << c.balance;
        EXPECT_EQ(taken(), c.asked) << c.id << ' ' << c.balance;
    }
}

TEST_F(ProductsTest, TheStoresPricesMayComeLate) {
    StoreProducts& store = models().storeProducts;
    ScreenState::updateScreen(ScreenState::SCREEN_GAME);
    store.setMobileProducts({{.id = 1, .name = "Coins_100"}, {.id = 2, .name = "Coins_1000"}});
    EXPECT_FALSE(store.findProductByID(1));
    store.setStorePrices({{"coins_1000", "9 €"}, {"coins_100", "1 €"}});
    ASSERT_TRUE(store.findProductByName("COINS_100"));
    EXPECT_EQ(store.findProductByName("COINS_100")->storePrice, "1 €");
    EXPECT_TRUE(ScreenState::inGame());
}

}  // namespace
}  // namespace tilvora
