/*
 * Sells products for coins and credits the coin packages bought in the platforms' stores. Both
 * catalogue() and buy() take their prices from products(), so what is shown is what is charged.
 * buy() and credit() change a copy of the account and then save it; credit() also notes in
 * `_credited` which transactions it has handled.
 */
#include "localserver/community/StoreCalls.h"

#include <algorithm>

#include "base/Fields.h"
#include "localserver/Accounts.h"
#include "localserver/Prize.h"
#include "localserver/RoomTypes.h"
#include "localserver/community/Call.h"
#include "localserver/community/Packages.h"

namespace tilvora::localserver {

namespace {

struct Product {
    int32_t id = 0, price = 0;
    std::string name;
    int32_t type = 0;
};
constexpr Field<Product> PRODUCT_FIELDS[] = {{"ProductID", &Product::id},
                                             {"ProductPrice", &Product::price},
                                             {"ProductName", &Product::name},
                                             {"Type", &Product::type}};

std::vector<Product> products(bool sellsRobots) {
    std::vector<Product> all = {{40, 50, "LockRoom", 1},    {45, 15, "AutoTurn", 0}, {46, 5, "SingleMove", 0},
                                {49, 20, "AddingRobot", 0}, {64, 0, "Hints", 0},     {71, 3, "Reshuffle", 0}};
    // Each kind of room adds a robot at 200 plus its category, so category 3 gets ID 203. The
    // price is 0 when robots are not sold. Fixed IDs must not clash with these, since buy() takes
    // the first match.
    for (const RoomType& type : roomTypes())
        all.push_back({200 + type.category, sellsRobots ? type.robotPrice() : 0, type.robot(), 0});
    return all;
}

std::string catalogue(bool sellsRobots) {
    Xml list("UserProductList");
    for (const Product& product : products(sellsRobots)) writeFields(list.add("UserProduct"), product, PRODUCT_FIELDS);
    return list.write();
}

std::string packageList() {
    Xml list("ArrayOfMobileProduct");
    for (const Package& package : packages()) {
        // Whole percent, cut off towards zero: 400 coins instead of 300 give 100 * 100 / 300 = 33.
        // The test for 0 also prevents a division by zero.
        const int percentage = package.before ? 100 * (package.coins - package.before) / package.before : 0;
        list.add("MobileProduct")
            .addText("ID", toText(package.id))
            .addText("Name", package.name)
            .addText("Amount", toText(package.coins))
            .addText("OldAmount", toText(package.before))
            .addText("Percentage", package.before ? toText(percentage) : "");
    }
    return list.write();
}

}  // namespace

std::vector<CallKind> StoreCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    const auto credit = [this](const Call& call) { return this->credit(call); };
    return {
        {"GET", members + "products", Headers::Token, [this](const Call&) { return catalogue(_sellsRobots); }},
        {"GET", members + "users/@/products", Headers::Token,
         [](const Call&) { return Xml("UserProductList").write(); }},
        {"POST", members + "products", Headers::Player, [this](const Call& call) { return buy(call); }},
        {"GET", members + "androidProducts/*", Headers::Token, [](const Call&) { return packageList(); }},
        {"GET", members + "iosProducts/*", Headers::Token, [](const Call&) { return packageList(); }},
        {"POST", members + "Android_BuyProduct", Headers::Service, credit},
        {"POST", members + "ios_BuyProduct", Headers::Service, credit},
        {"POST", members + "TestMessage", Headers::Service, [](const Call&) { return ""; }},
    };
}

std::string StoreCalls::buy(const Call& call) {
    const std::vector<Product> all = products(_sellsRobots);
    // May be the end of the list, so it is only followed after the check below. It points into
    // `all`, which has to live as long.
    const auto product = std::ranges::find(all, toInt(call.body.child("ProductID").text()), &Product::id);
    if (!call.player) return errorReply("User not exists");
    if (product == all.end()) return errorReply("Product not exists");
    if (call.player->balance < product->price) return errorReply("Not enough credits");
    Account account = *call.player;
    account.balance -= product->price;
    // Only robots that were paid for are counted; while they are free, getting one leaves the
    // counters as they were.
    if (product->price > 0 && product->name.starts_with(RoomType::ROBOT)) ++account.counters[product->name];
    _accounts.save(account);
    return Xml("UserProductList").set("UserBalance", toText(account.balance)).write();
}

std::string StoreCalls::credit(const Call& call) {
    const auto given = [&](const char* field) { return call.body.child(field).text(); };
    const Account* known = _accounts.withID(toInt(given("userID")));
    const Package* package = packageNamed(given("productID"));
    const std::string transaction = given("transactionId");
    if (!known) return errorReply("User not exists");
    if (!package || transaction.empty()) return errorReply("Not a valid receipt");
    if (_credited.find(transaction)) return errorReply("Already credited for the transaction " + transaction);
    // Noted before the coins are given, so that a repeat of the receipt stops at the check above.
    // Refused calls return earlier and leave the transaction free for another try.
    _credited.set(transaction, known->id);
    Account account = *known;
    // Cleared by each credited purchase, whichever package it was.
    account.betterPackage = 0;
    const Prize bundle{.credits = package->coins, .boosters = package->boosters};
    give(account, bundle);
    _accounts.save(account);
    // The root takes its name from the request, so one method serves both platforms: a body named
    // "A" is answered with "A_Credits".
    const std::string root = call.body.name() + "_Credits";
    return Xml(root).addText("Credits", toText(prizeFor(account, bundle).credits)).write();
}

}  // namespace tilvora::localserver
