/*
 * Plays purchases through a whole client, with a scripted store, a local service and a clock that
 * the tests advance. Money first becomes an open payment at the store, then coins at the service,
 * and only then is the payment closed; coins in turn become products that are used at the table or
 * kept for later. Mishaps make the service's answers late, lost or refused and must be set before
 * the request that is to meet them. Between end() and the next goHome() or enterRoom() the program
 * is closed, while the accounts and the store's open payments live on. The tests compare the
 * service's balance with the one the player sees, and count messages and tooltips to find what
 * happens twice.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "base/Files.h"
#include "base/Loose.h"
#include "base/ScriptedServices.h"
#include "framework/GeneralCachManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/store/PurchasingManager.h"
#include "tests/TestClient.h"
#include "tests/localserver/RawPlayer.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;

// Fixture for payments with money and with coins. balance() is what the service has on its first
// account, so tests with two players look accounts up by ID instead; what the player sees is
// models().game.account.userBalance, and the two may differ for a while.
struct PurchasesTest : testing::Test, TestClient {
    int balance() const { return servers.accounts.all().begin()->second.balance; }
    // Pays at the store without a word to the game. Emptying the open payments first makes the new
    // one the front, which is the one that tell() confirms.
    void pay(const std::string& product = "Package_003") {
        store.open.clear();
        store.pay(product);
    }
    // Brings the front payment to the game. One must be open, as front() of an empty list is
    // undefined, so pay() comes first.
    void tell() const { PurchasingManager::instance().storePurchases.confirmMobilePurchase(store.open.front()); }

    ScriptedStore& store = ScriptedServices().store;
};

TEST_F(PurchasesTest, WhatIsPaidIsCreditedOnceWhateverTheServiceDoes) {
    // A silent service still does what it was asked and only the answer is missing, unless isDone
    // is false. So after "lost" and "silent" the coins may be counted already when the receipt is
    // sent again, and must not be counted twice.
    const Mishap fine, lost{.cutAt = 0}, silent{.isSilent = true}, refused = Mishap::refusal("Timeout");
    const struct {
        double endsAfter;  // seconds after the payment
        bool isTold;       // the store had the time to tell of it
        Mishap mishap;
    } cases[] = {{0, false, fine},        {0, true, fine},           {0.06, true, fine},
                 {0.12, true, fine},      {0.2, true, fine},         {0.5, true, fine},
                 {5, true, lost},         {15, true, lost},          {5, true, silent},
                 {15, true, silent},      {60, true, silent},        {60, true, fine},
                 {3, true, {.delay = 4}}, {60, true, {.delay = 12}}, {5, true, {.body = "nonsense"}},
                 {5, true, refused},      {60, true, refused}};
    // Each round pays once, closes the program after endsAfter seconds and starts it twice more.
    // The first start has 30 seconds to bring the 1000 coins, the second shows that nothing is
    // credited again.
    for (const auto& c : cases) {
        ASSERT_TRUE(goHome());
        const int before = balance();
        pay();
        servers.community.mishap("_BuyProduct", c.mishap);
        if (c.isTold) tell();
        CommunityManager::instance().self.activateSelfUserProcess(true);  // may bring the coins first
        // The highest balance the player has seen. If coins were shown twice for a moment, most
        // would be before + 2000, though the final balance is right again. look returns false so
        // that waitFor runs its full time.
        int most = 0;
        const auto look = [&] {
            most = std::max(most, models().game.account.userBalance);
            return false;
        };
        waitFor(c.endsAfter, look);
        // Holds for the cases of 15 and 60 seconds. The store comes back only after the next
        // start, so closing the payment has to be tried again then.
        store.isAway = c.endsAfter > 10;  // what is consumed there may get lost too
        end();
        ASSERT_TRUE(goHome());
        store.isAway = false;
        waitFor(30, look);
        EXPECT_EQ(balance(), before + 1000) << c.endsAfter << ' ' << c.isTold;
        EXPECT_EQ(models().game.account.userBalance, balance()) << c.endsAfter << ' ' << c.isTold;
        EXPECT_EQ(most, balance()) << c.endsAfter << ' ' << c.isTold;
        end();
        ASSERT_TRUE(goHome());
        // By now the payment must be closed at the store as well: an open one would be brought to
        // the game again at later starts.
        desktop.clock().advance(5);
        EXPECT_TRUE(store.open.empty());
        EXPECT_EQ(balance(), before + 1000);
        end();
    }
    // Answers that are lost, late, silent, nonsense or "Timeout" raise no report, unlike the
    // refusals in OnlyAnAnswerAboutTheReceiptEndsIt, which raise one each.
    EXPECT_EQ(callsTo("TestMessage"), 0);
}

TEST_F(PurchasesTest, CoinsThatTheServiceCountsALittleLaterAreShown) {
    ASSERT_TRUE(goHome());
    wait(10);
    const int before = balance();
    const auto count = [&](int coins) {
        // A copy, so the change counts only once it is saved.
        localserver::Account account = servers.accounts.all().begin()->second;
        account.balance += coins;
        servers.accounts.save(account);
    };
    pay();
    tell();
    ASSERT_TRUE(waitFor(1, [&] { return balance() > before; }));
    // Takes the coins back right after the credit, as if the service had confirmed the purchase
    // but not yet counted it. The player sees the old balance after 3 seconds, and the new one
    // within 5 seconds of the coins being counted, without a restart.
    count(-1000);
    wait(3);
    EXPECT_EQ(models().game.account.userBalance, before);
    count(1000);
    wait(5);
    EXPECT_EQ(models().game.account.userBalance, before + 1000);
}

TEST_F(PurchasesTest, AProgramThatEndsDuringAPaymentLosesNoCoins) {
    for (const PaymentEnd::Kind answer : {PaymentEnd::Paid, PaymentEnd::Cancelled, PaymentEnd::Failed}) {
        // The times crowd around the store's answer at 1 second: 0.98 ends the program just before
        // it, 1.02 to 1.2 while the receipt and the closing of the payment may be under way, 12
        // long after.
        for (const double seconds : {0.0, 0.5, 0.98, 1.02, 1.06, 1.1, 1.14, 1.2, 1.4, 2.5, 12.0}) {  // it takes 1 s
            store.answer = answer;
            ASSERT_TRUE(goHome());
            desktop.clock().advance(5);
            // Only a paid answer is worth 1000 coins. It counts even at 0 seconds, where the
            // program ends right after the wish and the store answers nobody.
            const int before = balance(), paid = answer == PaymentEnd::Paid ? 1000 : 0;
            wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
            desktop.clock().advance(seconds);
            end();
            ASSERT_TRUE(goHome());
            desktop.clock().advance(30);
            EXPECT_EQ(balance(), before + paid) << answer << ' ' << seconds;
            EXPECT_EQ(models().game.account.userBalance, balance()) << answer << ' ' << seconds;
            EXPECT_TRUE(store.open.empty()) << answer << ' ' << seconds;
            end();
        }
    }
}

TEST_F(PurchasesTest, OnePaymentAtATime) {
    ASSERT_TRUE(goHome());
    desktop.clock().advance(5);
    // The second and third wish come while the first payment is still open, so the store is asked
    // once, even though the third is for another product.
    for (const char* product : {"package_003", "package_003", "package_001"})
        wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {product});
    desktop.clock().advance(5);
    EXPECT_EQ(store.asked, 1);
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_001"});
    desktop.clock().advance(5);
    EXPECT_EQ(store.asked, 2);
    // The long pause keeps the third payment open. The wish after it can reach the store, as
    // number 4, only if the cancellation without a product name has ended that payment.
    store.pause = 100;
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_001"});
    store.tell({.kind = PaymentEnd::Cancelled});  // some stores don't say of what
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_001"});
    EXPECT_EQ(store.asked, 4);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_001"});
    EXPECT_EQ(store.asked, 4) << "nobody could be credited";
}

TEST_F(PurchasesTest, AStoreThatEndedWithoutAWordCanBeEnteredAgain) {
    ASSERT_TRUE(goHome());
    // The store gives no answer at all, so nothing but time and the return to the game can end the
    // first payment. Without that, the second wish would be held back like those in
    // OnePaymentAtATime and asked would stay 1.
    store.isAway = true;
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    lookAway(5);
    wait(40);
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    EXPECT_EQ(store.asked, 2);
}

TEST_F(PurchasesTest, ASilentStoreIsNoNewsForTheNextPlayer) {
    ASSERT_TRUE(goHome());
    wait(5);
    store.isAway = true;
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    wait(5);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
    // What was shown before the logout is dropped with the result of the earlier wait; in the 20
    // seconds from here on nothing at all may be shown.
    EXPECT_EQ(wait(20), "");
}

TEST_F(PurchasesTest, WhatBecameOfAPaymentIsToldOnceAfterTheReturnFromTheStore) {
    ASSERT_TRUE(goHome());
    desktop.clock().advance(5);
    const struct {
        PaymentEnd::Kind answer;
        const char* text;
        bool leavesAgain;  // before it is told
    } cases[] = {{PaymentEnd::Paid, "UI_logic_PurchaseSucc", false},
                 {PaymentEnd::Failed, "UI_Purchase_NotCharged", true}};
    for (const auto& c : cases) {
        // The player is away for 5 seconds, so 2.0 and 4.9 answer before the return, 5.5 and 8.0
        // after it. Both sides must lead to one message.
        for (const double seconds : {2.0, 4.9, 5.5, 8.0}) {  // until the store answers
            store.answer = c.answer;
            store.pause = seconds;
            wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
            lookAway(5);
            std::string told = wait(5);
            // The second absence begins 5 seconds after the first return, so a failure may be due
            // for telling just then. It must neither get lost nor come twice, which is why told
            // joins both waits.
            if (c.leavesAgain) lookAway(5);
            told += wait(5);
            // The second search starts one character after the first hit, so it finds only a
            // repetition. Without a hit, npos + 1 wraps to 0 and the search starts over in vain,
            // so just the first expectation fails.
            const size_t first = told.find(c.text);
            EXPECT_NE(first, std::string::npos) << c.text << ' ' << seconds;
            EXPECT_EQ(told.find(c.text, first + 1), std::string::npos) << c.text << ' ' << seconds;
        }
    }
}

TEST_F(PurchasesTest, APaymentThatFailedLongBeforeTheReturnIsToldAtOnce) {
    ASSERT_TRUE(goHome());
    wait(5);
    store.answer = PaymentEnd::Failed;
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    // The answer comes about 1 second after the wish, so it is some 9 seconds old at the return.
    // There is nothing left to wait for, and 3 seconds must be enough to tell of it.
    lookAway(10);
    EXPECT_THAT(wait(3), HasSubstr("UI_Purchase_NotCharged"));
}

TEST_F(PurchasesTest, CoinsThatHaveComeAreNotCalledLost) {
    ASSERT_TRUE(goHome());
    wait(5);
    // Without isLasting the refusal meets one request only, so of the two that carry the receipt
    // one can still succeed.
    servers.community.mishap("_BuyProduct", Mishap::refusal("Timeout"));
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    lookAway(1.05);  // the return sends the receipt again before the refusal is heard
    // Compares the whole road, so a tooltip about a failure before or after the success would
    // break the test as well.
    EXPECT_EQ(wait(20), "home tooltip:UI_logic_PurchaseSucc ");
}

TEST_F(PurchasesTest, AfterAnOutageCoinsComeToAPlayerWhoStays) {
    // With isDone false the service does not even count the coins, so they can only come from a
    // receipt that is sent again after the outage.
    const Mishap silent{.isSilent = true, .isLasting = true, .isDone = false};
    for (const bool isReachable : {false, true}) {
        ASSERT_TRUE(goHome());
        desktop.clock().advance(5);
        const int before = balance();
        // In the first round the network is down altogether, in the second only the purchase goes
        // unanswered. Either way the existing connections are cut, and the player stays in the
        // program through the 60 seconds.
        network().isUnreachable = !isReachable;
        network().breakAll();
        servers.community.mishap("_BuyProduct", silent);
        pay();
        tell();
        wait(60);
        network().isUnreachable = false;
        servers.community.endMishaps();
        EXPECT_TRUE(waitFor(30, [&] { return models().game.account.userBalance > before; }));
        // Another 30 seconds, in which a receipt that was sent several times could still be
        // credited twice.
        wait(30);
        EXPECT_EQ(models().game.account.userBalance, before + 1000);
        EXPECT_EQ(balance(), before + 1000);
    }
}

TEST_F(PurchasesTest, CoinsThatAreLateAreAnnouncedOnce) {
    ASSERT_TRUE(goHome());
    wait(5);
    servers.community.mishap("_BuyProduct", {.isSilent = true, .isLasting = true, .isDone = false});
    pay();
    tell();
    // A minute without an answer leaves time for several attempts, but the player is to hear of
    // the delay once and not at each attempt.
    const std::string told = wait(60);
    const size_t first = told.find("UI_Purchase_Late");
    EXPECT_NE(first, std::string::npos);
    EXPECT_EQ(told.find("UI_Purchase_Late", first + 1), std::string::npos);
}

TEST_F(PurchasesTest, WhatABundleBringsBesideCoinsIsThereAtOnce) {
    // Must be set before goHome, which logs in with it.
    ScriptedServices().network.id = "7";  // guests get coins alone
    ASSERT_TRUE(goHome());
    wait(15);
    // Replaces the service's next answer about gift campaigns with a list of one, so that the
    // bundle's gift can be found in userCampaigns after the purchase.
    servers.community.mishap("usergiftcampaign",
                             {.body = "<CampaignsData><Campaign CampaignID='6843'/></CampaignsData>"});
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"mobile_offer_90"});
    wait(10);
    // Ten seconds after the wish, in the same session, both extras must be there; no restart helps
    // them along.
    EXPECT_EQ(models().game.account.activeBoosters, 10);
    EXPECT_EQ(CampaignsDataManager::instance().userCampaigns().size(), 1u);  // a gift in the inbox
}

TEST_F(PurchasesTest, WhoHasPaidForNoAdvertsGetsThatThoughTheGameEndedThen) {
    ASSERT_TRUE(goHome());
    desktop.clock().advance(5);
    // There is no tell() and the program ends at once, so only the store's open payment is left to
    // show at the next start that something was bought.
    pay("no_ads1");
    end();
    ASSERT_TRUE(goHome());
    desktop.clock().advance(30);
    // The counter on the service's account proves the credit; that no payment is open proves that
    // it was closed afterwards.
    EXPECT_TRUE(servers.accounts.all().begin()->second.counters.contains("NoAdverts"));
    EXPECT_TRUE(store.open.empty());
}

TEST_F(PurchasesTest, WhatADeletedAccountHasPaidBlocksTheStoreForNobody) {
    ASSERT_TRUE(goHome());
    desktop.clock().advance(2);
    // The purchase is neither done nor answered, so the payment is still open when its account is
    // deleted.
    servers.community.mishap("_BuyProduct", {.isSilent = true, .isLasting = true, .isDone = false});
    pay();
    tell();
    desktop.clock().advance(2);
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout_and_delete"});
    desktop.clock().advance(10);
    EXPECT_EQ(store.open.size(), 1U);  // the service has said nothing about it
    servers.community.endMishaps();
    end();
    ASSERT_TRUE(goHome());  // somebody new
    desktop.clock().advance(30);
    EXPECT_TRUE(store.open.empty());
    // The amount a new account starts with: the 1000 coins of the deleted account have not gone to
    // its successor, though its payment is closed now.
    EXPECT_EQ(balance(), 500);
}

TEST_F(PurchasesTest, ABundleIsNotOfferedAgainToWhoHasBoughtIt) {
    ASSERT_TRUE(goHome());
    models().storeProducts.setStorePrices({{"mobile_offer_90", "5 €"}});
    desktop.clock().advance(5);
    // The key contains the user's ID, so it can be put together only after goHome has logged the
    // player in.
    const std::string offer = CommunityManager::instance().userID + "_offerBanner_bundle";
    PurchasingManager::instance().offers.send(Offers::OFFER, {.popupId = 90, .offers = {{.price = 5}}});
    EXPECT_TRUE(GeneralCachManager::instance().valueExists(offer));
    pay("mobile_offer_90");
    tell();
    // No time passes after tell(), so the kept offer has to go as soon as the payment is
    // confirmed, without waiting for the service's answer.
    EXPECT_FALSE(GeneralCachManager::instance().valueExists(offer));
}

TEST_F(PurchasesTest, CoinsAreForThePlayerWhoHasPaid) {
    // Changes the player by changing the device: the program ends first, then the stored ID is
    // replaced, and the next login uses it.
    const auto playAs = [&](const std::string& device) {
        end();
        files().store("device-id", device);
        return goHome();
    };
    const struct {
        PaymentEnd::Kind anns, bos;
        bool isAnns;          // what is paid in the end
        bool leaves = false;  // Bo does, before the store has answered
    } cases[] = {{PaymentEnd::Waits, PaymentEnd::Cancelled, true},
                 {PaymentEnd::Waits, PaymentEnd::Cancelled, true, true},
                 {PaymentEnd::Waits, PaymentEnd::Failed, true},
                 {PaymentEnd::Waits, PaymentEnd::Paid, true},
                 {PaymentEnd::Waits, PaymentEnd::Void, true},
                 {PaymentEnd::Paid, PaymentEnd::Failed, false},  // Bo was charged all the same
                 {PaymentEnd::Failed, PaymentEnd::Failed, false}};
    // Running totals, as both accounts live through the rounds; 500 is the start. Every round ends
    // with one payment of 1000 for Ann or Bo, and each answer Paid adds 1000 more. In the fourth,
    // Ann gets the late payment and Bo the one made at once.
    int annsCoins = 500, bosCoins = 500;
    for (const auto& c : cases) {
        SCOPED_TRACE(&c - cases);
        ASSERT_TRUE(playAs("111111111111111"));
        const int ann = toInt(CommunityManager::instance().userID);
        // With Waits the store leaves Ann's payment undecided, so the device has to remember over
        // the restart that it is hers. Whatever Bo's own attempt comes to, the payment that
        // arrives later is then credited to her.
        store.answer = c.anns;
        wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"Package_003"});
        wait(5);
        ASSERT_TRUE(playAs("222222222222222"));
        const int bo = toInt(CommunityManager::instance().userID);
        ASSERT_NE(ann, bo);
        store.answer = c.bos;
        wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
        if (c.leaves) wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
        wait(5);
        pay();  // the store took its time
        tell();
        // Bo hears of a success only when the late payment is Bo's. The success of Bo's own
        // payment in the fourth round falls into the wait before, whose text is dropped.
        EXPECT_EQ(wait(60).find("PurchaseSucc") == std::string::npos, c.isAnns);
        (c.isAnns ? annsCoins : bosCoins) += 1000;
        annsCoins += c.anns == PaymentEnd::Paid ? 1000 : 0;
        bosCoins += c.bos == PaymentEnd::Paid ? 1000 : 0;
        const auto coinsOf = [&](int id) { return servers.accounts.withID(id)->balance; };
        EXPECT_EQ(coinsOf(ann), annsCoins);
        EXPECT_EQ(coinsOf(bo), bosCoins);
        // When Bo has logged out, nobody is left whose shown balance could be compared.
        EXPECT_TRUE(c.leaves || models().game.account.userBalance == bosCoins);
        EXPECT_TRUE(store.open.empty());  // else Bo could not buy the same
    }
}

TEST_F(PurchasesTest, APaymentThatFailedTakesNobodysCoinsLater) {
    ASSERT_TRUE(goHome());
    // The device noted who wanted to pay. A failure must clear that note, or the next payment for
    // the same product would be credited to the first player.
    store.answer = PaymentEnd::Failed;
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    wait(5);
    end();
    files().store("device-id", "222222222222222");
    ASSERT_TRUE(goHome());
    pay();  // on another device, so that this one doesn't know of it
    tell();
    wait(5);
    // 500 to start with and the 1000 just paid: the coins are the second player's.
    EXPECT_EQ(models().game.account.userBalance, 1500);
}

TEST_F(PurchasesTest, WhatIsPaidWhileTheProgramIsClosedIsToldOfAtTheNextStart) {
    ASSERT_TRUE(goHome());
    wait(5);
    // The store answers after 2 seconds, but the program ends after 1, so the payment is completed
    // while nobody listens.
    store.pause = 2;
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"Package_003"});
    wait(1);
    end();
    desktop.clock().advance(5);
    servers.community.mishap("login/", {.delay = 1.5});  // the service hears of the payment first
    ASSERT_TRUE(goHome());
    // The credit may already be part of the balance that the delayed login brings, so there may be
    // no rise to notice; the success must be told all the same.
    EXPECT_THAT(wait(5), HasSubstr("PurchaseSucc"));
    EXPECT_EQ(models().game.account.userBalance, 1500);
}

TEST_F(PurchasesTest, OperatorsHearWhatBecomesOfPayments) {
    // Looks through the hits of the whole test. A label that is absent at first and present later
    // must therefore have been counted in between.
    const auto isCounted = [&](const char* label) {
        return std::ranges::any_of(desktop.platform.analytics().hits,
                                   [&](const Analytics::Hit& hit) { return hit.screen.ends_with(label); });
    };
    ASSERT_TRUE(goHome());
    wait(5);
    // The reason that the store gives becomes the end of the label.
    store.tell({.kind = PaymentEnd::Void, .productId = "package_003", .reason = "notAllowed"});
    EXPECT_TRUE(isCounted("_purchaseSwitch_caseEnd_notAllowed"));
    pay();
    // While the program is in the background, the message about the purchase can't be seen, so it
    // may be counted as shown only after the return.
    app().setActive(false);
    // Being away also makes the closing of the payment fail, which is what the label with err1
    // counts.
    store.isAway = true;
    tell();
    wait(5);
    EXPECT_FALSE(isCounted("_confirmMobilePurchase_show"));
    app().setActive(true);
    wait(5);
    EXPECT_TRUE(isCounted("_confirmMobilePurchase_show"));
    EXPECT_TRUE(isCounted("_PurchasingManager_Consume_err1"));
    store.isAway = false;
    // With the store back, the same product is wanted again. Both the payment that could not be
    // closed before and the new one must be closed in the end.
    wish(GeneralViewEvent::TYPE_PURCHASE_ITEM, {"package_003"});
    wait(5);
    EXPECT_TRUE(store.open.empty());  // else the same could not be bought again
}

TEST_F(PurchasesTest, OnlyAnAnswerAboutTheReceiptEndsIt) {
    // The first two refusals are final, so the payment is closed. In the third the receipt could
    // not be judged: the player reads the same tooltip as in the first, but the payment stays open
    // for another attempt.
    const struct {
        Mishap mishap;
        const char* road;
        bool isOver;
    } cases[] = {
        {Mishap::refusal("Not a valid receipt"), "tooltip:UI_Purchase_Refund", true},
        {Mishap::refusal("Already credited for the transaction 7"), "tooltip:UI_Purchase_Known", true},
        {Mishap::refusal("Could not be validated: timeout"), "tooltip:UI_Purchase_Refund", false},
    };
    int reports = 0;
    for (const auto& c : cases) {
        ASSERT_TRUE(goHome());
        desktop.clock().advance(5);
        pay();
        Mishap mishap = c.mishap;
        // Further attempts within the 20 seconds must get the same refusal; otherwise one of them
        // would succeed and close the payment.
        mishap.isLasting = true;
        servers.community.mishap("_BuyProduct", mishap);
        tell();
        EXPECT_THAT(wait(20), HasSubstr(c.road));
        // One report for each case, however often the receipt was sent meanwhile.
        EXPECT_EQ(callsTo("TestMessage"), ++reports);
        EXPECT_EQ(store.open.empty(), c.isOver);
        servers.community.endMishaps();
    }
    // A logout in the middle: nothing of it is said to the next player.
    lookAway(5);
    // The payment of the third case is still open at this point, so there is something that could
    // be told to the wrong player.
    wish(GeneralViewEvent::TYPE_UI_LOGIN, {"logout"});
    EXPECT_THAT(wait(20), testing::Not(HasSubstr("tooltip")));
}

TEST_F(PurchasesTest, CoinsBuyWhatTheyAreSpentFor) {
    // "late" and "unheard" look alike to the client at first. Only the first is done by the
    // service, so there the 15 coins are gone and the product is used; in the other both must stay
    // untouched.
    const Mishap fine, refused = Mishap::refusal(), late{.delay = 3}, unheard{.isSilent = true, .isDone = false};
    const struct {
        const char* name;
        Mishap mishap;
        int coins, left;
        bool isUsed;
        const char* road;
    } cases[] = {{"paid", fine, 500, 485, true, ""},
                 {"late", late, 500, 485, true, ""},
                 {"refused", refused, 500, 500, false, ""},
                 {"unheard", unheard, 500, 500, false, ""},
                 {"too few", fine, 14, 14, false, "noCredits:AutoTurn "}};
    for (const auto& c : cases) {
        ASSERT_TRUE(enterRoom());
        ASSERT_TRUE(beginGame());
        localserver::Account account = servers.accounts.all().begin()->second;
        // Sets both sides to the same amount, so that the client decides by the balance the
        // service has. One coin below the price of 15 the product is refused before it is paid.
        account.balance = models().game.account.userBalance = c.coins;
        servers.accounts.save(account);
        servers.community.endMishaps();
        servers.community.mishap("membership.ashx/products", c.mishap);
        road.clear();
        controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
        CommunityManager::instance().self.activateSelfUserProcess(true);  // may tell of the coins first
        // In the cases where the product must not be used, this waits the full 30 seconds, enough
        // for a wrong late success to show.
        waitFor(30, [&] { return logic().autoPlay.isFindNextTurnMode(); });
        EXPECT_EQ(logic().autoPlay.isFindNextTurnMode(), c.isUsed) << c.name;
        EXPECT_EQ(balance(), c.left) << c.name;
        EXPECT_EQ(models().game.account.userBalance, c.left) << c.name;
        // An empty road is part of any text, so only "too few" demands something here.
        EXPECT_THAT(road, HasSubstr(c.road)) << c.name;
        ASSERT_TRUE(goHome());
    }
}

TEST_F(PurchasesTest, ARefusedPaymentShowsTheCoinsThatAreLeft) {
    ASSERT_TRUE(enterRoom() && beginGame());
    localserver::Account account = servers.accounts.all().begin()->second;
    // The client still believes in its old balance and sends the purchase. The service refuses it,
    // and the balance shown has to drop to 4 rather than stay as it was.
    account.balance = 4;  // spent on another device
    servers.accounts.save(account);
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
    wait(1);
    EXPECT_EQ(models().game.account.userBalance, 4);
}

TEST_F(PurchasesTest, WhatIsPaidIsUsedThoughTheAnswerIsLost) {
    // Waits for the player's own turn, so that products which act on a turn can be used as soon as
    // they are paid.
    const auto play = [&] {
        return enterRoom() && beginGame() && waitFor(30, [] { return models().game.isSelfTurn(); });
    };
    const auto ownRoom = [&] {
        if (!goHome()) return false;
        wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"pwf"});
        return waitFor(30, [] { return ScreenState::inGame() && models().table.isSelfPlayer(); });
    };
    // Each case pairs a product with the message that must reach the table once it is paid. The
    // gift for "a,b" counts twice, so it costs 2 * 5 = 10.
    const struct {
        std::function<bool()> enter;
        ProductUse use;
        std::string_view asksFor;
        int price;
    } cases[] = {
        {play, {.productId = ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY}, MethodName::RESHUFFLE, 3},
        {play, {.productId = ProductsModel::PRODUCT_ID_AUTO_TURN}, MethodName::FIND_NEXT_TURN, 15},
        {play, {.productId = ProductsModel::PRODUCT_ID_SINGLE_MOVE}, MethodName::FIND_NEXT_TURN, 5},
        {play, {.productId = 46, .count = 2, .targetPlayerId = "a,b"}, MethodName::SEND_A_GIFT, 10},
        {ownRoom, {.productId = 40, .roomAccessPermission = 1}, MethodName::CHANGE_ROOM_ACCESS_PERMISSION, 50},
    };
    // In each of the three ways the service takes the coins, but its answer is cut off, missing or
    // 5 seconds late. The client has to find out by itself that the purchase was done.
    for (const Mishap& mishap : {Mishap{.cutAt = 0}, Mishap{.isSilent = true}, Mishap{.delay = 5}}) {
        for (const auto& c : cases) {
            ASSERT_TRUE(c.enter());
            // Both are read after entering, so that a game's stake and messages from earlier
            // rounds don't count.
            const int before = balance(), asked = messages(c.asksFor);
            servers.community.mishap("membership.ashx/products", mishap);
            controllers().help.tryProduct(c.use);
            // A little more than the longest delay of 5 seconds.
            EXPECT_TRUE(waitFor(6.5, [&] { return messages(c.asksFor) > asked; })) << c.asksFor;
            wait(0.2);
            EXPECT_EQ(balance(), before - c.price) << c.asksFor;
            // Nothing may be left over: a product that was used but still counted as unused would
            // be free the next time.
            EXPECT_EQ(PurchasingManager::instance().coinPurchases.unused(c.use.productId), 0) << c.asksFor;
            servers.community.endMishaps();
        }
    }
}

TEST_F(PurchasesTest, NobodyIsAskedToWaitForWhatHasCome) {
    ASSERT_TRUE(enterRoom());
    servers.community.mishap("membership.ashx/products", {.isSilent = true});
    controllers().help.tryProduct({.productId = 46, .targetPlayerId = "a"});
    // The purchase's answer does not come, yet no message may appear, because the gift itself goes
    // out in time.
    EXPECT_EQ(wait(10), "");
    EXPECT_EQ(messages(MethodName::SEND_A_GIFT), 1);
}

TEST_F(PurchasesTest, GiftsThatArePaidWithoutAConnectionToTheTableGoOutOnTheNextOne) {
    ASSERT_TRUE(enterRoom());
    // Cuts the line once without making the network unreachable, so a new connection can follow.
    // Two gifts are paid in the gap and must queue up without one replacing the other.
    network().breakAll();
    for (const char* receiver : {"a", "b"}) {
        wait(0.1);
        controllers().help.tryProduct({.productId = 46, .targetPlayerId = receiver});
    }
    wait(10);
    EXPECT_EQ(messages(MethodName::SEND_A_GIFT), 2);
}

TEST_F(PurchasesTest, ARackThatIsPaidTooLateIsForTheNextGame) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    servers.community.mishap("membership.ashx/products", {.isSilent = true});
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY});
    // Pretends that the player has taken a turn while the answer was outstanding. The rack may no
    // longer be changed then, so the product is kept: no message, one unused.
    models().rack.myTurnsCounter = 1;
    wait(8);
    EXPECT_EQ(messages(MethodName::RESHUFFLE), 0);
    EXPECT_EQ(PurchasingManager::instance().coinPurchases.unused(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY), 1);
}

TEST_F(PurchasesTest, ARackWhoseAnswerIsLostIsUsedAllTheSame) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    // Makes the answer to the message slow enough for the line to be cut while it is under way.
    network().latency = 0.3;
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY});
    ASSERT_TRUE(waitFor(5, [&] { return messages(MethodName::RESHUFFLE) == 1; }));
    network().breakAll();
    wait(10);
    // The table has received the request, so the product counts as used, though its confirmation
    // was lost.
    EXPECT_EQ(PurchasingManager::instance().coinPurchases.unused(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY), 0);
}

TEST_F(PurchasesTest, ARackThatNeverCameIsForTheNextGame) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    network().breakAll();
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY});
    wait(10);
    // Plays on until the player has melded, after which the rack is not to be changed. The second
    // break checks that a new connection does not send the old request after all.
    logic().autoPlay.activateFindNextTurn(AutoPlay::Mode::Turns);
    ASSERT_TRUE(waitFor(300, [] { return models().table.selfPlayer()->hasMelded; }));
    network().breakAll();
    wait(10);
    EXPECT_EQ(messages(MethodName::RESHUFFLE), 0);
    EXPECT_EQ(PurchasingManager::instance().coinPurchases.unused(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY), 1);
}

TEST_F(PurchasesTest, OneWishIsNeverPaidTwice) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    const int before = balance();
    // The requests are carried out but not answered, so the first press costs 15 coins without the
    // client knowing. The later presses must not buy again.
    servers.community.mishap("", {.isSilent = true, .isLasting = true});  // the whole service
    for (int press = 0; press < 3; ++press) {
        controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
        wait(8);
    }
    EXPECT_FALSE(logic().autoPlay.isFindNextTurnMode());
    servers.community.endMishaps();
    wait(60);
    EXPECT_FALSE(logic().autoPlay.isFindNextTurnMode());  // nobody waits for it any more
    // Three presses and a minute of working service have cost 15 coins, not 45.
    EXPECT_EQ(balance(), before - 15);
    ASSERT_TRUE(goHome());
    end();
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    // Read after the new game has begun, so that its stake is not mistaken for a price.
    const int left = balance();
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
    // True without any waiting: the product paid before the restart was still unused, so this
    // press takes it and no purchase is needed.
    EXPECT_TRUE(logic().autoPlay.isFindNextTurnMode());
    wait(1);
    EXPECT_EQ(balance(), left);
}

TEST_F(PurchasesTest, CoinsThatComeDuringAPaymentDoNotHideIt) {
    ASSERT_TRUE(goHome());
    wait(1);
    CoinPurchases& purchases = PurchasingManager::instance().coinPurchases;
    // The client can't tell from the balance alone whether it has paid. With 5 new coins and a
    // price of 5 the balance is unchanged, with 2 it falls by only 3, and with 1000 it rises.
    const std::pair<Mishap, int> cases[] = {{{.delay = 1.5}, 1000},
                                            {{.delay = 0.01}, 5},  // as many as it costs
                                            {{.cutAt = 0}, 1000},
                                            {{.cutAt = 0}, 2}};
    for (const auto& [mishap, coins] : cases) {
        localserver::Account account = servers.accounts.all().begin()->second;
        servers.community.mishap("membership.ashx/products", mishap);
        account.balance += coins;
        // The coins are added behind the client's back; it first hears of them from an answer of
        // the service or from checkBalance below.
        servers.accounts.save(account);
        purchases.buyProduct({.productId = 46, .price = 5});
        wait(0.2);
        CommunityManager::instance().checkBalance();
        wait(5);
        // Taking it proves that it was paid, and uses it up so that the next round starts without
        // one.
        EXPECT_TRUE(purchases.take(46)) << coins;
        EXPECT_EQ(models().game.account.userBalance, balance());
    }
}

TEST_F(PurchasesTest, AFullDiskCostsNothing) {
    ASSERT_TRUE(enterRoom());
    ASSERT_TRUE(beginGame());
    const int before = balance();
    // A directory now holds the name under which the new file would be written, so keeping the
    // purchase on the disk fails. It must still be used, and paid only once.
    std::filesystem::create_directories(files().storageDirectory() + "/localInfo1.store.new");  // in the way
    controllers().help.tryProduct({.productId = ProductsModel::PRODUCT_ID_AUTO_TURN});
    EXPECT_TRUE(waitFor(5, [] { return logic().autoPlay.isFindNextTurnMode(); }));
    wait(1);
    EXPECT_EQ(balance(), before - 15);
}

TEST_F(PurchasesTest, WhatWasPaidWhenTheProgramEndedIsNotLost) {
    // Only the second is carried out by the service, so the table expects one paid product after
    // "silent" and none after "unheard".
    const Mishap silent{.isSilent = true}, unheard{.isSilent = true, .isDone = false};
    const struct {
        Mishap mishap;
        int stake;  // of a game that has begun since; below 0 came from elsewhere
        int paid;
    } cases[] = {{unheard, 0, 0}, {silent, 0, 1}, {silent, 10, 1}, {silent, -2, 1}};
    for (const auto& c : cases) {
        ASSERT_TRUE(goHome());
        wait(1);
        servers.community.mishap("membership.ashx/products", c.mishap);
        PurchasingManager::instance().coinPurchases.buyProduct({.productId = 46, .price = 5});
        // Long enough for the request to go out; the program then ends without an answer.
        wait(0.5);
        end();
        localserver::Account account = servers.accounts.all().begin()->second;
        // Disturbs the balance while the program is closed. With a price of 5 and a stake of 10 it
        // has fallen by 15 at the next start, with -2 by 3, so a comparison with the old balance
        // would not show what was paid.
        account.balance -= c.stake;
        servers.accounts.save(account);
        ASSERT_TRUE(goHome());
        CoinPurchases& purchases = PurchasingManager::instance().coinPurchases;
        EXPECT_EQ(purchases.unused(46), c.paid) << c.stake;
        // Uses it up, or the next round would count it again.
        purchases.take(46);
        end();
    }
}

/// In a room where robots cost coins, when purchases take their time.
struct RobotBuyer : TestClient {
    // The first start creates the account, and its new skill counts only at the next login, hence
    // the restart. The delay is set last so that it meets a robot's purchase and not the
    // catalogue, which comes from the same address.
    explicit RobotBuyer(const localserver::HouseRules& rules) : TestClient({.rules = rules}) {
        goHome();
        localserver::Account account = servers.accounts.all().begin()->second;
        account.skill = 4;
        servers.accounts.save(account);
        end();
        EXPECT_TRUE(enterRoom(8));
        servers.community.mishap("membership.ashx/products", {.delay = 3});
    }
    /// And sits down again.
    void standUpAfter(double seconds) {
        wait(seconds);
        EXPECT_EQ(models().table.numberOfPlayers(), 2);
        logic().leaving.leaveTable();
        wait(1);
        EXPECT_EQ(models().table.numberOfPlayers(), 0);
        logic().seating.joinTable(1);
        wait(1);
    }
};

TEST(RobotPurchases, EachSeatThatIsTappedGetsOneRobot) {
    RobotBuyer player({.countdown = 60, .seed = 7});
    const int before = models().game.account.userBalance;
    // The second tap on seat 3 comes while the first is still being paid and must buy nothing: two
    // robots at 50 coins, and three at the table with the player.
    for (const int seat : {3, 3, 4}) controllers().help.autoChooseRobot(seat);
    player.wait(5);
    EXPECT_EQ(models().table.numberOfPlayers(), 3);
    EXPECT_EQ(models().game.account.userBalance, before - 2 * 50);
}

TEST(RobotPurchases, WhereTheyAreNotSoldTheyComeAtOnce) {
    // One second is less than the 3 that a purchase takes here, so the robot can only have come
    // without one.
    RobotBuyer player({.countdown = 60, .sellsRobots = false, .seed = 7});
    const int before = models().game.account.userBalance;
    controllers().help.autoChooseRobot(3);
    player.wait(1);
    EXPECT_EQ(models().table.numberOfPlayers(), 2);
    EXPECT_EQ(models().game.account.userBalance, before);
}

TEST(RobotPurchases, NoneIsSoldForTheCoinsThatTheGameCosts) {
    RobotBuyer player({.countdown = 60, .seed = 7});
    localserver::Account account = player.servers.accounts.all().begin()->second;
    // The first robot leaves 70 coins, a second would leave 20, too few for the game. The client
    // must learn of the 120 from checkBalance before the taps.
    account.balance = 120;
    player.servers.accounts.save(account);
    CommunityManager::instance().checkBalance();
    player.wait(1);
    for (const int seat : {3, 4}) controllers().help.autoChooseRobot(seat);
    player.wait(8);
    EXPECT_EQ(models().game.account.userBalance, 120 - 50);
}

TEST(RobotPurchases, ARobotThatWasRefusedAtFirstIsPaidOnce) {
    RobotBuyer player({.countdown = 60, .seed = 7});
    const int before = models().game.account.userBalance;
    // Replaces the delay from the constructor: a refusal is set first, then an answer that takes 3
    // seconds.
    player.servers.community.endMishaps();
    player.servers.community.mishap("membership.ashx/products", Mishap::refusal());
    player.servers.community.mishap("membership.ashx/products", {.delay = 3});
    // The taps fall at 0, 19 and 21 seconds. The last comes before a purchase begun by the second
    // could be answered, and must not start another one.
    for (const double seconds : {19.0, 2.0, 6.0}) {
        controllers().help.autoChooseRobot(3);
        player.wait(seconds);
    }
    EXPECT_EQ(models().table.numberOfPlayers(), 2);
    EXPECT_EQ(models().game.account.userBalance, before - 50);
}

TEST(RobotPurchases, ARobotComesThoughTheAnswerOrTheRequestIsLost) {
    RobotBuyer player({.countdown = 60, .seed = 7});
    const int before = models().game.account.userBalance;
    player.servers.community.endMishaps();
    // The coins are taken but the answer is cut off; one second later the robot must sit there all
    // the same.
    player.servers.community.mishap("membership.ashx/products", {.cutAt = 0});
    controllers().help.autoChooseRobot(3);
    player.wait(1);
    EXPECT_EQ(models().table.numberOfPlayers(), 2);
    // Now it is the table that fails to react, after the payment. The second tap, 6 seconds later,
    // must use the robot already paid for: 100 coins for two, not 150.
    player.servers.games.ignoreNext(MethodName::START_ROBOT);
    for (int tap = 0; tap < 2; ++tap) {
        controllers().help.autoChooseRobot(4);
        player.wait(6);
    }
    EXPECT_EQ(models().table.numberOfPlayers(), 3);
    EXPECT_EQ(models().game.account.userBalance, before - 2 * 50);
}

TEST(RobotPurchases, ARobotWhoseRequestIsLostWithTheLineIsAskedForAgain) {
    // Seconds until the server's own robot comes, with the same name, and until the connection breaks.
    for (const auto& [house, line] : {std::pair{0.5, 0.3}, {0.5, 1.0}, {4.0, 0.3}, {30.0, 0.3}}) {
        RobotBuyer player({.countdown = 20, .robots = 1, .robotWait = house, .seed = 7});
        player.servers.community.endMishaps();
        player.servers.games.ignoreNext(MethodName::START_ROBOT);
        controllers().help.autoChooseRobot(3);
        player.wait(line);
        player.network().breakAll();
        ASSERT_TRUE(player.beginGame()) << house << ' ' << line;
        const localserver::Account& account = player.servers.accounts.all().begin()->second;
        const int product = models().products.allProducts.getProductByName("AddingRobot_8")->id;
        // Device and service must agree on what is left, and the next line shows that it is
        // nothing: the paid robot was used.
        EXPECT_EQ(PurchasingManager::instance().coinPurchases.unused(product), account.counted("AddingRobot_8"))
            << house << ' ' << line;
        EXPECT_EQ(account.counted("AddingRobot_8"), 0) << house << ' ' << line;
    }
}

TEST(RobotPurchases, ARobotThatNeverPlayedCostsNothingTheNextTime) {
    // Each function leaves the player in room 8 after paying for a robot that has not played. The
    // lambdas capture nothing, so that they convert to plain function pointers.
    const std::pair<const char*, void (*)(RobotBuyer&)> cases[] = {
        {"its request is lost, and the player leaves",
         [](RobotBuyer& player) {
             // Still in time although the seat was tapped before: the robot is asked for only once
             // the payment is answered, 3 seconds later.
             player.servers.games.ignoreNext(MethodName::START_ROBOT);
             player.wait(4);
             EXPECT_TRUE(player.goHome() && player.enterRoom(8));
         }},
        {"it sits, and the player leaves",
         [](RobotBuyer& player) {
             player.wait(10);
             EXPECT_TRUE(player.goHome() && player.enterRoom(8));
         }},
        {"it sits, and the program ends",
         [](RobotBuyer& player) {
             player.wait(10);
             player.end();
             EXPECT_TRUE(player.enterRoom(8));
         }},
        {"it goes because the player stands up", [](RobotBuyer& player) { player.standUpAfter(10); }},
        {"it goes as soon as it has come", [](RobotBuyer& player) { player.standUpAfter(4); }}};
    for (const auto& [name, happens] : cases) {
        RobotBuyer player({.countdown = 60, .seed = 7});
        controllers().help.autoChooseRobot(3);
        happens(player);
        // Read after the first robot was paid; from here on the second must cost nothing, as the
        // first was not used.
        const int left = models().game.account.userBalance;
        controllers().help.autoChooseRobot(4);
        player.wait(5);
        EXPECT_EQ(models().game.account.userBalance, left) << name;
        EXPECT_EQ(models().table.numberOfPlayers(), 2) << name;
    }
}

TEST(RobotPurchases, ARobotThatWasPaidTooLatePlaysTheNextGame) {
    RobotBuyer player({.countdown = 3, .robots = 1, .robotWait = 1, .seed = 7});
    // The server's own robot sits after 1 second and the countdown lasts 3. A purchase begun now
    // is answered at about 5 seconds, when the game is already running.
    player.wait(2);
    controllers().help.autoChooseRobot(4);
    player.wait(8);
    ASSERT_TRUE(models().game.isGameProgressStatus());
    ASSERT_EQ(models().table.numberOfPlayers(), 2);
    logic().leaving.leaveGame();
    player.wait(12);
    // The player, the server's robot and the one that was paid too late for the game before.
    EXPECT_EQ(models().table.numberOfPlayers(), 3);
}

TEST(RobotPurchases, ARobotWhoseChairWasTakenSitsDownOnAnother) {
    RobotBuyer player({.countdown = 60, .seed = 7});
    // Declared after player and so destroyed before it, while the servers it talks to still exist.
    localserver::RawPlayer guest(player.servers.accounts.open({.userName = "guest", .skill = 4}, "pw"));
    player.wait(0.2);
    guest.login();
    player.wait(0.2);
    guest.say("JoinRoom", {{"FollowPlayerMembershipID", logic().membershipID}});
    player.wait(0.2);
    controllers().help.autoChooseRobot(3);
    // Takes the seat while the robot for it is still being paid. The robot must find another
    // chair: player, guest and robot make three.
    guest.say("JoinTable", {{"SeatNumber", 3}});
    player.wait(5);
    EXPECT_EQ(models().table.numberOfPlayers(), 3);
}

TEST(RobotPurchases, ARobotDoesNotFollowIntoTheNextRoom) {
    // Nor into the same one when the player comes back.
    for (const auto& [room, delay] : {std::pair{1, 10.0}, {8, 3.0}}) {
        RobotBuyer player({.countdown = 60, .seed = 7});
        player.servers.community.endMishaps();
        player.servers.community.mishap("membership.ashx/products", {.delay = delay});
        controllers().help.autoChooseRobot(3);
        ASSERT_TRUE(player.goHome());
        ASSERT_TRUE(player.enterRoom(room));
        player.wait(10);
        EXPECT_EQ(models().table.numberOfPlayers(), 1) << room;
        // The old wish must not block new ones: both seats get their robots within a second.
        for (const int seat : {3, 4}) controllers().help.autoChooseRobot(seat);
        player.wait(1);
        EXPECT_EQ(models().table.numberOfPlayers(), 3) << room;
    }
}

TEST(RobotPurchases, ARobotThatIsPaidBetweenTwoRoomsDoesNoHarm) {
    RobotBuyer player({.countdown = 60, .seed = 7});
    player.network().latency = 1;
    controllers().help.autoChooseRobot(3);
    // With a latency of 1 and a delay of 3 seconds, the purchase is just being settled when the
    // player moves on. The road may hold the new game alone, with no detour home and no message.
    player.wait(5.5);
    player.wish(GeneralViewEvent::TYPE_UI_NAVIGATE, {"vip", 8});
    EXPECT_EQ(player.wait(20), "game ");
}

TEST_F(PurchasesTest, ACatalogueThatDidNotComeIsAskedForAgain) {
    // Goes unanswered once, at the start. The catalogue must then be fetched again during the same
    // session, within the 90 seconds.
    servers.community.mishap("ashx/products", {.isSilent = true});
    ASSERT_TRUE(goHome());
    wait(90);
    EXPECT_NE(models().products.allProducts.getProductById(ProductsModel::PRODUCT_ID_AUTO_TURN), nullptr);
}

TEST_F(PurchasesTest, TheCatalogueIsKeptWithItsVersion) {
    constexpr const char* CATALOGUE = "GET /api/membership.ashx/products";
    // Compares the method as well, so that only fetching the catalogue counts. What was heard adds
    // up over the restarts, so the results are totals.
    const auto calls = [&] {
        int count = 0;
        for (const HttpRequest& call : servers.community.heard())
            count += call.method + " " + call.address == CATALOGUE;
        return count;
    };
    servers.community.mishap("ashx/products", Mishap::refusal());
    // The first start is refused and has no products. The second asks again and keeps the answer;
    // the third finds it on the device, so the count stays at 2.
    for (const int expected : {1, 2, 2}) {
        ASSERT_TRUE(goHome());
        desktop.clock().advance(1);
        EXPECT_EQ(calls(), expected);
        EXPECT_EQ(models().products.allProducts.getProductById(45) != nullptr, expected > 1);
        end();
    }
}

/// Also for a device that keeps the catalogue since its first day.
TEST_F(PurchasesTest, WhatHasBecomeDearerSaysSoAtTheTable) {
    // The first start fetches the catalogue, the second runs on the kept one, whose price is 3.
    ASSERT_TRUE(goHome());
    wait(3);
    end();
    ASSERT_TRUE(goHome());
    const auto price = [] { return models().products.priceOf(ProductsModel::PRODUCT_ID_RESHUFFLE_CRAZY); };
    ASSERT_EQ(price(), 3);
    servers.community.mishap("ashx/products",
                             {.body = "<UserProductList><UserProduct><ProductID>71</ProductID>"
                                      "<ProductPrice>5</ProductPrice></UserProduct></UserProductList>"});
    // Entering a room must ask for the prices anew, although a catalogue is kept.
    ASSERT_TRUE(enterRoom());
    wait(1);
    EXPECT_EQ(price(), 5);
    servers.community.mishap("ashx/products", Mishap::refusal());
    // This time the question is refused; the last price heard must stay and not fall back to 3.
    ASSERT_TRUE(enterRoom());
    wait(1);
    EXPECT_EQ(price(), 5);
}

}  // namespace
}  // namespace tilvora
