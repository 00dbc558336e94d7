#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "base/Random.h"
#include "base/ScriptedServices.h"
#include "device/Fingertip.h"
#include "device/Touches.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "framework/protocol/MethodName.h"
#include "game/home/rooms/RoomTile.h"
#include "logic/community/CommunityManager.h"
#include "tests/FromOutside.h"
#include "tests/game/FingerPlayer.h"
#include "tests/game/PressableButtons.h"

namespace tilvora {
namespace {

constexpr double STEP = 0.05;      // seconds
constexpr double SEEN = 0.7;       // by then the finger knows what is there
constexpr double REACTION = 0.15;  // whatever it presses sooner it has not meant; it looks up to 0.1 s late

/// Taps twice wherever something stands or has stood, at any moment, slips at times, and looks what it pays for. Its
/// phone has a bad connection, and goes into the background or is switched off.
class StrayFinger : public FingerPlayer {
public:
    explicit StrayFinger(unsigned seed)
        : FingerPlayer({.rules = {.countdown = 5,
                                  .turnSeconds = 20,
                                  .robotPause = 1,
                                  .robots = 2,
                                  .toldWithResult = 0.25,
                                  .seed = seed}}),
          _chance(static_cast<int>(seed)) {
        readsInbox = true;
        servers.community.offer(OFFERS[seed % std::size(OFFERS)]);
        phone.store.answer = seed % 3 == 0 ? PaymentEnd::Cancelled : PaymentEnd::Paid;
        phone.store.pause = 0.3;
    }

    /// What it was made to pay for, with what happened before; "" when all was offered to it.
    std::string play(double seconds) {
        for (double left = seconds; left > 0 && _fault.empty(); left -= STEP) {
            desktop.clock().advance(STEP);
            look();
            const bool isBig = SizeManager::i().isBigTableMode();
            if (std::exchange(_isTableBig, isBig) != isBig) _aims.clear();  // it sees the buttons slide elsewhere
            if (_chance.whole(0, 400) == 0) haveBadLuck();
            if (ScreenState::currentScreen() == "init" && canPress("guest")) comeAsGuest();
            for (size_t i = 0; i < _aims.size(); ++i) {
                if (time().now() >= _aims[i].tapAt) tap(i);
            }
            while (_aims.size() < 4) aim();
        }
        return _fault.empty() ? "" : _fault + "\n" + _story;
    }
    int payments() const { return _payments; }

    ScriptedServices phone;

private:
    /// A place that the finger is on its way to.
    struct Aim {
        Point place;
        double tapAt = 0;
        int tapsLeft = 1;
        std::string price;  // what a tap there, or close by, would cost
        double seenSince = 0;
    };

    /// On a train, with a battery that is nearly empty. The finger looks anew afterwards.
    void haveBadLuck() {
        constexpr const char* CALLS[] = {"playerInfo", "products", "userRequests", "rooms/", "login/"};
        servers.community.mishap(CALLS[_chance.whole(0, 4)], {.isSilent = true, .isDone = _chance.whole(0, 1) == 0});
        _aims.clear();
        constexpr const char* KINDS[] = {"broken", "silent", "background", "switched off", "slow"};
        const int kind = _chance.whole(0, 4);
        _story += std::string("(") + KINDS[kind] + ") ";
        switch (kind) {
            case 0: return network().breakAll();
            case 1: return network().silenceAll();
            case 2: return lookAway(_chance.whole(1, 40));
            case 3: return end(), start();
            default: network().latency = 0.05 * _chance.whole(1, 12);
        }
    }

    void aim() {
        const auto buttons = pressableButtons();
        const int kind = _chance.whole(0, 9);
        Aim next{.place = {_chance.whole(0, 1279) + 0.5, _chance.whole(0, 719) + 0.5}};
        if (kind < 2 && !_aims.empty()) next.place = _aims.back().place;
        if (kind >= 3 && !buttons.empty())
            next.place = buttons[static_cast<size_t>(_chance.whole(0, static_cast<int>(buttons.size()) - 1))].second;
        // It has looked there for long enough to know what has come.
        const double soonest = time().now() + SEEN, last = _aims.empty() ? soonest : _aims.back().tapAt;
        next.tapAt = std::max(last, soonest) + 0.05 * _chance.whole(1, _chance.whole(0, 3) == 0 ? 100 : 20);
        next.tapsLeft = _chance.whole(1, 3);
        next.seenSince = time().now();
        next.price = priceNear(next.place, "");
        _aims.push_back(next);
    }

    void look() {
        for (Aim& aim : _aims) {
            std::string price = priceNear(aim.place, aim.price);
            if (price == aim.price) continue;
            aim.price = std::move(price);
            aim.seenSince = time().now();
        }
        const int asked = phone.store.asked, coins = balance();
        const std::string& player = CommunityManager::instance().userID;
        if (std::exchange(_player, player) != player) _coins = coins;
        if (asked > _asked || coins < _coins) {
            ++_payments;
            if (_wishes == 0) _fault = "paid unasked: " + toText(_coins - coins);
            _wishes = std::max(0, _wishes - 1);
        }
        _asked = asked;
        _coins = coins;

        // Leaving a game that was paid for costs it: the player presses "Leave", or doesn't say that they are there.
        constexpr double SLOWEST = 60;  // seconds; without a connection the service hears of it late
        const int heard = servers.games.heardInAll();
        const bool isNews = std::exchange(_heard, heard) != heard;
        const bool isGone = isNews && servers.games.heard().back().methodName == MethodName::LOGOUT;
        if (openPopups().isOpen("stillInGame") || openPopups().isOpen("idlePopup")) _leavesAt = time().now();
        const auto* account = servers.accounts.withID(toInt(player));
        const bool wasPlaying = std::exchange(_isPlaying, account && account->stake > 0);
        if (isGone && wasPlaying && !_isPlaying && time().now() > _leavesAt + SLOWEST) _fault = "left a game unasked";
    }

    void tap(size_t number) {
        look();  // another tap has taken its time
        Aim& aim = _aims[number];
        const bool wasOffered = time().now() > aim.seenSince + REACTION;
        const double before = touch().lastPress();
        const std::string price = priceAt(aim.place), name = nameAt(aim.place);
        touch().down(aim.place);
        desktop.clock().advance(STEP);
        Point end = aim.place;
        if (_chance.whole(0, 3) == 0) end.x += _chance.whole(-60, 60);  // it slips, or pulls a list or a tile
        touch().move(end);
        touch().up(end);
        if (touch().lastPress() != before) {
            _story += toText(std::round(time().now() * 100) / 100) + " " + name +
                      (price.empty() ? "" : " (" + price + ")") + " ";
            // The countdown names what a room costs, and until it ends the player can leave.
            if (!price.empty() && !price.starts_with("room") && !wasOffered)
                _fault = "pressed " + toText(time().now() - aim.seenSince) + " s after it came: " + price;
            if (!price.empty()) ++_wishes;
            if (name.starts_with("btn_") || name == "exit") _leavesAt = time().now();
        }
        aim.tapAt = time().now() + 0.05 * _chance.whole(1, 6);
        if (--aim.tapsLeft == 0) _aims.erase(_aims.begin() + static_cast<std::ptrdiff_t>(number));
    }

    int balance() const {
        const auto* account = servers.accounts.withID(toInt(CommunityManager::instance().userID));
        return account ? account->balance + account->stake : 0;
    }
    static std::string nameAt(Point place) {
        for (NodePtr node = pressedAt(place, false); node; node = node->parent()) {
            if (node->hasHandCursor()) return node->name();
        }
        return "-";
    }
    /// Things swing as they come, and shrink under a finger: what costs something is there as long as it is this near.
    static std::string priceNear(Point place, const std::string& before) {
        constexpr double NEAR = 50;  // the corner of an offer that is one large button goes as far
        std::string found;
        for (const double x : {0., -NEAR, NEAR}) {
            for (const double y : {0., -NEAR, NEAR}) {
                const std::string price = priceAt({place.x + x, place.y + y});
                if (price == before && !price.empty()) return price;
                if (found.empty()) found = price;
            }
        }
        return found;
    }
    /// Told apart by the window it stands in and by its own name.
    static std::string priceAt(Point place) {
        constexpr const char* COSTLY[][2] = {{"paymentsWindow", "package_"}, {"offer", "buy"},
                                             {"resultsWindow", "btn_ok"},    {"stillInGame", "btn_ok"},
                                             {"onReshuffle", "btn_ok"},      {"autoModeOptions", "btn_"},
                                             {"gameHolder", "reshuffle"}};
        const NodePtr hit = pressedAt(place, false);
        Touch there;
        there.target = hit;
        if (there.isOn("stillInGame") && models().table.isSelfInGame()) return "";  // paid already
        if (there.isOn("inbox") && there.isOnPart("mission_"))
            return wordsOf(*hearerOf(hit)) == text("NOTIF_PlayNowShort") ? "room of a mission" : "";
        if (there.isOn("fullRoom") || there.isOn("noSkillForVip"))
            return there.isOnPart("btn_ok") ? "room instead" : "";
        for (NodePtr node = hit; node; node = node->parent()) {
            if (const auto* tile = dynamic_cast<const RoomTile*>(node.get()))
                return tile->room.gamePrice > 0 ? "room " + tile->room.name : "";
            const NodePtr seat = node->name() == "panel" ? node->findChild("player") : nullptr;
            if (seat && seat->findChild("btn_add_robot")->isVisible()) return "robot";
            const bool isFree = seat && seat->findChild("stop_raster_btn_invite")->isVisible();
            if (isFree && !models().table.isSelfPlayer()) return "chair";  // and the next game
        }
        for (const auto& [window, part] : COSTLY) {
            if (there.isOn(window) && there.isOnPart(part)) return std::string(window) + "/" + part;
        }
        return "";
    }

    static constexpr int OFFERS[] = {84, 83, 90, 100, 85};

    Random _chance;
    std::vector<Aim> _aims;
    std::string _story, _fault, _player;
    int _wishes = 0;  // presses on what costs something, that have not been paid for
    int _payments = 0, _asked = 0, _coins = 0;
    int _heard = 0;           // messages of the game server
    bool _isPlaying = false;  // a game that costs coins
    bool _isTableBig = false;
    double _leavesAt = 0;
};

/// HOURS=100 lets it tap for longer, SEED=7 begins with that player.
TEST(StrayFinger, PaysForNothingThatItWasNotOffered) {
    constexpr double SESSION = 300;  // seconds
    const unsigned first = fromOutside("SEED", 1U);
    const auto sessions = static_cast<unsigned>(fromOutside("HOURS", 0.17) * 3600 / SESSION);
    int payments = 0;
    for (unsigned seed = first; seed < first + sessions; ++seed) {
        StrayFinger finger(seed);
        ASSERT_TRUE(finger.goHome());
        EXPECT_EQ(finger.play(SESSION), "") << "seed " << seed;
        payments += finger.payments();
    }
    EXPECT_GT(payments, 0);
}

}  // namespace
}  // namespace tilvora
