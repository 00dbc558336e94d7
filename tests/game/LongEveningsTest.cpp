/*
 * Lets a simulated player do the same ordinary things again and again, evening after evening, and
 * reports the first one that does not go as it should. Each thing is a method that answers whether
 * it worked. The player is first brought to the place where it begins, a look away or a broken
 * line may be added, and afterwards coins, windows and modes are compared at home. The first fault
 * is kept, with the story of all that was done before it, and ends the evenings. The choices
 * follow from the seed, so a player can be sent through the same evenings again.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "base/Calendar.h"
#include "base/Device.h"
#include "base/Random.h"
#include "base/ScriptedServices.h"
#include "base/TextTools.h"
#include "framework/SizeManager.h"
#include "game/table/AutoModePanel.h"
#include "localserver/Prize.h"
#include "tests/FromOutside.h"
#include "tests/game/FingerPlayer.h"
#include "tests/game/PressableButtons.h"

namespace tilvora {
namespace {

/// Whose first hand wins in one turn.
std::vector<std::vector<Tile>> quickGame() {
    std::vector<Tile> winning, poor;
    // The first rack gets 1 to 7 in two kinds, two full runs with 14 tiles in all. The second gets
    // 1, 3, 5 and so on up to 13 in two other kinds, so it has no neighbours and no number more
    // than twice.
    for (int number = 1; number <= 7; ++number) {
        winning.insert(winning.end(), {tileOf(0, number), tileOf(1, number)});
        poor.insert(poor.end(), {tileOf(2, 2 * number - 1), tileOf(3, 2 * number - 1)});
    }
    return {winning, poor};
}

/// Plays evening after evening, and leaves the game open in between. Each harmless thing happens five times in a row,
/// and once more the next evening. Into some of them comes a look away, or a short break of the line: then it may need
/// another try, but nothing is left of it.
class Regular : public FingerPlayer {
public:
    // The remainders mix the conditions differently from seed to seed. Seed 7 gets the delay of
    // 0.3 (7 % 3 is 1), no prepared racks (7 % 4 is 3), the ordinary room, 300 dots per inch and a
    // network id.
    explicit Regular(unsigned seed)
        : FingerPlayer({.delay = DELAYS[seed % std::size(DELAYS)],
                        .rules = {.countdown = 8,
                                  .turnSeconds = TURN,
                                  .robotPause = 1,
                                  .robots = 2,
                                  .seed = seed,
                                  .racks = seed % 4 == 3 ? std::vector<std::vector<Tile>>() : quickGame()}}),
          _chance(static_cast<int>(seed)),
          _room(seed % 5 == 4 ? "vip_hongkong" : "rooms") {
        device().dotsPerInch = seed % 2 == 1 ? 300 : 96;  // a phone, or a desktop
        if (seed % 7 < 3) _phone.network.id = "7";        // else a guest, who has no profile
        readsInbox = true;
    }

    /// What went wrong, with what happened before; "" when nothing did.
    std::string play(int evenings) {
        begin();
        std::vector<const Thing*> yesterday;
        for (int evening = 1; evening <= evenings && _fault.empty(); ++evening) {
            _story += "\nEvening " + toText(evening) + ": ";
            // The exchange empties the list before the loop, so that this evening's things are
            // collected afresh. Two evenings make 4 * 5 = 20 happenings, and then 4 + 20 more.
            for (const Thing* thing : std::exchange(yesterday, {})) repeat(*thing, 1);
            for (int things = 0; things < 4; ++things) {
                yesterday.push_back(
                    &THINGS[static_cast<size_t>(_chance.whole(0, static_cast<int>(THINGS.size()) - 1))]);
                repeat(*yesterday.back(), 5);
            }
            sleep();
        }
        return _fault.empty() ? "" : _fault + _story;
    }
    /// That the player has spent with the game by now.
    double hours() const { return (time().now() - _began) / 3600 - _hoursAway; }

private:
    struct Thing {
        const char* name;
        enum { Home, Turn, Rooms } where;  // the last begins in a turn, too, but leaves the game
        // False when it did not work; the reason is then in _why, unless a fault has already been
        // noted.
        bool (Regular::*happen)();
    };
    static const std::vector<Thing> THINGS;
    // Leaves room within one turn for a look away of up to 40 seconds and the waits around it.
    static constexpr int TURN = 300;                      // seconds
    static constexpr double DELAYS[] = {0.05, 0.3, 0.9};  // seconds

    void begin() {
        if (!goHome()) return fail("no way home");
        // The first arrival provides the account that is made rich here on the service. The
        // session then ends and begins again, so that the client starts with the new numbers and
        // the new friend.
        localserver::Account rich = account();
        rich.balance = 5000;
        rich.skill = 4;
        servers.accounts.save(rich);
        _ann = servers.accounts.open({.userName = "ann", .displayName = "Ann"}, "pw").id;
        servers.accounts.befriend(rich.id, _ann);
        end();
        if (!goHome()) return fail("no way home");
        settle();
    }
    void sleep() {
        if (!_fault.empty()) return;
        const int hours = _chance.whole(1, 30);
        _story += "(" + toText(hours) + " hours later) ";
        stayAway(hours);
        // Half the time the player goes on after one calm second instead of eight, and may meet
        // windows that come later.
        settle(_chance.whole(0, 1) == 0 ? 1 : 8);
    }
    void stayAway(int hours) {
        _hoursAway += hours;
        lookAway(hours * 3600);
    }
    void repeat(const Thing& thing, int times) {
        constexpr double PAUSES[] = {0.3, 1, 2, 5, 15};
        constexpr const char* WITH[] = {"", " with a look away", " with a break"};
        if (!_fault.empty()) return;
        // Pause, trouble and length are chosen before the loop, so that all repetitions are alike
        // and a fault in a later one comes from the repeating.
        const double pause = PAUSES[_chance.whole(0, 4)];
        // Three of the five values end as 0, which means no trouble; 1 is a look away and 2 a
        // break. It comes 0 to 6 seconds after the thing has begun.
        const int trouble = std::max(0, _chance.whole(-2, 2)), tenths = _chance.whole(0, 60);
        _seconds = _chance.whole(0, 3) == 0 ? _chance.whole(10, 40) : _chance.whole(1, 6);
        _story += std::string(thing.name) + WITH[trouble] + (trouble > 0 ? " after " + toText(tenths) + "/10 s" : "") +
                  " (" + toText(_seconds) + " s, pause " + toText(pause) + ") ";
        for (int done = 1; done <= times && _fault.empty(); ++done) {
            _story += toText(done);
            if (!(thing.where == Thing::Home ? comeHome() : comeToTurn())) return;
            // The trouble is set before the thing starts, because the thing itself lets the time
            // pass in which it strikes.
            if (trouble == 1) time().after(0.1 * tenths, this, &Regular::leave);
            if (trouble == 2) time().after(0.1 * tenths, this, &Regular::breakTheLine);
            // The call stands first, so the thing happens in any case; its failure counts only
            // when no trouble was added.
            if (!(this->*thing.happen)() && trouble == 0) fail(_why);
            wait(pause);
            // On the slowest line four tries in a row can break. The player reads at home how to go back, and does so.
            const bool mayBeLost = trouble == 2 && network().latency == std::ranges::max(DELAYS);
            if (thing.where == Thing::Turn && !ScreenState::inGame() && !mayBeLost)
                fail("at home without a wish for it");
        }
        _story += ", ";
        if (ScreenState::inGame()) endTurn();
        settle();
        if (_fault.empty()) check();
    }
    void leave() {
        app().setActive(false);
        // Even when _seconds is as high as 40, this look away ends after 8.
        time().after(std::min(_seconds, 8), this, &Regular::comeBack);
    }
    void comeBack() { app().setActive(true); }
    void breakTheLine() { network().breakAll(); }

    // --- What always holds at home, once all is calm

    void check() {
        // Nothing is compared at the table, so coins that went astray there are noticed at the
        // next check at home.
        if (ScreenState::inGame()) return;
        const int coins = account().balance, seen = models().game.account.userBalance;
        if (coins != seen) fail(toText(coins) + " coins by the books, " + toText(seen) + " here");
        // By the service's books the bonus is due once its time has come; a button to collect it
        // before that is left over from a bonus already taken.
        const bool isBonusDue = account().nextBonus <= static_cast<double>(wallClock());
        if (canPress("btnCollect") && !isBonusDue) fail("a bonus is offered that was taken");
        if (openPopups().isAnyOpen()) settle();  // it has just come
        if (openPopups().isAnyOpen()) fail("a window is left");
        if (ScreenState::isPWFmode || ScreenState::isCovered || AutoModePanel::i().isActive()) fail("a mode is left");
        if (!waitFor(5, [] { return !logic().protocol().isConnected(); })) fail("the game's channel is left");
    }

    // --- Ways

    bool comeHome() {
        // The game may end while the menu is being opened, and then the player is at home anyway.
        // The failure counts only if the player is still in the room.
        if (ScreenState::inGame() && !openMenu("menuOpener", "leave_room") && ScreenState::inGame()) fail(_why);
        if (canPress("quitPopup/btn_cancel")) finger().tap("quitPopup/btn_cancel");
        if (!waitFor(20, ScreenState::atHome)) fail("no way home");
        closeWindows();
        return _fault.empty();
    }
    /// The player's own.
    bool comeToTurn() {
        for (int seconds = 0; seconds < 200; ++seconds) {
            if (!ScreenState::inGame() && canPress(_room)) press(_room);
            if (ScreenState::inGame() && models().game.isGameProgressStatus() && models().game.isSelfTurn())
                return true;
            wait(1);
            // Each round closes one window at most, so a pile of them in front of the room or the
            // table is cleared step by step.
            closeWindow();
        }
        fail("no turn comes");
        return false;
    }
    void endTurn() {
        takeTurn();
        wait(2);
    }
    /// What comes by itself, or a table that grows, may close the menu again.
    bool openMenu(const char* menu, const char* item) {
        for (int tries = 0; tries < 3; ++tries) {
            closeWindows();
            // The menu may open and be closed again before its item can be pressed. The next try
            // then clears the windows and starts from the beginning.
            if (press(menu) && canPress(item)) return press(item);
        }
        return because(std::string("no way to ") + item);
    }
    bool press(const std::string& name) {
        // A look away added as trouble may still last, so this also waits until the app is in
        // front again.
        if (!waitFor(20, [&] { return !ScreenState::isBG() && canPress(name); })) return because("no way to " + name);
        finger().tap(name);
        wait(1);
        return true;
    }
    /// Reads what the player has opened, and closes it. An offer may have come over it.
    bool read(const std::string& window) {
        if (!waitFor(15, [&] { return openPopups().isOpen(window); })) return because("no " + window);
        wait(_chance.whole(1, 20));
        // Each tap closes the topmost window, so up to three that lie over this one can go first.
        for (int taps = 0; taps < 4 && openPopups().isOpen(window); ++taps) closeWindow();
        return !openPopups().isOpen(window) || because(window + " is covered");
    }
    /// The topmost, by a button of its own. False when there is none.
    bool closeWindow() {
        static const std::vector<std::string> AT_TABLE = {"exit",     "close",    "emoji_close", "button_close",
                                                          "txtClose", "btnGotIt", "btn_ok"},
                                              AT_HOME = {"close",      "button_close",         "txtClose",
                                                         "btn_cancel", "button_rateUs_cancel", "btnOK",
                                                         "btn_ok"};
        if (ScreenState::isBG()) return false;
        const auto buttons = pressableButtons();
        for (const std::string& way : ScreenState::inGame() ? AT_TABLE : AT_HOME) {
            // Searches from the end, where the buttons of the topmost window stand. The slash
            // keeps "close" from matching "emoji_close", and the order of the names decides before
            // the order of the buttons.
            const auto found = std::find_if(buttons.rbegin(), buttons.rend(),
                                            [&](const auto& button) { return button.first.ends_with("/" + way); });
            if (found == buttons.rend()) continue;
            finger().tap(found->second);
            wait(0.5);
            return true;
        }
        return false;
    }
    void closeWindows() {
        for (int taps = 0; taps < 20 && closeWindow(); ++taps) continue;
    }
    /// Answers whatever comes by itself, until nothing does for so many seconds.
    void settle(int patience = 8) {
        for (int calm = 0, seconds = 0; calm < patience; ++seconds) {
            if (seconds == 200) return fail("windows without end");
            wait(1);
            // A closed window or a moment in the background sets the count back to 0, so the calm
            // seconds have to follow each other without a gap.
            calm = ScreenState::isBG() || closeWindow() ? 0 : calm + 1;
        }
    }

    // --- At the table

    bool glance() {
        lookAway(_seconds);
        return true;
    }
    bool loseTheLine() {
        breakTheLine();
        return true;
    }
    /// In the own turn nobody else moves a tile, and a large table stays large.
    bool findAllAsLeft() {
        const auto tiles = [] {
            return models().rack.matrix().getMatrixAsString() + " | " + models().table.matrix().getMatrixAsString();
        };
        wait(5);
        if (!models().game.isSelfTurn()) return true;  // it has just ended
        const std::string before = tiles();
        const bool wasLarge = SizeManager::i().isBigTableMode();
        _chance.whole(0, 1) == 0 ? glance() : loseTheLine();
        wait(10);
        // If the turn has ended meanwhile, others may have moved tiles, and there is nothing left
        // to compare.
        if (!models().game.isSelfTurn()) return true;
        if (tiles() != before) return because("left: " + before + "\nfound: " + tiles());
        return !wasLarge || SizeManager::i().isBigTableMode() || because("the table has shrunk");
    }
    bool reload() { return openMenu("menuOpener", "reload"); }
    bool chat() { return openMenu("chatIcon", "emoji_close"); }
    bool settingsAtTable() { return openMenu("menuOpener", "dropMenu/settings") && read("settings"); }
    /// Moves tiles, and says that they are there.
    bool thinkUntilTheEnd() {
        bool isLaid = false;
        models().rack.matrix().forEach([&](Tile tile, Cell cell) {
            // Only the first tile met is laid, as isLaid is true from then on.
            if (!std::exchange(isLaid, true))
                controllers().table.play({{{tile.value, tile.deck, RACK_TO_TABLE, cell, {21, 7}}}, {}});
        });
        // Waits up to ten seconds longer than a turn lasts, so that the clock ends it and not the
        // player.
        for (int seconds = 0; seconds < TURN + 10 && models().game.isSelfTurn(); ++seconds) wait(1);
        wait(2);
        closeWindows();
        return true;
    }
    bool playNextGame() {
        for (int seconds = 0; models().game.isGameProgressStatus(); ++seconds) {
            // Each round takes at least a second, so a game that does not end is given up after
            // fifty minutes or more.
            if (seconds > 3000) return because("the game has no end");
            takeTurn();
            wait(1);
        }
        wait(12);
        return glance() && comeToTurn();
    }
    bool glanceInCountdown() {
        if (!comeHome() || !press(_room)) return false;
        if (!waitFor(30, [] { return models().game.isGamePendingStatus(); })) return because("no countdown");
        // At most 5 seconds of waiting and 3 of looking away stay within the countdown of 8.
        wait(_chance.whole(0, 5));
        lookAway(std::min(_seconds, 3));
        return waitFor(25, [] { return models().game.isGameProgressStatus() && models().table.isSelfInGame(); }) ||
               because("the game begins without the player");
    }
    bool changeRooms() { return comeHome() && comeToTurn(); }

    // --- At home

    bool settings() { return openMenu("button_menu", "dropMenu/settings") && read("settings"); }
    bool lesson() { return openMenu("button_menu", "dropMenu/tutorial") && read("tutorial"); }
    // For a guest there is nothing to open, and this counts as done.
    bool profile() { return _phone.network.id.empty() || (press("homeScreen/avatar_mc") && read("profile")); }
    bool inbox() { return press("button_inbox") && read("inbox"); }
    bool store() { return press("stop_raster_button_buy") && read("paymentsWindow"); }
    bool pay(PaymentEnd::Kind answer) {
        _phone.store.answer = answer;
        const int coins = account().balance;
        if (!press("stop_raster_button_buy") || !press("package_003")) return false;
        wait(5);
        // After a payment at least 1000 coins must reach the service's books within 20 seconds.
        // After a cancelled one it is enough that the package could be pressed.
        return answer != PaymentEnd::Paid || waitFor(20, [&] { return account().balance >= coins + 1000; }) ||
               because("no coins for the money");
    }
    bool giveUpPayment() { return pay(PaymentEnd::Cancelled); }
    bool payAfterAll() {
        if (!giveUpPayment()) return false;
        closeWindows();
        if (!pay(PaymentEnd::Paid)) return false;
        // Here waitFor is true when the offer does come within the minute, and that is the fault.
        return !waitFor(60, [] { return openPopups().isOpen("offer"); }) || because("a better offer after the payment");
    }
    /// For a minute there is none.
    bool watchVideos() {
        _phone.adverts.isAway = true;
        // The result is not used, as no video can be expected yet. The 65 seconds that follow
        // outlast the minute.
        watchVideo();
        _phone.adverts.isAway = false;
        wait(65);
        return watchVideo() || watchVideo();  // the first press may only load it
    }
    bool watchVideo() {
        closeWindows();
        // The story of the adverts goes on growing, so only what this try has added is searched.
        const size_t before = _phone.adverts.story.size();
        if (!press("stop_raster_button_buy") || !press("stop_raster_watch")) return false;
        wait(3);
        if (canPress("stop_raster_btn_watch")) finger().tap("stop_raster_btn_watch");
        wait(10);
        return contains(_phone.adverts.story.substr(before), "show video") || because("no video");
    }
    /// The service rests, and for longer than it has said.
    bool readNotices() {
        std::string told;
        for (const char* until : {"22:00 ", "23:00 "}) {
            // Ends the lasting answer of the round before, so that the new hour takes its place.
            servers.community.endMishaps();
            servers.community.mishap("mobileinit", {.body = "<MobileInitData><CountryCode>DE</CountryCode><IsActive>"
                                                            "false</IsActive><Text>" +
                                                            std::string(until) + "</Text></MobileInitData>",
                                                    .isLasting = true});
            // Only as long as no notice was read does a look away help. Once the first has been
            // read, the later hour has to be reached through the button of the notice.
            if (told.empty()) glance();
            if (openPopups().isOpen("offer")) closeWindows();  // it stands over the notice
            if (press("mobileInitText/btn_ok")) wait(5);
            // Takes the five characters of the hour without the space behind them, which only
            // separates the hours in told.
            if (contains(seen(), std::string(until, 5))) told += until;
        }
        servers.community.endMishaps();
        return told == "22:00 23:00 " || because("of the notices only this was read: " + told);
    }
    /// The friend has gone by the time that the player looks again.
    bool hearOfFriend() {
        // This renews itself every 100 seconds, so that Ann still waits after six hours. It has to
        // be cancelled below before she can be gone.
        noteAnn();
        stayAway(6);
        const auto isAsked = [] { return openPopups().isOpen("friendIsOnlinePWF"); };
        for (int seconds = 0; seconds < 60 && !isAsked(); ++seconds) {
            wait(1);
            // The question must stay open for what follows, so nothing more is closed once it is
            // there.
            if (!isAsked()) closeWindow();
        }
        const bool wasAsked = isAsked();
        time().cancel(this, &Regular::noteAnn);
        // Even numbers end with whether the question came. Odd ones go on for another hour without
        // Ann, after which the question must have vanished.
        if (_seconds % 2 == 0) return wasAsked || because("no word of a friend who waits");
        stayAway(1);
        wait(5);
        return !isAsked() || because("a question about a friend who has gone");
    }
    void noteAnn() {
        servers.accounts.noteHere(_ann, localserver::Accounts::WAITS_FOR_FRIENDS);
        time().restart(100, this, &Regular::noteAnn);
    }

    // --- How it is told

    bool because(const std::string& why) {
        // Returning false lets a method write "condition || because(...)". The reason is only
        // noted here, and the caller decides whether it becomes a fault.
        _why = why;
        return false;
    }
    void fail(const std::string& fault) {
        // Keeps the first fault with the screen of that moment, since later ones may merely follow
        // from it.
        if (_fault.empty()) _fault = fault + "\nSeen: " + seen();
    }

    ScriptedServices _phone;
    Random _chance;
    std::string _room, _story, _fault, _why;
    int _ann = 0, _seconds = 0;  // that the player looks away
    double _began = time().now(), _hoursAway = 0;
};

// The second column tells repeat where to bring the player first. A glance and a break stand here
// twice, once for the table and once for home.
const std::vector<Regular::Thing> Regular::THINGS = {
    {"a glance", Thing::Turn, &Regular::glance},
    {"a break", Thing::Turn, &Regular::loseTheLine},
    {"a closer look", Thing::Turn, &Regular::findAllAsLeft},
    {"reload", Thing::Turn, &Regular::reload},
    {"chat", Thing::Turn, &Regular::chat},
    {"settings at the table", Thing::Turn, &Regular::settingsAtTable},
    {"a long turn", Thing::Turn, &Regular::thinkUntilTheEnd},
    {"the next game", Thing::Rooms, &Regular::playNextGame},
    {"a glance in the countdown", Thing::Rooms, &Regular::glanceInCountdown},
    {"another room", Thing::Rooms, &Regular::changeRooms},
    {"a glance at home", Thing::Home, &Regular::glance},
    {"a break at home", Thing::Home, &Regular::loseTheLine},
    {"settings", Thing::Home, &Regular::settings},
    {"the lesson", Thing::Home, &Regular::lesson},
    {"the profile", Thing::Home, &Regular::profile},
    {"the inbox", Thing::Home, &Regular::inbox},
    {"the store", Thing::Home, &Regular::store},
    {"a payment given up", Thing::Home, &Regular::giveUpPayment},
    {"a payment after all", Thing::Home, &Regular::payAfterAll},
    {"videos", Thing::Home, &Regular::watchVideos},
    {"notices", Thing::Home, &Regular::readNotices},
    {"a friend", Thing::Home, &Regular::hearOfFriend},
};

/// HOURS=2 plays for longer, SEED=7 begins with that player.
TEST(LongEvenings, TheFifthTimeGoesAsTheFirst) {
    const double hours = fromOutside("HOURS", 0.1);
    double played = 0;
    for (unsigned seed = fromOutside("SEED", 1U); played < hours; ++seed) {
        Regular player(seed);
        const std::string fault = player.play(2);
        EXPECT_TRUE(fault.empty()) << "seed " << seed << ": " << fault;
        // Counts at least 0.01 for each player, so that seeds which fail at once still bring the
        // loop to its end: 0.1 hours take about ten of them.
        played += std::max(0.01, player.hours());
    }
}

}  // namespace
}  // namespace tilvora
