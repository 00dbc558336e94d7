/*
 * Turns calls from the logic into events for the interface, and keeps ScreenState and the requests
 * in step with each change of screen. Windows and the player's figures are dropped in the
 * background, while tell stores its texts until the app is active again. A change of language has
 * two halves: replaceLogicDictionary starts the load, and onDictionary announces the result.
 */
#include "logic/interface/GeneralModel.h"

#include <utility>

#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/UiRoot.h"
#include "logic/interface/WindowEvents.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void GeneralModel::updateScreen(const std::string& screen) {
    const bool isForbidden = screen == ScreenState::SCREEN_HOME && !models().game.account.wasSelfUserLoaded();
    if (isForbidden) return send(GeneralModelEvent::LOGIN_WANTED);
    showScreen({.screenName = screen});
}

// Does not check for a known player; that rule is kept in updateScreen alone.
void GeneralModel::showScreen(GeneralModelEvent::ScreenUpdate update) {
    if (ScreenState::isBackground) return;
    models().game.nextRoom.followedMember.clear();
    track("updateScreen_" + update.screenName);
    if (update.screenName == "init") RoomTypesManager::instance().roomBonusInitiated = false;
    // The name is copied because update is moved away in the next step but is needed twice after
    // it.
    const std::string screen = update.screenName;
    send(GeneralModelEvent::TYPE_SCREEN_UPDATE, std::move(update));
    ScreenState::updateScreen(screen);
    models().requests().onScreen(screen);
}

// Here ScreenState changes before the interface acts, the reverse of showScreen, so the room is
// shown with the game already as the current screen. There is no check for the background.
void GeneralModel::showGameRoom() {
    ScreenState::updateScreen(ScreenState::SCREEN_GAME);
    models().requests().onScreen(ScreenState::SCREEN_GAME);
    ui().showRoom(true);
}

void GeneralModel::showWindow(const std::string& windowType, const WindowInfo& info) {
    if (ScreenState::isBG()) return;
    if (windowType != "tooltip") track("showWindow_" + windowType);
    send(GeneralModelEvent::TYPE_WINDOW_UPDATE, {windowType, info});
}

void GeneralModel::showWindow(const std::string& windowType, const std::string& text) {
    showWindow(windowType, WindowInfo{.text = text});
}

void GeneralModel::tell(const std::string& text) {
    if (!ScreenState::isBG()) return showWindow("tooltip", text);
    _untold.push_back(text);
    listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &GeneralModel::tellAtReturn);
}

void GeneralModel::tellAtReturn() {
    // The list is emptied before the loop, so a text that tell has to store again goes into a
    // fresh list, not the one being walked through. Later activations find it empty and do
    // nothing.
    for (const std::string& text : std::exchange(_untold, {})) tell(text);
}

void GeneralModel::updateUserBalance(GeneralModelEvent::BalanceUpdate update) {
    if (ScreenState::isBG()) return;
    // The sound also plays when the sender did not ask for it, if a daily bonus is collected
    // during a game. A sender's own true is never taken back.
    update.playCreditsUpSound |= update.isDailyBonusCollect && ScreenState::inGame();
    send(GeneralModelEvent::TYPE_USER_BALANCE_UPDATE, update);
}

void GeneralModel::updateUserSkill(int skill, int rankPercent) {
    if (!ScreenState::isBG()) send(GeneralModelEvent::TYPE_USER_SKILL_UPDATE, {skill, rankPercent});
}

void GeneralModel::updateSelfUserInfo() {
    if (!ScreenState::isBG()) send(GeneralModelEvent::TYPE_SELF_INFO_WINDOW);
}

// Sent in the background too, unlike the figures above.
void GeneralModel::updateSettings() {
    send(GeneralModelEvent::TYPE_SETTINGS_UPDATE);
}

void GeneralModel::countPlayTime(bool isAtTable) {
    using Countdown = GeneralModelEvent::BonusCountdown;
    send(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE, {isAtTable ? Countdown::Check : Countdown::StopTime});
}

void GeneralModel::replaceLogicDictionary(const std::string& language) {
    Lang& lang = Lang::instance();
    // Must come before setParams, while lang() still gives the old language: a change from "en" to
    // "de" ends in "_en_de".
    track("Logic_Lang_Replace_" + lang.lang() + "_" + language);
    lang.setParams(BasicResourceManager::instance().resourcesDirectory(), "", language, "1");
    // Listening starts before the load, so that the signal can't be missed however soon it comes.
    lang.listen(Lang::DICTIONARY_READY, this, &GeneralModel::onDictionary);
    lang.replaceDictionary();
}

void GeneralModel::onDictionary() {
    // Stops listening first, so that one request leads to one announcement and later dictionary
    // loads are not taken for a change of language.
    Lang::instance().unlisten(Lang::DICTIONARY_READY, this, &GeneralModel::onDictionary);
    send(GeneralModelEvent::TYPE_LANG_SELECTED);
}

}  // namespace tilvora
