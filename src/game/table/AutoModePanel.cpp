#include "game/table/AutoModePanel.h"

#include <utility>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Touches.h"
#include "framework/Lang.h"
#include "framework/PARAMETERS.h"
#include "framework/ScreenState.h"
#include "game/layers/GameManager.h"
#include "game/table/CountdownBar.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/model/RackModelEvent.h"

namespace tilvora {

namespace {

constexpr const char *OFFER = "autoModeOptions", *QUESTION = "autoModeStop";
constexpr int OFFERED = 5;       // seconds
constexpr double READING = 1.5;  // seconds; what is said about a turn opens up to one after its end

}  // namespace

void AutoModePanel::follow(Rack& rack) {
    _rack = &rack;
    rack.listen(Rack::TURN, this, &AutoModePanel::onTurn);
    models().game.listen(GameModelEvent::GAME_OVER, this, &AutoModePanel::endOffer);
    models().game.listen(GameModelEvent::RESET_GAME, this, &AutoModePanel::endOffer);
    models().rack.listen(RackModelEvent::START_AUTO_MODE, this, &AutoModePanel::onStart);
    models().rack.listen(RackModelEvent::END_AUTO_MODE, this, &AutoModePanel::onEnd);
    GameManager::i().holder()->onTouch(this, &AutoModePanel::onTouch);
}

void AutoModePanel::offerSoon() {
    _isBusy = true;  // what is said about the turn may be closed before the offer is due
    time().restart(READING, this, &AutoModePanel::offer);
}

void AutoModePanel::offer() {
    const bool isPlaying = models().game.isSelfTurn() && !models().rack.matrix().noTileRemoved();
    if (!models().table.isSelfInGame() || isActive() || isPlaying) return;
    // A finger may be on its way to a window that has just closed: its tick stood where this one has its own.
    const bool isBusy = ScreenState::isBG() || openPopups().isAnyOpen() || touch().isBusy();
    const bool wasBusy = std::exchange(_isBusy, isBusy);
    if (isBusy || wasBusy) return time().restart(READING, this, &AutoModePanel::offer);
    showAutoModeOptions();
    models().table.selfPlayer()->onAutoModeOffered();
}

void AutoModePanel::showAutoModeOptions() {
    if (!models().table.isSelfInGame() || isActive()) return;
    time().cancel(this, &AutoModePanel::offer);
    _isOwnTurn = models().game.isSelfTurn();
    const int minutes = PARAMETERS::instance().AUTO_MODE_DURATION();
    WindowsManager::i().setupGeneralWindow(
        {.name = OFFER,
         .words = {"UI_PlayAutomatically<br>UI_UpToMins", {{"{*duration*}", minutes}}},
         .ok = {{.key = replaceAll(text("UI_Mins"), "{*duration*}", std::to_string(minutes)),
                 .answer = {this, &AutoModePanel::onMinutes},
                 .costs = true}},
         .cancel = {{.key = _isOwnTurn ? "UI_ThisTurn" : "UI_NextTurn",
                     .answer = {this, &AutoModePanel::onSingleTurn},
                     .hasUsualColour = false,
                     .costs = true}},
         .seconds = OFFERED,
         .hasCross = true});
}

/// A player who reaches for something else wants to play.
void AutoModePanel::onTouch(const Touch& touch) {
    if (!touch.began() || touch.isOn(OFFER)) return;
    if (isActive() && touch.isOn("submit")) return showStopPopup();  // it is grey, and says nothing else
    WindowsManager::i().closeWindow(OFFER);
    if (models().game.isSelfTurn()) time().cancel(this, &AutoModePanel::offer);
}

/// The offer names the turn that it can play. When the player's own ends under it, they read that their time is up.
void AutoModePanel::onTurn() {
    const bool isOwnTurn = models().game.isSelfTurn();
    if (isOwnTurn == _isOwnTurn || !openPopups().isOpen(OFFER)) return;
    WindowsManager::i().closeWindow(OFFER);
    if (isOwnTurn) showAutoModeOptions();
}

void AutoModePanel::endOffer() {
    time().cancel(this, &AutoModePanel::offer);
    WindowsManager::i().closeWindow(OFFER);
}

void AutoModePanel::showStopPopup() {
    WindowsManager::i().setupGeneralWindow({.name = QUESTION,
                                            .words = {"UI_StopAutoMode"},
                                            .ok = {{.key = "UI_Yes", .answer = {this, &AutoModePanel::onStop}}},
                                            .cancel = {{.key = "UI_No"}}});
}

void AutoModePanel::onStart(RackModelEvent::AutoMode& mode) {
    if (CountdownBar* bar = CountdownBar::instance(); bar && mode.success) bar->setAutoMode();
}

void AutoModePanel::onEnd() {
    WindowsManager::i().closeWindow(QUESTION);
    if (CountdownBar* bar = CountdownBar::instance()) bar->setAutoMode(false);
}

}  // namespace tilvora
