/*
 * Puts the game's screens together and answers the logic's questions about what the player sees.
 * The constructor builds the screens first, then hangs the game's views into their holder and ties
 * the rack's helpers to the one rack. Requests for an overlay pass through here to the splash,
 * which may be kept up while home is unfinished. Closing stops pending work along with the
 * screens.
 */
#include "game/start/TilvoraUI.h"

#include "base/Time.h"
#include "device/Stage.h"
#include "device/Touches.h"
#include "framework/Build.h"
#include "framework/ScreenState.h"
#include "game/board/TilesContainer.h"
#include "game/home/Screen.h"
#include "game/match/Game.h"
#include "game/menus/GameMenus.h"
#include "game/requests/WindowRequests.h"
#include "game/screens/ScreenManager.h"
#include "game/seats/Seats.h"
#include "game/start/Splash.h"
#include "game/table/AutoModePanel.h"
#include "game/table/GameButtonsPanelStar.h"
#include "game/table/Rack.h"
#include "game/table/RackManager.h"
#include "game/table/Table.h"
#include "game/tutorial/Hints.h"
#include "game/tutorial/Tips.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/store/AdvertsManager.h"

namespace tilvora {

TilvoraUI::TilvoraUI(Splash& splash) : _splash(splash) {
    ScreenManager::i().build();
    // The table is told first, so that a tile that went from the table to the rack ends there.
    const auto rack = std::make_shared<Rack>();
    // This order is also the order in which they are added to the holder, so changing it changes
    // both what is told first and what lies on top.
    _views = {std::make_shared<Game>(), std::make_shared<Table>(), rack};
    for (const NodePtr& view : _views) ScreenManager::i().gameHolder->add(view);
    GameButtonsPanelStar::i().follow(*rack);
    RackManager::i().follow(*rack);
    AutoModePanel::i().follow(*rack);
    Seats::instance();
    GameMenus::instance();
    _hints = std::make_unique<Hints>(*rack);
    Tips::i().follow(*rack);
}

TilvoraUI::~TilvoraUI() {
    // The holder has its own share of each view, so emptying the list would not take them off the
    // screen.
    for (const NodePtr& view : _views) view->destroy();
}

void TilvoraUI::handleFlashElements(Overlay overlay) {
    if (Build::isIos() && ScreenState::isBG()) return;
    // What comes first at home may be faster than home's own art and rooms: nothing is seen until those stand.
    const auto& home = ScreenManager::i().homeScreen();
    // Home counts as empty while it is the current screen and not yet ready. A home that is
    // unready behind another screen holds nothing up.
    const bool isEmpty = home && !home->isReady() && WindowsManager::i().currentScreen == home;
    // Just the wish to hide is dropped, and it is not remembered: the splash stays until a later
    // call hides it. Busy signs and problems pass at once.
    if (overlay == Overlay::Hidden && (isEmpty || AdvertsManager::instance().isInterAdOpening())) return;
    _splash.show(overlay);
}

/// The lesson does not count: it holds all else itself, and a friend is announced over it.
bool TilvoraUI::isHomeFree() const {
    // Popups can hang on home or on the stage's root, so both are asked. A home that is missing or
    // still being built is not free.
    const auto& home = ScreenManager::i().homeScreen();
    return home && home->isReady() && !home->isMenuOpen() && !openPopups().isAnyOpen(home) &&
           !openPopups().isAnyOpen(stage().root());
}

bool TilvoraUI::isInboxOpen() const {
    return openPopups().isOpen("inbox");
}

bool TilvoraUI::isReadingPrices() const {
    // The root's last child lies on top, so a price window under another one does not count.
    // Neither does one while a finger is at work.
    const std::string& top = stage().root()->children().back()->name();
    return (top == "paymentsWindow" || top == "offer") && touch().isCalm();
}

void TilvoraUI::showGameScreen() {
    ScreenManager::i().updateScreen(ScreenState::SCREEN_GAME);
    GameMenus::i().design.photo.comeBackSoon();
}

void TilvoraUI::closeScreens() {
    generalView().breakOff();
    _art.breakOff();
    // Timers are cancelled by owner. One left running could still act for screens that are gone.
    time().cancel(&_requests);
    time().cancel(&WindowRequests::i());
    ScreenManager::i().destroy();
    // In the background the game's art stays.
    if (!ScreenState::isBG()) removeGameDMT();
}

void TilvoraUI::closeInitScreen() {
    ScreenManager::i().closeInitScreen();
}

void TilvoraUI::fitTable() {
    TilesContainer::i().bigTable.fit();
}

void TilvoraUI::showPrice() {
    WindowsManager& windows = WindowsManager::i();
    const int seconds = windows.getStartingGameCounterLeftTime();
    // Refreshes a window that is already open and opens none. At zero seconds or below it is left
    // as it is.
    if (openPopups().isOpen("staringGame") && seconds > 0) windows.setupStaringGameWindow(seconds);
}

}  // namespace tilvora
