/*
 * Plays through buying coins as a player's finger would: taps on named buttons, waits, and a look
 * at the words and windows that come of it. A Shopper adds scripted phone services to a
 * FingerPlayer, so a test chooses the answer to a payment, counts the requests and reports late
 * approvals. The store tests cover double taps, failures, missing data and purchases at a table.
 * The offer tests cover which window comes first, when an offer may open and when a press on it
 * counts. Results are read from the server's accounts, the client's models or the open popups,
 * which the tests reach through global functions.
 */
#include <gmock/gmock.h>

#include <algorithm>

#include "base/ScriptedServices.h"
#include "base/TextTools.h"
#include "device/Particles.h"
#include "framework/Lang.h"
#include "framework/records/CommunityOffer.h"
#include "game/store/StoreExamples.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

/// At home with a phone, after the gifts of a new player.
struct Shopper : FingerPlayer {
    // The answer is set before the way home, so it holds from the first payment on. Taking the
    // bonus here keeps its window and its coins out of what the tests look at and count.
    explicit Shopper(PaymentEnd::Kind answer = PaymentEnd::Paid) {
        phone.store.answer = answer;
        EXPECT_TRUE(goHome());
        takeBonus();
    }
    void openStore() {
        finger().tap("stop_raster_button_buy");
        wait(1);
        ASSERT_TRUE(isOpen("paymentsWindow"));
    }
    /// After a payment that was broken off.
    void leaveStore() {
        finger().tap("btn_cancel");  // no other try
        wait(1);
        finger().tap("paymentsWindow/close");
        wait(1);
    }
    static bool isOpen(const char* window) { return openPopups().isOpen(window); }
    // Reads what the server has booked, not what the client shows. It takes the first account, so
    // it needs at least one to exist and suits tests with a single player.
    int coins() const { return servers.accounts.all().begin()->second.balance; }

    // As a member of the derived class it is built after FingerPlayer and destroyed before it.
    // Tests about a device without a store use a plain FingerPlayer instead.
    ScriptedServices phone;
};

TEST(Store, SellsAPackageAndCloses) {
    Shopper player;
    const int before = player.coins();
    player.openStore();
    player.finger().tap("package_003");
    player.finger().tap("package_004");  // in a hurry
    player.wait(5);
    // One request for two taps shows that a running payment blocks the other package too. The
    // coins agree: 1000 for package_003 and nothing for package_004.
    EXPECT_EQ(player.phone.store.asked, 1);
    EXPECT_FALSE(Shopper::isOpen("paymentsWindow"));
    EXPECT_EQ(player.coins(), before + 1000);
}

TEST(Store, AnImpatientFingerBuysOnce) {
    Shopper player;
    const int before = player.coins();
    player.openStore();
    for (int tap = 0; tap < 2; ++tap) player.finger().tap("package_003");
    // The look comes this early because a finished payment closes the window as well; after the 5
    // s below nobody could tell which of the two had closed it.
    player.wait(0.5);
    EXPECT_TRUE(Shopper::isOpen("paymentsWindow"));  // two taps beside the packages close it
    player.wait(5);
    EXPECT_EQ(player.coins(), before + 1000);
}

TEST(Store, APaymentThatFailsIsExplained) {
    // The texts are keys of the language table, which text() looks up, so the test holds in
    // whichever language is loaded.
    const struct {
        PaymentEnd::Kind answer;
        const char* words;
    } cases[] = {{PaymentEnd::Cancelled, "UI_General_PurchaseNotComplete"},
                 {PaymentEnd::Failed, "UI_Purchase_NotCharged"},
                 {PaymentEnd::Waits, "UI_Purchase_Waits"}};
    for (const auto& c : cases) {
        Shopper player(c.answer);
        player.openStore();
        player.finger().tap("package_001");
        // The last child of the root is drawn last and so lies above the others. Searching that
        // one alone proves that the message isn't hidden beneath the store.
        const auto isOnTop = [&] {  // of the store, which stays open
            return contains(FingerPlayer::wordsOf(*stage().root()->children().back()), text(c.words));
        };
        EXPECT_TRUE(player.waitFor(7, isOnTop)) << c.words;
        // The steps below belong to the question after a cancelled payment, whose btn_ok leads
        // back to the open store.
        if (c.answer != PaymentEnd::Cancelled) continue;
        player.finger().tap("btn_ok");
        player.wait(1);
        EXPECT_TRUE(Shopper::isOpen("paymentsWindow"));
    }
}

TEST(Store, ClosesWhenAPaymentIsApproved) {
    Shopper player(PaymentEnd::Waits);
    player.openStore();
    player.finger().tap("package_001");
    player.wait(5);
    ASSERT_TRUE(Shopper::isOpen("paymentsWindow"));
    // The phone first books the purchase with pay() and then reports it, as when an approval
    // arrives long after the tap. No wait follows, so the window has to close within this very
    // call.
    player.phone.store.tell({.kind = PaymentEnd::Paid, .purchase = player.phone.store.pay("package_001")});
    EXPECT_FALSE(Shopper::isOpen("paymentsWindow"));
}

TEST(Store, ThatNeverAnswersIsToldAsSilent) {
    Shopper player;
    // Far longer than the test runs, so that no answer can arrive before the game gives up.
    player.phone.store.pause = 1000;
    player.openStore();
    player.finger().tap("package_001");
    const auto isTold = [] { return contains(FingerPlayer::seen(), text("UI_StoreProblems")); };
    // Brackets the game's patience: still quiet after 14 s, but told within the 3 s that follow,
    // so at about 17 s at the latest. Whoever changes that limit has to move both numbers.
    player.wait(14);
    EXPECT_FALSE(isTold());
    EXPECT_TRUE(player.waitFor(3, isTold));
}

TEST(Store, LeavesNoSwirlBehind) {
    Shopper player;
    player.openStore();
    // Counts emitters among the direct children of the root only; one that hangs deeper in the
    // tree is not found.
    const auto swirls = [] {
        return std::ranges::count_if(stage().root()->children(), [](const NodePtr& node) {
            return std::dynamic_pointer_cast<Emitter>(node) != nullptr;
        });
    };
    player.finger().tap("package_001");
    EXPECT_EQ(swirls(), 1);
    // Closes the store while the payment is still under way. The count follows without a wait, so
    // the swirl must go together with the window and not fade out later.
    player.finger().tap("paymentsWindow/close");
    EXPECT_EQ(swirls(), 0);
}

TEST(Store, WithoutOneNothingLeadsThere) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    // Both ways to the store are tried: the button can't be pressed, and a tap on the coins is
    // answered with a message.
    EXPECT_FALSE(FingerPlayer::canPress("stop_raster_button_buy"));
    player.finger().tap("panel_credits");
    player.wait(1);
    EXPECT_THAT(FingerPlayer::seen(), HasSubstr(text("UI_Store_None")));
}

TEST(Store, OpensAtTheSecondTryWhenSomethingWasMissing) {
    // Calls the handler directly, so that a try doesn't depend on whether the button can be
    // pressed at that moment. Two seconds is all the time a try has to open the window.
    const auto buy = [](Shopper& player) {
        generalView().onBuyClick();
        player.wait(2);
        return Shopper::isOpen("paymentsWindow");
    };
    // Each entry takes something away with true and gives it back with false. The lambdas capture
    // nothing, which is what lets them turn into plain function pointers.
    const std::pair<const char*, void (*)(Shopper&, bool)> missing[] = {
        {"the prices", [](Shopper& player, bool isAway) { player.phone.store.isAway = isAway; }},
        {"the packages", [](Shopper& player, bool isAway) {
             // Lasting, so that repeated requests fail too, until endMishaps() is called.
             if (isAway) player.servers.community.mishap("Products/", {.isSilent = true, .isLasting = true});
             if (!isAway) player.servers.community.endMishaps();
         }}};
    for (const auto& [name, set] : missing) {
        Shopper player;
        // The game is ended before anything is taken away, so that what is missing is missing from
        // the next start on and nothing loaded earlier can stand in for it.
        player.end();
        set(player, true);
        ASSERT_TRUE(player.goHome()) << name;
        player.wait(60);
        // Clears whatever has opened during the minute, so that it can't get in the way of the
        // tries.
        openPopups().closeAll();
        EXPECT_FALSE(buy(player)) << name;
        set(player, false);
        // The expected row is no, no, yes: the first press after the return still finds nothing to
        // show, and only the next one opens the store.
        EXPECT_FALSE(buy(player)) << name;
        EXPECT_TRUE(buy(player)) << name;
    }
}

/// The service sells less for the same money since the game was started.
TEST(Store, SellsWhatItShows) {
    Shopper player;
    // Set after the player has come home, so the changed answer meets a game that is already
    // running. It gives package_003 600 coins, where the other tests get 1000 for it.
    player.servers.community.mishap("androidProducts",
                                    {.body = "<ArrayOfMobileProduct><MobileProduct><ID>3</ID><Name>package_003</Name>"
                                             "<Amount>600</Amount></MobileProduct></ArrayOfMobileProduct>"});
    player.openStore();
    EXPECT_THAT(FingerPlayer::wordsOf(*openPopups().find("paymentsWindow")),
                AllOf(HasSubstr("600"), Not(HasSubstr("1,000"))));
}

/// The new packages come seconds later, when a payment has been broken off.
TEST(Store, NewPackagesHideNoQuestion) {
    Shopper player(PaymentEnd::Cancelled);
    player.servers.community.mishap("androidProducts",
                                    {.body = "<ArrayOfMobileProduct><MobileProduct><ID>3</ID><Name>package_003</Name>"
                                             "<Amount>600</Amount></MobileProduct></ArrayOfMobileProduct>",
                                     .delay = 4});
    player.openStore();
    player.finger().tap("package_003");
    // The list is 4 s late, while the second in openStore() and these 5 s make about 6, so it
    // arrives with the question about the cancelled payment already open. The tap on btn_cancel
    // below works only if the question is still within reach.
    player.wait(5);
    player.finger().tap("btn_cancel");
    player.wait(1);
    EXPECT_THAT(FingerPlayer::wordsOf(*openPopups().find("paymentsWindow")), HasSubstr("600"));
}

TEST(Store, ThatWasOpenedAtATableClosesOnTheWayHome) {
    // Two different ways of losing the table; both must end on the home screen with the store
    // gone.
    const std::pair<const char*, void (*)(Shopper&)> cases[] = {
        {"a long absence", [](Shopper& player) { player.lookAway(200); }},
        {"a broken connection", [](Shopper&) { logic().home.loseConnection(); }},
    };
    for (const auto& [name, happens] : cases) {
        Shopper player;
        ASSERT_TRUE(player.enterGame());
        generalView().onBuyClick();
        player.wait(1);
        ASSERT_TRUE(Shopper::isOpen("paymentsWindow"));
        happens(player);
        player.wait(5);
        EXPECT_EQ(ScreenState::currentScreen(), ScreenState::SCREEN_HOME) << name;
        EXPECT_FALSE(Shopper::isOpen("paymentsWindow")) << name;
    }
}

TEST(Store, CoinsThatAreBoughtAtATableLeadIntoTheNextGame) {
    for (const bool isOpenedByPlayer : {false, true}) {
        Shopper player;
        localserver::Account account = player.servers.accounts.all().begin()->second;
        // Assigned from right to left: the client's model and this copy of the account both get 4
        // coins. The server learns of it only through save(), and if the two sides differed, the
        // client might still believe that it can pay.
        account.balance = models().game.account.userBalance = 4;
        player.servers.accounts.save(account);
        generalView().navigatorClicked("rooms", 1);
        ASSERT_TRUE(player.waitFor(30, [] { return Shopper::isOpen("noCreditsWindow"); }));
        player.wait(0.5);
        // In the other round nobody presses anything, and the package must be there to tap all the
        // same: the store then opens by itself.
        if (isOpenedByPlayer) player.finger().tap("noCreditsWindow/btn_ok");
        player.wait(4);  // the seat is for others meanwhile
        EXPECT_FALSE(models().table.isSelfPlayer());
        player.finger().tap("package_003");
        // No tap on a room or a seat comes after the purchase; the coins alone have to lead into
        // the next game.
        EXPECT_TRUE(player.waitFor(30, [] { return models().table.isSelfInGame(); }));
        EXPECT_FALSE(Shopper::isOpen("noCreditsWindow"));
    }
}

/// A desktop has no store. At a table nobody sits down for coins that came from elsewhere: the player may be there.
TEST(Store, CoinsThatAreBoughtWithAnotherDeviceSoonCountHere) {
    for (const bool isAtTable : {false, true}) {
        FingerPlayer player;
        ASSERT_TRUE(player.goHome());
        player.takeBonus();
        localserver::Account account = player.servers.accounts.all().begin()->second;
        account.balance = models().game.account.userBalance = 4;
        player.servers.accounts.save(account);
        if (isAtTable) {
            generalView().navigatorClicked("rooms", 1);
            ASSERT_TRUE(player.waitFor(30, [] { return Shopper::isOpen("noCreditsWindow"); }));
        } else {
            // Opens the list of rooms and closes it again, so that this round waits at home with
            // too few coins and no window.
            player.finger().tap("rooms");
            player.wait(3);
            player.finger().tap("inbox/close");
        }
        // A long wait first, to show that the game goes on asking for the balance and doesn't stop
        // soon after the coins ran out. The new balance then has 11 s to be noticed.
        player.wait(45);
        account.balance = 600;
        player.servers.accounts.save(account);
        EXPECT_TRUE(player.waitFor(11, [] { return models().game.account.userBalance == 600; }));
        player.wait(10);
        EXPECT_FALSE(Shopper::isOpen("noCreditsWindow"));
        EXPECT_FALSE(models().table.isSelfPlayer());
        // The coins are there but the seat is not taken, so it needs one more tap of the player:
        // on a chair at the table, or on the rooms at home.
        player.finger().tap(isAtTable ? "seat3/panel" : "rooms");
        EXPECT_TRUE(player.waitFor(30, [] { return models().table.isSelfInGame(); }));
    }
}

/// However an offer ends, what waits behind it has its turn.
TEST(Offers, TheDailyBonusFollows) {
    const std::pair<const char*, void (*)(FingerPlayer&)> ends[] = {
        {"closed", [](FingerPlayer& player) { player.finger().tap("offer/close"); }},
        {"bought", [](FingerPlayer& player) { player.finger().tap("offer/buy"); }},
        {"over", [](FingerPlayer& player) { player.wait(30 * 60); }}};
    for (const auto& [name, end] : ends) {
        FingerPlayer player;
        const ScriptedServices phone;
        // Given to the service before the way home, so that offer and bonus are both due on
        // arrival and their order can be seen.
        player.servers.community.offer(84);
        ASSERT_TRUE(player.goHome());
        player.takeBonus();  // of a new player, which comes first
        ASSERT_TRUE(player.waitFor(10, [] { return Shopper::isOpen("offer"); })) << name;
        player.wait(1);
        EXPECT_FALSE(Shopper::isOpen("BonusWindow")) << name;
        end(player);
        EXPECT_TRUE(player.waitFor(10, [] { return Shopper::isOpen("BonusWindow"); })) << name;
        EXPECT_FALSE(Shopper::isOpen("offer")) << name;
    }
}

TEST(Offers, EndWhenTheirPaymentIsApproved) {
    Shopper player(PaymentEnd::Waits);
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, weekendOffer());
    player.wait(2);
    player.finger().tap("offer/buy");
    player.wait(3);
    ASSERT_TRUE(Shopper::isOpen("offer"));
    // The order matters: an approved package must leave the offer open, and only then does the
    // offer's own product close it. The comparison with std::string compares the letters, not the
    // addresses of two literals.
    for (const char* paid : {"package_001", "mobile_offer"}) {
        player.phone.store.tell({.kind = PaymentEnd::Paid, .purchase = player.phone.store.pay(paid)});
        EXPECT_EQ(Shopper::isOpen("offer"), paid == std::string("package_001")) << paid;
    }
}

TEST(Offers, TheDailyBonusWaitsForTheNextOneAfterAnAbsence) {
    FingerPlayer player;
    const ScriptedServices phone;
    player.servers.community.offer(84);
    ASSERT_TRUE(player.goHome());
    player.takeBonus();
    ASSERT_TRUE(player.waitFor(10, [] { return Shopper::isOpen("offer"); }));
    player.wait(3);
    // Holds the next offer back for 2 s after the return. In that gap no offer is open, and the
    // bonus could slip in.
    player.servers.community.mishap("popupuseroffer", {.delay = 2});
    player.lookAway(5);
    EXPECT_TRUE(player.waitFor(10, [] { return !Shopper::isOpen("offer"); }));
    // Ends with whichever window opens first; the line below then rules out that it was the bonus.
    EXPECT_TRUE(player.waitFor(10, [] { return Shopper::isOpen("offer") || Shopper::isOpen("BonusWindow"); }));
    EXPECT_FALSE(Shopper::isOpen("BonusWindow"));
}

TEST(Offers, ABetterOneFollowsAPaymentThatWasBrokenOff) {
    Shopper player(PaymentEnd::Cancelled);
    player.openStore();
    player.finger().tap("package_003");
    player.wait(4);
    player.leaveStore();
    ASSERT_TRUE(player.waitFor(40, [] { return Shopper::isOpen("offer"); }));
    player.wait(1);
    // Better than the package that was broken off, which holds 1000 coins.
    EXPECT_THAT(FingerPlayer::wordsOf(*openPopups().find("offer")), HasSubstr("1,200 coins"));
    player.finger().tap("offer/close");
    player.wait(10 * 60);
    EXPECT_TRUE(Shopper::isOpen("offer"));  // it is asked first, and the time for the offer stands still
    player.finger().tap("btn_cancel");
    player.wait(1);
    EXPECT_FALSE(Shopper::isOpen("offer"));
}

/// Whoever goes on reading prices does not pay more than those who have closed the store. A slow finger that was on its
/// way to a package pays for nothing else.
TEST(Offers, ABetterOneOpensOverTheStore) {
    Shopper player(PaymentEnd::Cancelled);
    player.openStore();
    player.finger().tap("package_003");
    player.wait(4);
    player.finger().tap("btn_cancel");
    player.wait(15);
    ASSERT_TRUE(Shopper::isOpen("paymentsWindow"));
    // The time is counted from the moment the offer can be pressed, not from when it is due, since
    // its opening takes a while.
    ASSERT_TRUE(player.waitFor(40, [] { return FingerPlayer::canPress("offer/buy"); }));
    const int payments = player.phone.store.asked;
    player.wait(0.8);
    // This press comes too soon and must ask for no payment. The same press about a second later
    // counts, so the offer's deaf time ends somewhere between 0.8 s and 2 s.
    player.finger().tap("offer/buy");
    player.wait(1);
    EXPECT_EQ(player.phone.store.asked, payments);
    player.finger().tap("offer/buy");
    player.wait(1);
    EXPECT_EQ(player.phone.store.asked, payments + 1);
}

/// Whoever waits for the weekend's offer need not read it.
TEST(Offers, ThatHomeOpensTakeABriskTap) {
    Shopper player;
    player.wait(10);
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, weekendOffer());
    // The same 0.8 s that is too soon for an offer over the store is enough here, as no package
    // lay under the finger.
    player.wait(0.8);
    player.finger().tap("offer/buy");
    player.wait(1);
    EXPECT_EQ(player.phone.store.asked, 1);
}

/// No tap that is meant for something else may land on a price.
TEST(Offers, ABetterOneWaitsUntilHomeIsFree) {
    for (const bool comesDuringAVideo : {false, true}) {
        Shopper player(PaymentEnd::Cancelled);
        player.openStore();
        player.finger().tap("package_003");
        player.wait(4);
        player.leaveStore();
        if (comesDuringAVideo) {
            // Chosen so that the offer falls due within the 8 s of the video. A change to the
            // offer's delay has to be followed here, or both rounds test the same.
            player.wait(23.5);
            generalView().playRewardVideo();
            player.wait(8);
            openPopups().close("reward");
        }
        generalView().showSettings();
        player.wait(60);
        EXPECT_FALSE(Shopper::isOpen("offer")) << comesDuringAVideo;
        openPopups().close("settings");
        // Two seconds only: the offer must have been waiting for home to be free, not begin its
        // delay anew.
        EXPECT_TRUE(player.waitFor(2, [] { return Shopper::isOpen("offer"); })) << comesDuringAVideo;
    }
}

TEST(Offers, NoBetterOneFollowsWhenThePlayerHasPaidAfterAll) {
    Shopper player(PaymentEnd::Cancelled);
    player.openStore();
    player.finger().tap("package_003");
    player.wait(4);
    player.finger().tap("btn_ok");  // another try
    // Changed after the first payment was cancelled and before the second is asked for, so only
    // the second one succeeds.
    player.phone.store.answer = PaymentEnd::Paid;
    player.wait(1);
    player.finger().tap("package_003");
    const auto isOffered = [] { return Shopper::isOpen("offer"); };
    // Here waitFor() is meant to run out: the offer must stay away for the whole 90 s, well beyond
    // the 40 s that other tests grant it. Coming back from the background must not bring it
    // either.
    EXPECT_FALSE(player.waitFor(90, isOffered));
    player.lookAway(30);
    EXPECT_FALSE(player.waitFor(20, isOffered));
}

TEST(Offers, OneThatComesWhileAnotherWaitsTakesItsPlace) {
    Shopper player;
    player.wait(10);
    player.finger().tap("advertTab");
    player.wait(1);
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, weekendOffer());
    openPopups().close("reward");
    // Sent with no wait after the reward window closes, so the first offer hasn't had time to open
    // and is still waiting.
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, mondayOffer());
    player.wait(3);
    EXPECT_TRUE(Shopper::isOpen("offer"));
}

TEST(Offers, AreNotInTheWayOfCoinsForAVideo) {
    Shopper player;
    player.wait(10);
    player.finger().tap("advertTab");
    player.wait(1);
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, weekendOffer());
    player.finger().tap("stop_raster_btn_watch");
    player.wait(1);
    EXPECT_TRUE(player.waitFor(20, [] { return Shopper::isOpen("reward"); }));
    player.wait(3);
    // After the video the coins are shown first; the offer has to wait until that window is closed
    // too.
    EXPECT_FALSE(Shopper::isOpen("offer"));
    player.finger().tap("reward/button_close");
    EXPECT_TRUE(player.waitFor(5, [] { return Shopper::isOpen("offer"); }));
}

/// The button stands close below.
TEST(Offers, ALongPriceStaysInOneLine) {
    Shopper player;
    GeneralModel::instance().send(GeneralModelEvent::TYPE_OFFER_BANNER_UPDATE, bundleOffer());
    player.wait(2);
    const TextField* price = FingerPlayer::fieldWith("1.299,99 TL", *openPopups().find("offer"));
    ASSERT_TRUE(price);
    // One line is about as high as its letters and two are at least about twice that, so 1.5 tells
    // them apart at whatever size the text was shrunk to.
    EXPECT_LT(price->textBounds().height, 1.5 * price->shownSize());
}

TEST(Offers, HaveAPlainBannerWhereNoWindowIsDrawnForThem) {
    FingerPlayer player;
    ASSERT_TRUE(player.goHome());
    player.wait(1);  // until the welcome
    // The time is in milliseconds: 3,725 s are 1 h, 2 min and 5 s, shown as 1:02:05. The event
    // carries only a pointer to this offer, which lives until the test ends.
    const CommunityUserOfferPopup offer{
        .popupId = 81,
        .timeLeft = 3'725'000,
        .offers = {{.amount = 500, .price = 4.99, .currencyCode = "EUR", .symbole = "&amp;#8364;"}}};
    GeneralModel::instance().send(GeneralModelEvent::TYPE_BUNDLE_OFFER_UPDATE, GeneralModelEvent::BundleUpdate{&offer});
    // Takes the last child of the screen, where the banner was added, and looks it up anew at each
    // call, since the banner goes away in the end.
    const auto words = [] { return FingerPlayer::wordsOf(*WindowsManager::i().currentScreen->children().back()); };
    EXPECT_THAT(words(), AllOf(HasSubstr("Bundle Offer:"), HasSubstr("&#8364;4.99 EUR"), HasSubstr("left: 1:02:05")));
    player.wait(1.1);
    EXPECT_THAT(words(), HasSubstr("left: 1:02:04"));
    // About 3,724 s are left by now, so this wait passes the end of the offer and the banner's
    // words must be gone.
    player.wait(3725);
    EXPECT_EQ(words(), "");
}

}  // namespace
}  // namespace tilvora
