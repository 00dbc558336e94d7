/*
 * Checks what products cost the player and what is asked when the coins don't suffice.
 * onOutOfCredits records a refusal as text, which taken() hands to the comparison; several
 * balances lie exactly on a limit and one coin below it.
 */
#include "tests/logic/ModelTest.h"

namespace tilvora {
namespace {

struct ProductsTest : ModelTest {
    void onOutOfCredits(const CommunityUserProduct& product, WhenShort then) override {
        asked = (then == WhenShort::OfferStore ? "store" : "sound") + std::to_string(product.price);
    }
};

TEST_F(ProductsTest, AreOwnedOrCanBePaid) {
    ProductsModel& products = models().products;
    products.allProducts.setList({{45, 30, "auto", 0}, {64, 0, "hints", 0}, {90, 25, "AddingRobot_9", 0}});
    products.userProducts.setList({{5, 900, "sea", ProductsModel::PRODUCT_TYPE_BACKGROUND}});
    game().room.catID = 9;
    const int price = game().account.gamePrice();
    const struct {
        int id, count, balance;
        std::string asked;  // "": the player can use it
    } cases[] = {
        {45, 1, 30, ""},         {45, 1, 29, "store30"},
        {45, 2, 59, "store30"},  {64, 1, UserAccount::NOT_LOADED, ""},  // costs nothing
        {5, 1, 0, ""},                                                  // a background that the player owns
        {49, 1, price + 25, ""}, {49, 1, price + 24, "store25"},  // no coins would be left for a game with the robot
        {41, 1, price, ""},      {41, 1, price - 1, "store" + std::to_string(price)},
    };
    // Two pieces of 45 need 2 * 30 = 60 coins, so 59 is too little, yet the price reported is that
    // of one, 30. The robot costs 25 in category 9, but the game's price must remain as well,
    // hence the limit at price + 25.
    for (const auto& c : cases) {
        game().account.userBalance = c.balance;
        EXPECT_EQ(products.tryToUse(c.id, c.count), c.asked.empty()) << c.id << ' ' << c.balance;
        EXPECT_EQ(taken(), c.asked) << c.id << ' ' << c.balance;
    }
    game().account.userBalance = 29;
    EXPECT_FALSE(products.tryToUse(45, 1, WhenShort::OnlySound));
    EXPECT_EQ(taken(), "sound30");
}

TEST_F(ProductsTest, AButtonSaysWhatIsTaken) {
    ProductsModel& products = models().products;
    products.allProducts.setList({{71, 3, "Reshuffle", 0}, {90, 25, "AddingRobot_9", 0}});
    const struct {
        int id;
        unsigned category;
        int price;
    } cases[] = {{71, 1, 3}, {49, 9, 25}, {49, 8, 20}, {49, 1, 0}, {49, 12, 0}};
    // The robot, 49, takes its price from the product named for the room's category: 25 in
    // category 9. Category 8 has no such entry in this list and still costs 20; 1 and 12 cost
    // nothing.
    for (const auto& c : cases) {
        game().room.catID = c.category;
        EXPECT_EQ(products.priceOf(c.id), c.price) << c.id << ' ' << c.category;
    }
}

TEST_F(ProductsTest, TheStoresPricesMayComeLate) {
    StoreProducts& store = models().storeProducts;
    ScreenState::updateScreen(ScreenState::SCREEN_GAME);
    store.setMobileProducts({{.id = 1, .name = "Coins_100"}, {.id = 2, .name = "Coins_1000"}});
    EXPECT_FALSE(store.findProductByID(1));
    // Until the prices come, a product can't be found. They are joined by name, whatever the case
    // and order: "coins_100" comes second here and still belongs to "Coins_100".
    store.setStorePrices({{"coins_1000", "9 €"}, {"coins_100", "1 €"}});
    ASSERT_TRUE(store.findProductByName("COINS_100"));
    EXPECT_EQ(store.findProductByName("COINS_100")->storePrice, "1 €");
    EXPECT_TRUE(ScreenState::inGame());
}

}  // namespace
}  // namespace tilvora
