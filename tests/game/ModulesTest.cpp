/*
 * Checks how offer banners, bundle teasers and a slot machine are loaded into the game as modules,
 * and what they can do there. The configuration made here lists a digest for each module file, and
 * the player's community server answers the requests for the files and for the offer. Small parts
 * registered by name write what they are told into their node name or a string, and send events on
 * demand. The fixture turns the banner manager's events into words in news. start() has to come
 * first, since it brings the player home, registers the parts and adds the listeners.
 */
#include <gmock/gmock.h>

#include "base/Crypto.h"
#include "base/Xml.h"
#include "framework/GeneralCachManager.h"
#include "game/layers/GameManager.h"
#include "game/page/OfferBannerManager.h"
#include "game/page/VideoSlotManager.h"
#include "logic/model/RackModelEvent.h"
#include "logic/store/PurchasingManager.h"
#include "tests/AppWith.h"
#include "tests/ScriptedPage.h"
#include "tests/game/FingerPlayer.h"

namespace tilvora {
namespace {

using localserver::Mishap;
using testing::HasSubstr;

// The digests are taken from these very strings, so serving one unchanged passes the check and a
// single added space fails it. The part attribute picks the factory; none is registered for
// program.
const std::string PLACE = "https://modules.example/web", SALE = "<module part=\"sale\">Coins for less</module>",
                  TEASER = "<module part=\"teaser\" />", SLOT = "<module part=\"slot\" />",
                  SLOW = "<module part=\"slowSale\">Soon</module>", STRANGE = "<module part=\"program\">rm</module>";

// Names in the digests are relative to modulesURL. slow.xml and strange.xml are listed with
// matching digests too, so what becomes of them depends on their part and not on the check.
std::string sections() {
    return "<modules><modulesURL>" + PLACE + "/</modulesURL><digests>sale.xml=" + sha256Hex(SALE) +
           ",teaser.xml=" + sha256Hex(TEASER) + ",slow.xml=" + sha256Hex(SLOW) + ",strange.xml=" + sha256Hex(STRANGE) +
           ",swf/slot/slot.xml=" + sha256Hex(SLOT) + "</digests><coinPictureURL>coin.png</coinPictureURL></modules>" +
           "<slot><activeOnEnvs>all</activeOnEnvs><autoOpenSlotAfterTurn>1</autoOpenSlotAfterTurn>" +
           "<videoSlotURL>http://slot.example:7701</videoSlotURL></slot>";
}

/// Opens at once, and is pressed by the test.
struct Sale final : OfferBannerPart {
    explicit Sale(const Xml& module) { setName(module.text()); }
    void init(const Player&, const BannerUser&, const CommunityUserOfferPopup&) override {
        send(OfferBannerEvent::BANNER_OPENED);
    }
    void updateUserBalance(int balance) override { setName(toText(balance)); }
    void onRequestCancel() override { setName("cancelled"); }
    void onRequestSend() override { setName("sent"); }
};

struct Teaser final : BundleTeaserPart {
    void init(int kind, int amount, double timeLeft) override {
        // The time left comes in milliseconds and is rounded up to minutes: an offer of 30 minutes
        // that is one second old has 1,799,000 ms, or 29.98 minutes, and still reads 30.
        setName(toText(kind) + " " + toText(amount) + " " + toText(std::ceil(timeLeft / 60'000)));
    }
    void openSalePoster() override { send(BundleTeaserEvent::CLICK); }
};

/// Shows a sign of its own until it has what it needs.
struct SlowSale final : ModulePreloader {
    // The sale exists from the start but becomes a child only in finish(). The preloader has no
    // name itself, so the "Soon|" that a test expects in the holder is the name of the inner sale.
    explicit SlowSale(const Xml& module) : sale(std::make_shared<Sale>(module)) {
        addChild(std::make_shared<Node>());
        time().after(2, this, &SlowSale::finish);
    }
    void finish() { addChild(sale); }

    NodePtr sale;
};

/// Notes what it is told.
struct Slot final : VideoSlotPart {
    void updateGeneralData(const SlotRecord& record) override {
        told += std::string(record.isAutoOpen ? "auto " : "") + (record.isGenealMute ? "mute " : "");
        // The event goes out after this call has returned, not from within it as BadSlot does.
        time().after(0, this, &Slot::open);
    }
    void updateStatsData(const SlotStatistics& news) override {
        if (news.location) told += *news.location + " ";
        if (news.roomType) told += *news.roomType + " ";
        if (news.gameRound) told += "round " + toText(*news.gameRound) + " ";
        if (news.playedGames) told += "games " + toText(*news.playedGames) + " ";
    }
    void updateSound(bool isOn) override { told += isOn ? "loud " : "silent "; }
    void open() { send(VideoSlotEvent::OPEN); }

    std::string told;
};

/// The game in a web page that has modules.
struct ModulesTest : testing::Test, Owner {
    ModulesTest() : player({.platform = {.appDirectory = appWith(sections())}}), page(ScriptedPage::open()) {
        // PLACE is an https address without a port, so its requests go to 443. The community
        // server has to answer there too, and secure keeps the listening for the life of the
        // fixture.
        secure = player.network().listen(443, player.servers.community.server());
    }
    void start() {
        ASSERT_TRUE(player.goHome());
        ModuleParts& parts = ModuleParts::instance();
        parts.add("sale", [](const Xml& module) { return std::make_shared<Sale>(module); });
        parts.add("slowSale", [](const Xml& module) { return std::make_shared<SlowSale>(module); });
        parts.add("teaser", [](const Xml&) { return std::make_shared<Teaser>(); });
        parts.add("slot", [](const Xml&) { return std::make_shared<Slot>(); });
        OfferBannerManager& manager = banners();
        manager.init({.language = "en", .membershipID = "m-1", .gameType = 2});
        manager.listen(OfferBannerManager::BANNER_OPEN, this, &ModulesTest::onOpen);
        manager.listen(OfferBannerManager::BANNER_CLOSE, this, &ModulesTest::onClose);
        manager.listen(OfferBannerManager::BANNER_CLICK, this, &ModulesTest::onClick);
        manager.listen(OfferBannerManager::NO_BANNER, this, &ModulesTest::onNone);
        manager.listen(OfferBannerManager::BUNDLE_TEASER, this, &ModulesTest::onTeaser);
    }
    static OfferBannerManager& banners() { return OfferBannerManager::instance(); }
    void onOpen() { news += "open "; }
    void onClose() { news += "close "; }
    void onClick() { news += "click "; }
    void onNone() { news += "none "; }
    void onTeaser() { news += "teaser "; }

    /// What the service answers from now on.
    void offer(int id) {
        // PopupID and TemplateID reappear in the trigger of an order: 60 and 1 give P60T1. Amount
        // and MinToExpired are what the teaser shows.
        player.servers.community.mishap(
            "popupuseroffer", {.body = "<UserOfferPopup><PopupID>" + toText(id) +
                                       "</PopupID><TemplateID>1</TemplateID><MinToExpired>30</MinToExpired><Offers>"
                                       "<PopupData><Amount>500</Amount><Price>4.99</Price><Srv_ID>7</Srv_ID>"
                                       "</PopupData></Offers></UserOfferPopup>"});
    }
    void serve(const std::string& file, const std::string& body) {
        player.servers.community.mishap(file, {.body = body, .isLasting = true});
    }
    // Returns the events of this one showing, as news is emptied first. With 0 seconds the banner
    // is still on its way when this returns, and the news is empty.
    std::string showBanner(BannerUser user, const std::string& address = PLACE + "/sale.xml", double seconds = 1) {
        news.clear();
        if (user.bannerLocation.empty()) user.bannerLocation = OfferBannerManager::LOCATION_GAME;
        banners().showBanner(user, holder, address);
        player.wait(seconds);
        return news;
    }
    /// What stands in the holder.
    std::string shown() const {
        // Every name is closed by a bar, so a nameless child shows as a lone bar and only an empty
        // holder gives an empty text.
        std::string names;
        for (const NodePtr& child : holder->children()) names += child->name() + "|";
        return names;
    }

    FingerPlayer player;
    ScriptedPage& page;
    std::unique_ptr<Network::Listening> secure;
    NodePtr holder = std::make_shared<Node>();
    std::string news;
};

TEST_F(ModulesTest, ABannerIsTakenOnlyFromItsPlaceAndOnlyAsItShouldBe) {
    start();
    // All but the first two must end in close with an empty holder. The late answer takes 11
    // seconds and the test waits 13, so the file does arrive, but after the banner has been given
    // up. The moved one has the right body and is still refused. strange.xml has a matching digest
    // but no factory, and teaser.xml is a part of the wrong kind.
    const struct {
        const char* what;
        std::string file;
        Mishap answer;
        const char *news, *shown;
    } cases[] = {
        {"it comes", PLACE + "/sale.xml", {.body = SALE}, "open ", "Coins for less|"},
        {"it needs something first", PLACE + "/slow.xml", {.body = SLOW}, "open ", "Soon|"},
        {"it is not there", PLACE + "/sale.xml", {.body = "", .status = 404}, "close ", ""},
        {"it is late, and not shown any more", PLACE + "/sale.xml", {.body = SALE, .delay = 11}, "close ", ""},
        {"somebody has changed it", PLACE + "/sale.xml", {.body = SALE + " "}, "close ", ""},
        {"it moved", PLACE + "/sale.xml", {.body = SALE, .status = 302}, "close ", ""},
        {"the configuration doesn't know it", PLACE + "/other.xml", {.body = SALE}, "close ", ""},
        {"its place is another one", "https://modules.example/sale.xml", {.body = SALE}, "close ", ""},
        {"anybody could change it on its way", "http://modules.example/web/sale.xml", {.body = SALE}, "close ", ""},
        {"it is for a part that the game lacks", PLACE + "/strange.xml", {.body = STRANGE}, "close ", ""},
        {"it is another part", PLACE + "/teaser.xml", {.body = TEASER}, "close ", ""},
    };
    for (const auto& c : cases) {
        offer(60);
        player.servers.community.mishap(".xml", c.answer);
        EXPECT_EQ(showBanner({.applicationSite = "vesk"}, c.file, 13), c.news) << c.what;
        EXPECT_EQ(shown(), c.shown) << c.what;
        // A case that is refused before any request is made would otherwise leave its answer to
        // the next one.
        player.servers.community.endMishaps();
    }
}

TEST_F(ModulesTest, EachSiteHasItsWayToPay) {
    start();
    serve("sale.xml", SALE);
    // For tilvora the record names service 150 at price 3 in MODE_GAME and 7 at price 5 in
    // MODE_PRELOADER, though the order says 7 both times. In MODE_GAME a press is reported as
    // click. In MODE_PRELOADER the banner closes, unless the order has openPaymentsPopup: then it
    // stays and nothing is reported.
    const struct {
        const char* site;
        BannerMode mode;
        BannerOrder order;
        const char *calls, *news;
    } cases[] = {
        {"facebook",
         MODE_GAME,
         {.price = 3, .popupId = 60, .amount = 500, .serviceId = 7},
         "offer_banner_P60T1 placeFacebookOrder 7 P60T1",
         "open click "},
        {"tilvora",
         MODE_GAME,
         {.price = 3, .serviceId = 7},
         "offer_banner_dravik placeDravikOrder 150 P60T1",
         "open click "},
        {"tilvora",
         MODE_PRELOADER,
         {.price = 5, .serviceId = 7},
         "offer_banner_dravik placeDravikOrder 7 P60T1",
         "open close "},
        {"vesk", MODE_PRELOADER, {}, "offer_banner_vesk OpenPaymentOptionsDialogMD", "open close "},
        {"facebook", MODE_PRELOADER, {.openPaymentsPopup = true}, "offer_banner OpenPaymentOptionsDialog", "open "},
        {"another", MODE_GAME, {}, "offer_banner OpenPaymentOptionsDialog", "open click "},
    };
    for (const auto& c : cases) {
        offer(60);
        showBanner({.mode = c.mode, .applicationSite = c.site});
        // The holder is shared by all passes, so a single child also means that the banner of the
        // pass before has gone.
        ASSERT_EQ(holder->children().size(), 1u) << c.site;
        page.calls.clear();
        const auto banner = std::static_pointer_cast<Sale>(holder->children().back());
        banner->send(OfferBannerEvent::BANNER_CLICKED, BannerOrder(c.order));
        ASSERT_EQ(page.calls.size(), 2u) << c.site;
        const Value& source = page.calls[0].arguments[1];
        std::string calls = *source.get<std::string>() + " " + page.calls[1].function;
        // Only an order with a record has exactly one argument. For the payment dialogs the count
        // differs, so their text ends with the function name.
        if (page.calls[1].arguments.size() == 1) {
            const Value& record = page.calls[1].arguments[0];
            calls += " " + toText(*record["serviceId"].number()) + " " + *record["trigger"].get<std::string>();
            EXPECT_EQ(record["userId"], Value("m-1"));
        }
        EXPECT_EQ(calls, c.calls);
        EXPECT_EQ(news, c.news) << c.site;
    }
}

TEST_F(ModulesTest, ABannerBeforeTheGameHearsOfRequestsAndLooksAfterItsPayment) {
    start();
    serve("sale.xml", SALE);
    // Opens and cancels the payment dialog, then counts the balance requests of the next 100
    // seconds. The count begins after both presses, so whatever they ask for at once is left out.
    const auto balanceChecks = [&] {
        page.press("OnPaymentsDialogOpen");
        page.press("OnPaymentsDialogCancel");
        const int before = player.callsTo("playerInfo/");
        player.wait(100);
        return player.callsTo("playerInfo/") - before;
    };
    // Without a banner there is one request. The same presses give 4 below, so three more come
    // with the banner.
    EXPECT_EQ(balanceChecks(), 1);
    banners().updateUserBalance(77);
    offer(60);
    showBanner({.mode = MODE_PRELOADER, .applicationSite = "vesk"});
    EXPECT_EQ(shown(), "77|");
    EXPECT_EQ(showBanner({}), "");  // for no site, which changes nothing
    EXPECT_EQ(shown(), "77|");
    EXPECT_EQ(balanceChecks(), 4);
    const Value gift = Value::Record{{"requestType", 1}, {"rsvId", 152}};
    page.press("openAppRequestReturn", {gift, "12"});
    EXPECT_EQ(shown(), "sent|");
    page.press("onGiftsPopupClose");
    EXPECT_EQ(shown(), "cancelled|");
}

// The teaser stays the first child throughout: onGameStart() only hides it, and closing the full
// banner shows it again. That is why the banner is found as the second child.
TEST_F(ModulesTest, ABundleIsOfferedUntilItIsBought) {
    start();
    serve("teaser.xml", TEASER);
    serve("sale.xml", SALE);
    offer(81);
    const BannerUser user{.mode = MODE_BUNDLE, .applicationSite = "vesk"};
    banners().showBundleTeaser(user, holder, PLACE + "/teaser.xml");
    player.wait(1);
    ASSERT_EQ(shown(), "2 500 30|");
    banners().onGameStart();
    EXPECT_EQ(news, "teaser ");
    EXPECT_FALSE(holder->children()[0]->isVisible());

    const int asked = player.callsTo("popupuseroffer");
    EXPECT_EQ(showBanner(user), "open ");
    EXPECT_EQ(player.callsTo("popupuseroffer"), asked);  // this device has kept it
    std::static_pointer_cast<Sale>(holder->children()[1])->send(OfferBannerEvent::CLOSE, {.newUserBalance = 90});
    EXPECT_EQ(banners().userBalance, 90);
    EXPECT_TRUE(holder->children()[0]->isVisible());

    // The purchase has to drop the offer kept on the device. Otherwise the next showing would use
    // it without asking, as the one above did, and the NO_OFFER set below would not be heard.
    PurchasingManager::instance().storePurchases.confirmMobilePurchase(
        {.productId = "mobile_offer_91", .transactionId = "t-1"});
    offer(CommunityUserOfferPopup::NO_OFFER);
    EXPECT_EQ(showBanner(user), "none ");
}

TEST_F(ModulesTest, TheSlotMachineOpensAfterATurnAndEndsWithTheTable) {
    start();
    player.takeBonus();
    VideoSlotManager& slot = VideoSlotManager::instance();
    const auto machine = [&] { return std::static_pointer_cast<Slot>(slot.videoSlotPanel()); };
    player.finger().tap("practice");
    ASSERT_TRUE(player.waitForTurn());
    // Served before the turn is submitted, because the machine opens by itself afterwards:
    // autoOpenSlotAfterTurn is 1 in sections().
    serve("slot.xml", SLOT);
    player.finger().tap("submit");
    ASSERT_TRUE(player.waitFor(5, [&] { return machine() != nullptr; }));
    player.wait(0.5);
    // auto comes from the general data, the rest from the statistics. Neither loud nor silent is
    // there, so updateSound() has not been called yet.
    EXPECT_EQ(machine()->told, "auto game practice round 1 games 1 ");

    const int coins = models().game.account.userBalance, alive = player.messages("KeepAlive");
    // Two charges of 5 in a row take 10 coins but cause a single KeepAlive message.
    machine()->send(VideoSlotEvent::CHARGE, {.chargeBy = 5});
    machine()->send(VideoSlotEvent::CHARGE, {.chargeBy = 5});
    player.wait(0.2);
    EXPECT_EQ(models().game.account.userBalance, coins - 10);
    EXPECT_EQ(player.messages("KeepAlive"), alive + 1);
    machine()->send(VideoSlotEvent::SOUND_CHANGE, {.isMuted = true});
    machine()->send(VideoSlotEvent::CLOSE, {});
    // The flag asks for the machine after the turn, and isGameOver has to win over it.
    slot.needToAutoOpenVideoSlot = true;
    models().rack.send(RackModelEvent::PASS_TURN, {.currentSelfTurn = true, .isGameOver = true});
    player.wait(1);
    EXPECT_EQ(machine(), nullptr);  // the results come

    // A load that failed can be tried again.
    player.servers.community.endMishaps();
    const NodePtr holder = GameManager::i().windowsHolder;
    // No module file is served now, so this load fails and the panel stays null. The very same
    // call works once the file is back.
    slot.showSlot(holder);
    player.wait(1);
    EXPECT_EQ(machine(), nullptr);
    serve("slot.xml", SLOT);
    slot.showSlot(holder);
    player.wait(1);
    ASSERT_NE(machine(), nullptr);
    EXPECT_THAT(machine()->told, HasSubstr("mute game"));
    logic().home.goingHome1();
    player.wait(3);
    EXPECT_EQ(machine(), nullptr);
}

/// An order from it would go to the account of the last one.
TEST_F(ModulesTest, ABannerEndsWithItsPlayer) {
    start();
    serve("sale.xml", SALE);
    serve("teaser.xml", TEASER);
    offer(81);
    banners().showBundleTeaser({.applicationSite = "vesk"}, holder, PLACE + "/teaser.xml");
    player.wait(1);
    // On the first pass the player leaves before the file has come, so close is all the news; on
    // the second it is open and then close. The first pass also has to clear away the teaser,
    // which stands in the same holder.
    for (const double seconds : {0.0, 1.0}) {  // it is on its way, or stands there
        offer(60);
        EXPECT_EQ(showBanner({.applicationSite = "vesk"}, PLACE + "/sale.xml", seconds), seconds > 0 ? "open " : "");
        BasicSessionManager::instance().goToLoginScreen();
        player.wait(1);
        EXPECT_THAT(news, testing::EndsWith("close "));
        EXPECT_EQ(shown(), "");
    }
}

/// Instead of showing anything they close, more than once, order, and claim coins.
TEST_F(ModulesTest, PartsThatMisbehaveAreGoneAtOnce) {
    struct BadBanner final : OfferBannerPart {
        void init(const Player&, const BannerUser&, const CommunityUserOfferPopup&) override { close(); }
        void updateUserBalance(int) override { close(); }
        void close() {
            // The second close must not count: the test expects the word once, though two events
            // are sent.
            for (int i = 0; i < 2; ++i) send(OfferBannerEvent::CLOSE, {.newUserBalance = 1'000'000});
            send(OfferBannerEvent::BANNER_CLICKED, {});
        }
    };
    struct BadSlot final : VideoSlotPart {
        void updateGeneralData(const SlotRecord&) override { misbehave(); }
        void updateStatsData(const SlotStatistics&) override { misbehave(); }
        void updateSound(bool) override { misbehave(); }
        void misbehave() {
            // A negative charge would add coins if it were simply subtracted, and a delay that is
            // not a number is neither below nor above any limit.
            send(VideoSlotEvent::CHARGE, {.chargeBy = -1'000'000, .delayBy = std::nan("")});
            send(VideoSlotEvent::WON_SLOT, {.userBalance = 1'000'000, .boosterAmountAdded = 1'000'000});
            for (int i = 0; i < 2; ++i) send(VideoSlotEvent::CLOSE, {});
        }
    };
    start();
    player.takeBonus();
    // Has to follow start(), which registers the usual parts under the same names; the later
    // factory is the one used.
    ModuleParts::instance().add("sale", [](const Xml&) { return std::make_shared<BadBanner>(); });
    ModuleParts::instance().add("slot", [](const Xml&) { return std::make_shared<BadSlot>(); });
    serve("sale.xml", SALE);
    serve("slot.xml", SLOT);
    const UserAccount& account = models().game.account;
    const int coins = account.userBalance, boosters = account.activeBoosters;
    const size_t calls = page.calls.size();
    offer(60);
    EXPECT_EQ(showBanner({.mode = MODE_PRELOADER, .applicationSite = "vesk"}), "close ");
    VideoSlotManager::instance().showSlot(holder);
    player.wait(3);
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(page.calls.size(), calls);
    EXPECT_EQ(account.userBalance, coins);
    EXPECT_EQ(account.activeBoosters, boosters);
}

/// The configuration opens it only every so many days.
TEST_F(ModulesTest, TheSlotServiceOpensTheMachineOnAnyDay) {
    for (const bool isWanted : {false, true}) {
        start();
        player.takeBonus();
        // Notes today under the player's name, so the configuration's own rule doesn't open the
        // machine and AutoOpen decides alone. The name is known only after the player has come
        // home, hence the place after start().
        GeneralCachManager::instance().setValue(GeneralCachManager::getNowDateObj(),
                                                "autoOpenSlot_" + models().game.account.selfUser->userName);
        serve("slot.xml", SLOT);
        serve("slot/init",
              "<SlotState><FreeSpin>3</FreeSpin><AutoOpen>" + toText(isWanted) + "</AutoOpen></SlotState>");
        player.finger().tap("practice");
        ASSERT_TRUE(player.waitForTurn());
        player.finger().tap("submit");
        // A fixed wait and not waitFor(), because on the first pass nothing is to happen.
        player.wait(5);
        EXPECT_EQ(VideoSlotManager::instance().videoSlotPanel() != nullptr, isWanted);
        player.servers.community.endMishaps();
        logic().home.goingHome1();
        player.wait(3);
        player.end();
    }
}

}  // namespace
}  // namespace tilvora
