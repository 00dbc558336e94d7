#include "game/home/Screen.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Time.h"
#include "device/Stage.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/home/AdvertTab.h"
#include "game/home/BonusWindow.h"
#include "game/home/FriendsTab.h"
#include "game/home/rooms/RoomDoor.h"
#include "game/layers/GameManager.h"
#include "game/layers/ScreenEffects.h"
#include "game/tutorial/Tutorial.h"
#include "game/windows/GeneralView.h"
#include "logic/home/HomePopups.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/pieces/CoinFlight.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

constexpr double FIRST_FRAME = 0.01;  // seconds; it takes longer, and what moves meanwhile would jump
constexpr int MOST_COINS = 6;         // that fly at once, as many as the balance has steps
constexpr double LANDING = 0.4;       // seconds from the first coin of the welcome to the last

UserAccount& account() {
    return models().game.account;
}

}  // namespace

Screen::Screen(Callback<> closed) : contentHolder(std::make_shared<Node>()), _closed(std::move(closed)) {
    generalView().sendAnalytics("Screen_init");
    _art.whenUnseen({&generalView(), &GeneralView::sendAnalytics, "Screen_dmtComplete_inBackground2"});
    contentHolder->setName("contentHolder");
    add(contentHolder);
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_USER_BALANCE_UPDATE, this, &Screen::onBalance);
    general.listen(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, this, &Screen::showSkill);
    general.listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &Screen::onInbox);
    general.listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &Screen::onReturn);
    HomePopups::instance().listen(HomePopups::BEGINNING, this, &Screen::welcomeNewPlayer);
}

// --- Building

void Screen::drawArt(ArtPiece& art) {
    HomeTopBar::drawArt(art);
    HomeBottomBar::drawArt(art);
    RoomTiles::drawArt(art);
    FriendsTab::drawArt(art);
    AdvertTab::drawArt(art);
}

/// Also without a piece that could not be drawn: there is no other way into a game.
void Screen::onArt(bool isReady) {
    generalView().sendAnalytics(_art.isCached() ? "Screen_init_cacheExist" : "Screen_init_noCach");
    generalView().sendAnalytics(isReady ? "Screen_dmtComplete" : "Screen_dmtFailed");
    addGround();
    addBars();
    addTiles();
    addTabs();
    contentHolder->add(_coins);
    if (!account().isNewcomer()) generalView().checkAuthorisation();
    showBalance(HomeBalance::Sound::Never);
    showSkill();
    if (_inbox) showInbox();
    time().after(FIRST_FRAME, this, &Screen::showScreen);
    time().after(2, &AssetsManager::instance(), &AssetsManager::loadSounds);
}

void Screen::addGround() {
    onTouch(this, &Screen::onTouched);
    showGround();
    GameManager::i().listen(GameManager::BACKGROUND_CHANGED, this, &Screen::showGround);
    _darkness = std::make_shared<ColourBox>(Size{stage().width(), stage().height()}, Colour{0, 0.6});
    _darkness->setName("inbox_black_rect");
    _darkness->setAlpha(0);
    _darkness->setVisible(false);
    contentHolder->add(_darkness);
}

/// The settings can give it its usual colour back.
void Screen::showGround() {
    if (const NodePtr old = contentHolder->findChild("background")) old->destroy();
    contentHolder->add(GameManager::i().makeBackground(), 0);
}

void Screen::addBars() {
    _top = std::make_shared<HomeTopBar>(_art, Callback<>(this, &Screen::onMenu));
    _top->setX(std::round(stage().width() / 2));
    contentHolder->add(_top);
    _bottom = std::make_shared<HomeBottomBar>(_art, _bonus);
    _bottom->setPosition({std::round(stage().width() / 2), stage().height() - _bottom->barHeight()});
    contentHolder->add(_bottom);
    _coins = std::make_shared<BonusCoins>(_bottom->flyingCoins());
}

void Screen::addTiles() {
    const double top = _top->barHeight();
    const Rect band{0, top, stage().width(), stage().height() - _bottom->barHeight() - top};
    _tiles = std::make_shared<RoomTiles>(_art, band, account().level.skill);
    contentHolder->add(_tiles, _darkness->index());
}

/// At the right edge, one above the other.
void Screen::addTabs() {
    _tabs = std::make_shared<Node>();
    _tabs->setPosition({stage().width() - SizeManager::i().black_offset, std::round(0.55 * stage().height())});
    contentHolder->add(_tabs, _darkness->index());
    const auto adverts = std::make_shared<AdvertTab>(_art);
    _tabs->add(adverts);
    const double end = SizeManager::i().device_W_H_rate() >= 1.75 ? 0.42 : 0.45;  // of the height
    adverts->setY(std::round(end * stage().height()) - _tabs->y() - adverts->height());
    if (!RoomTypesManager::instance().pwf_isActive) return;
    const auto friends = std::make_shared<FriendsTab>(_art, Callback<>(this, &Screen::onFriendsTab));
    _tabs->add(friends);
}

// --- Being shown

void Screen::showScreen() {
    if (!_top) return;
    generalView().sendAnalytics("Screen_showScreen");
    _tiles->growIn();
    if (!std::exchange(_isReady, true)) ui().handleFlashElements(Overlay::Hidden);
    HomePopups::instance().onHomeSeen();
    _top->showAvatar();
    showBalance(HomeBalance::Sound::WhenMore);
    showSkill();
}

void Screen::closeScreen() {
    if (isDestroyed()) return;
    generalView().sendAnalytics("Screen_closeScreen");
    ScreenEffects::instance().releaseAll();
    destroy();
    _closed();
}

void Screen::darkenHome(bool isWanted) {
    const bool wasDark = _darkeners > 0;
    _darkeners = std::max(0, _darkeners + (isWanted ? 1 : -1));
    const bool isDark = _darkeners > 0;
    if (!_top || isDark == wasDark) return;
    _darkness->setTouchable(isDark);  // the rooms can be pressed while it goes
    tween(this, &Screen::dimRooms, _darkness->alpha(), isDark ? 1 : 0, 0.15);
}

/// The bars stay bright.
void Screen::dimRooms(double part) {
    _bottom->setFriezeVisible(part < 1);
    _darkness->setAlpha(part);
    _darkness->setVisible(part > 0);
}

/// The coins of a new player are counted when they have been told of them. Then they learn how to play, and do so anew
/// when another screen has closed the lesson.
void Screen::welcomeNewPlayer() {
    constexpr double HOME_IS_SEEN = 0.75;  // seconds; the rooms have come
    if (account().isLearner()) return Tutorial::openAfter(HOME_IS_SEEN);
    if (!account().isNewcomer()) return;
    HomePopups::instance().hold();
    contentHolder->setTouchable(false);
    time().restart(HOME_IS_SEEN, this, &Screen::greet);
}

void Screen::greet() {
    contentHolder->setTouchable(true);
    if (!HomePopups::instance().isFree()) return time().restart(HomePopups::LOOK_AGAIN, this, &Screen::greet);
    const auto greeting = std::make_shared<BonusWindow>(BonusWindow::Welcome, account().welcomeGift(), Callback<>());
    greeting->whenClosed({this, &Screen::onWelcomeClosed});
    openPopups().open(greeting, shared_from_this());  // it stays with home, also during an absence
}

void Screen::onWelcomeClosed() {
    if (!account().isNewcomer()) return;  // they have left, and read it when they come back
    account().setFirstStep(UserAccount::FirstStep::Lesson);
    flyCoins(MOST_COINS, LANDING, HomeBalance::Sound::Always);
    Tutorial::openAfter(CoinFlight::ARRIVAL + LANDING);
}

// --- The player's figures

void Screen::onBalance(GeneralModelEvent::BalanceUpdate& update) {
    if (!_top) return;
    if (update.isDailyBonusCollect) {
        _bonus.onCollected();
        _bottom->sparkle();
        _coins->fly(_top->coin());
        return time().restart(BonusCoins::ARRIVAL, this, &Screen::showBalance, HomeBalance::Sound::WhenMore);
    }
    // The general view has made the sound that was asked for.
    const auto sound = update.playCreditsUpSound ? HomeBalance::Sound::Never : HomeBalance::Sound::WhenMore;
    const int more = _top->balance().missing(account().shownBalance());
    const bool haveFlown = openPopups().isOpen("reward");  // a coin of its own
    if (more == 0 || account().isNewcomer() || haveFlown) return showBalance(sound);
    if (time().isArmed(this, &Screen::showBalance)) return;  // they are in the air
    constexpr double NEXT_COIN = 0.23;                       // seconds, as from step to step
    const int coins = std::min(more, MOST_COINS);
    flyCoins(coins, NEXT_COIN * (coins - 1), sound);
}

void Screen::flyCoins(int coins, double landing, HomeBalance::Sound sound) {
    const CoinFlight::Way way{.from = stage().box().centre(), .goal = _top->coin()};
    add(std::make_shared<CoinFlight>(way, coins, landing));  // they go with home
    time().after(CoinFlight::ARRIVAL, this, &Screen::showBalance, sound);
}

void Screen::showBalance(HomeBalance::Sound sound) {
    _bottom->showAmount(HomeBottomBar::Boosters, account().activeBoosters);
    _bottom->showAmount(HomeBottomBar::Lottery, account().activeLottery);
    if (!account().isNewcomer()) _top->balance().change(account().shownBalance(), sound);
}

void Screen::showSkill() {
    if (_top) _top->showSkill(account().level.skill, account().level.rankPercent);
}

/// Reads anew what changed during an absence: no event told it.
void Screen::onReturn() {
    if (!_top) return;
    showBalance(HomeBalance::Sound::WhenMore);
    showSkill();
}

void Screen::onInbox(GeneralModelEvent::InboxUpdate& update) {
    _inbox = {.requests = update.userReqArr ? static_cast<int>(update.userReqArr->size()) : 0,
              .missions = static_cast<int>(CampaignsDataManager::instance().userCampaigns().size())};
    if (_top) showInbox();
}

void Screen::showInbox() {
    _top->showInbox(_inbox->requests + _inbox->missions);
    _bottom->showAmount(HomeBottomBar::Requests, _inbox->requests);
    _bottom->showAmount(HomeBottomBar::Missions, _inbox->missions);
}

// --- What is pressed

void Screen::onMenu() {
    if (!_menu) {
        const Rect button = _top->menuButton();
        _menu = std::make_shared<DropMenu>(DropMenu::Of::Home, Callback<>(this, &Screen::onMenuClosed));
        _menu->setVisible(false);
        _menu->setPosition({std::round(button.right() - _menu->menu_width()),
                            std::round(button.bottom() + 8 * SizeManager::i().design_appScale())});
        contentHolder->add(_menu);
    }
    const bool isOpening = !isMenuOpen();
    _menu->showDropMenu(isOpening);
    _top->setMenuOpen(isOpening);
}

void Screen::onMenuClosed() {
    _top->setMenuOpen(false);
}

void Screen::onTouched(const Touch& touch) {
    if (!touch.began() || !isMenuOpen() || touch.isOn("dropMenu") || touch.isOn("button_menu")) return;
    generalView().sendAnalytics("onBGTapped");
    _menu->showDropMenu(false);
    if (touch.isOn(contentHolder->name())) tilvora::touch().claim(*this);  // the tap was only meant to close it
}

void Screen::onFriendsTab() {
    constexpr int FRIENDS = 13;
    generalView().sendAnalytics("pwfTab_clicked");
    goIntoRoom({"pwf", FRIENDS}, {});
}

}  // namespace tilvora
