/*
 * Keeps the row of seat panels in step with the table and game models. Their events lead to
 * locatePlayers, which gives each panel its new look, and to showTurn, which gives the time left
 * to the panel whose player is on turn. drawArt settles the size of the panels and onArt builds
 * them; until then, and after release, they are null, so events that come early must find that out
 * before they touch one. Presses go the other way, through a chair to the player's controller or
 * straight to a window.
 */
#include "game/seats/Seats.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "device/Stage.h"
#include "device/Tween.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/controllers/PlayerViewEvent.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"
#include "ui/pieces/CoinFlight.h"
#include "ui/popups/OpenPopups.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double DESIGN_HEIGHT = 176, CHAT_ICON = 98;  // of the art
constexpr double NARROWEST = 2.02, WIDEST = 2.79;      // of a panel's height; the star of the level needs so much
constexpr int GAP = 1;
constexpr double BEFORE_GIFTS = 8;  // of the design, free between the last panel and the chest

double artScale() {
    // Rounded to hundredths: a top of 100 gives 0.568, which becomes 0.57.
    return std::round(100 * SizeManager::i().top.height / DESIGN_HEIGHT) / 100;
}

}  // namespace

Seats::Seats() : Single("Seats") {
    for (PlayerModel& player : models().table.players()) listenTo(player);
    GameModel& game = models().game;
    game.listen(GameModelEvent::START_GAME, this, &Seats::updateTurn);
    game.listen(GameModelEvent::PASS_TURN, this, &Seats::updateTurn);
    game.listen(GameModelEvent::UPDATE_ALL, this, &Seats::onTableView);
    game.listen(GameModelEvent::RESET_GAME, this, &Seats::onGone);
    game.listen(GameModelEvent::GAME_END, this, &Seats::updateTurn);
    game.listen(GameModelEvent::UPDATE_USER_BALANCE, this, &Seats::onBalance);
    game.listen(GameModelEvent::UPDATE_USER_SKILL, this, &Seats::locatePlayers);
    ProductCatalogue& products = PurchasingManager::instance().products;  // robots have their price
    products.listen(ProductCatalogue::PRODUCTS_CAME, this, &Seats::locatePlayers);
    TilesContainer::i().listen(TilesContainer::DRAWN, this, &Seats::locatePlayers);
    // The tiles ask here where the player on turn is sitting; findTurn fills in the rectangle.
    TilesContainer::i().seatOnTurn = {this, &Seats::findTurn};
    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &Seats::onTableSize);
}

void Seats::listenTo(PlayerModel& player) {
    player.listen(PlayerModelEvent::UPDATE_ALL, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::JOIN_GAME, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::START_GAME, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::GAME_END, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::UPDATE_TURN, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::COMMUNITY_INFO, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::NUMBER_OF_TILES, this, &Seats::locatePlayers);
    player.listen(PlayerModelEvent::CHAT_MESSAGE, this, &Seats::onChat);
    player.listen(PlayerModelEvent::INFO_POPUP, this, &Seats::onProfile);
    // Seats count from 1, the array from 0. The chairs belong to Seats and not to the panels, so
    // the controllers keep their event source when the panels are built anew.
    Chair& chair = _chairs[static_cast<size_t>(player.seatNumber() - 1)];
    controllers().getPlayerControllerByID(player.id()).setStarView(chair);
    _notices.listenTo(player);
}

void Seats::drawArt() {
    const SizeManager& sizes = SizeManager::i();
    const double scale = artScale(), gifts = GameButtonsPanelStar::i().topBar()->opener(TopBar::Gifts)->stageBounds().x;
    const double left = sizes.table.x + CHAT_ICON * scale;
    // The panels may reach as far as the chest, less a margin, or the table's right edge,
    // whichever comes first.
    const double room = std::min(gifts - BEFORE_GIFTS * sizes.design_appScale(), sizes.table.right()) - left;
    const double height = DESIGN_HEIGHT * scale;
    const double width = std::floor(std::min((room - PLACES * GAP) / PLACES, WIDEST * height));

    chat.emoji.drawArt();
    // The width is settled first and the height gives way to it: at a height of 100, a width of
    // 180 is less than 2.02 times as much, so the panel becomes floor(180 / 2.02) = 89 high.
    Player::drawArt(art, {width, std::min(height, std::floor(width / NARROWEST))});
}

void Seats::onArt(bool isReady) {
    if (!isReady) return;
    const SizeManager& sizes = SizeManager::i();
    const NodePtr& row = GameManager::i().playersHolder;
    // drawArt leaves room for the chat icon in any case. Without emoji the row only begins further
    // left; the panels keep their width.
    const double icon = RoomTypesManager::instance()._isEmojiActive ? CHAT_ICON * artScale() : 0;
    row->setPosition({std::round(sizes.table.x + icon), sizes.top.y});
    chat.build(row);
    double x = 0;
    for (int place = 0; place < PLACES; ++place) {
        auto& panel = _panels[static_cast<size_t>(place)];
        panel = std::make_shared<Player>(art, chat.emoji,
                                         Player::Calls{.press = {this, &Seats::onPress, place},
                                                       .buy = {this, &Seats::onBuy},
                                                       .talks = {this, &Seats::onTalk, place}});
        panel->setName("seat" + std::to_string(place + 1));
        panel->setX(x);
        // The colour is remembered in `_colour`, since it may have been chosen before these panels
        // existed.
        panel->changeTheme(_colour);
        row->add(panel);
        x += panel->panelWidth() + GAP;
    }
    locatePlayers();
    // locatePlayers calls this only when a seat has changed its place, and new panels need their
    // time in any case.
    showTurn();
}

void Seats::release() {
    for (auto& panel : _panels) {
        if (panel) panel->destroy();
        // Null is what the other methods take for "no panel": model events still arrive after this
        // and must find nothing to draw on.
        panel = nullptr;
    }
    chat.release();
    art.release();
}

void Seats::locatePlayers() {
    // The first panel stands for all of them, as onArt fills the whole row and release empties it.
    if (!_panels.front()) return;
    _offersChairs |= models().table.selfSeatNumber() > 0;  // whoever leaves a seat can choose the next at once
    const std::array<SeatLook, PLACES> looks = seatLooks(_offersChairs);
    bool haveMoved = false;
    for (size_t place = 0; place < looks.size(); ++place) {
        // The old look has to be compared before show replaces it. `haveMoved` notes that a place
        // now has another seat, so that the running time can follow its player.
        const SeatLook& before = _panels[place]->look();
        haveMoved |= before.seat != looks[place].seat;
        const bool isLeft = before.mode == SeatLook::Player && looks[place].mode != SeatLook::Player;
        _panels[place]->show(looks[place]);
        if (isLeft) _panels[place]->setTurn(0, 0);  // the game goes on, or ends, a moment later
    }
    if (haveMoved) showTurn();
}

/// A player who comes to play gets a seat at once. Chairs are offered a moment later, to those who got none.
void Seats::onTableView() {
    constexpr double SEATED = 3;  // seconds; a slow line takes most of them
    // Further updates do not put the moment off: with one at 0 and another at 2 seconds, the
    // chairs still come at 3.
    if (!_offersChairs && !time().isArmed(this, &Seats::offerChairs)) time().after(SEATED, this, &Seats::offerChairs);
    updateTurn();
}

void Seats::offerChairs() {
    _offersChairs = true;
    locatePlayers();
}

void Seats::onGone() {
    _offersChairs = false;
    // Otherwise a timer from the table just left would offer chairs after the reset.
    time().cancel(this, &Seats::offerChairs);
}

void Seats::updateTurn() {
    // The model gives a remaining time, which is true only now. Kept as a point on the clock it
    // can be asked later: 30 left at 100 makes 130, and a showTurn at 112 gives 18.
    _turnEnd = time().now() + models().game.leftTime;
    locatePlayers();
    showTurn();
}

void Seats::showTurn() {
    const GameModel& game = models().game;
    const int timeLeft = std::max(0, static_cast<int>(std::lround(_turnEnd - time().now())));
    // Without a running game there is no player on turn, and each panel gets 0 and 0, which stops
    // its time.
    const PlayerModel* player =
        game.isGameProgressStatus() ? models().table.getPlayerByID(game.nextTurnPlayerID) : nullptr;
    for (const auto& panel : _panels) {
        const bool isOn = player && panel && panel->look().seat == player->seatNumber();
        if (panel) panel->setTurn(isOn ? game.turnTime : 0, isOn ? timeLeft : 0);
    }
}

/// What a game has brought comes with its celebration.
void Seats::onBalance() {
    const UserAccount& account = models().game.account;
    const int shown = _panels.front() ? _panels.front()->look().balance : 0, more = account.shownBalance() - shown;
    // Coins fly only for a gain over a balance that was already seen: 620 after a shown 500 sends
    // 120. The first balance, a loss, coins still in the air or an enlarged table skip the flight,
    // and locatePlayers alone shows the new sum.
    if (shown > 0 && more > 0 && account.flyingCoins == 0 && !SizeManager::i().isBigTableMode()) receiveCoins(more);
    locatePlayers();
}

void Seats::receiveCoins(int coins) {
    constexpr int MOST = 6;
    constexpr double LANDING = 0.45;  // seconds
    models().game.account.flyingCoins = coins;
    const Player& seat = *_panels.front();
    const CoinFlight::Way way{.from = stage().box().centre(), .goal = seat.coinsGoal(seat.look().balance + coins)};
    // At most six coins are drawn, however many were won: 120 send six, 4 send four. The number in
    // the panel still counts them all.
    GameManager::i().windowsHolder->add(std::make_shared<CoinFlight>(way, std::min(coins, MOST), LANDING));
    landCoins(CoinFlight::ARRIVAL, LANDING);
}

void Seats::landCoins(double after, double seconds) {
    // The start value is read at this moment, so `flyingCoins` has to be set before the call, as
    // receiveCoins does.
    tween(this, &Seats::keepFlying, models().game.account.flyingCoins, 0, seconds).delay(after);
}

/// They may have been counted before, by a reset say.
void Seats::keepFlying(double coins) {
    int& flying = models().game.account.flyingCoins;
    // The number can only fall. If a reset has put it to 0, a late step of 80.9 leaves it there;
    // with 120 still flying it becomes 80.
    flying = std::min(flying, static_cast<int>(coins));
    const auto& own = _panels.front();
    if (!own || !own->look().isSelf) return;
    // Changes the balance in a copy of the present look, so that a step of the count leaves the
    // other panels alone.
    SeatLook look = own->look();
    look.balance = models().game.account.shownBalance();
    own->show(look);
}

void Seats::onTableSize(BigTable::Changed& table) {
    if (!_panels.front()) return;
    const NodePtr& row = GameManager::i().playersHolder;
    const double top = SizeManager::i().top.y;
    // At minus one panel's height the row lies just above the zero line of its parent; on the way
    // back it returns to the top that onArt gave it.
    tween(row, table.isBig ? 0.4 : 0.5)
        .to({.y = table.isBig ? -_panels.front()->panelHeight() : top})
        .ease(Ease::Linear);
    for (const auto& panel : _panels) panel->makeTableBigger(table.isBig);
}

void Seats::findTurn(Rect& seat) const {
    // `seat` is left as the caller set it when nobody is on turn or their panel is not shown.
    if (const auto panel = getPlayerByID(models().game.nextTurnPlayerID)) seat = panel->panelBox();
}

std::shared_ptr<Player> Seats::ofSeat(int seat) const {
    const auto found =
        std::ranges::find_if(_panels, [&](const auto& panel) { return panel && panel->look().seat == seat; });
    return found == _panels.end() ? nullptr : *found;
}

std::shared_ptr<Player> Seats::getPlayerByID(const std::string& playerID) const {
    const PlayerModel* player = models().table.getPlayerByID(playerID);
    return player ? ofSeat(player->seatNumber()) : nullptr;
}

void Seats::changePlayerTheme(std::optional<uint32_t> colour) {
    _colour = colour;
    for (const auto& panel : _panels) {
        if (panel) panel->changeTheme(colour);
    }
}

// --- What is said

void Seats::onChat(PlayerModelEvent::Chat& line) {
    const auto panel = ofSeat(line.seat);
    if (panel && RoomTypesManager::instance()._isEmojiActive) panel->say(line.message);
}

void Seats::onTalk(int place, bool isTalking) {
    // Place 0 is the player's own, so the bubbles of others do not touch the chat icon.
    if (place == 0 && !isTalking) chat.enableChatIcon();
}

// --- What the player wants of a seat

void Seats::onBuy() {
    _isBuying = true;  // the panel below the button hears the same touch
    playSound("Click2");
    generalView().onBuyClick();
}

void Seats::onProfile(PlayerModelEvent::Info& player) {
    openWindow("profile", player);
}

void Seats::onPress(int place) {
    // Reads and clears the mark in one step: it swallows the press that came with the buy button,
    // and the next one counts again.
    if (std::exchange(_isBuying, false)) return;
    const SeatLook& look = _panels[static_cast<size_t>(place)]->look();
    playSound("Click");
    if (look.mode != SeatLook::Invite) {
        // The controller that listenTo has tied to this chair hears it. A place without a seat
        // number sends nothing, as it has no chair.
        if (look.seat > 0) _chairs[static_cast<size_t>(look.seat - 1)].send(PlayerViewEvent::INFO_CLICKED);
    } else if (ScreenState::isPWFmode && models().game.isPrivateRoom()) {
        WindowsManager::i().setupWaitingForGameWindow(2);
    } else if (openPopups().isOpen("staringGame")) {
        WindowsManager::i().showToast("invite_coming_soon", {"UI_pwf_flow1"});  // a window would cover the price
    } else {
        WindowsManager::i().setupOverWaiting(
            {.name = "invite_coming_soon", .words = {"UI_pwf_flow1"}, .ok = Message::Button{}});
    }
}

}  // namespace tilvora
