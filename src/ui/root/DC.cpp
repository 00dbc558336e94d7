/*
 * Carries the logic's events to the views, assets and sounds, and leaves the screens to virtual
 * hooks that a derived root fills in. The constructor subscribes and sets the text language, init
 * binds the views, and initConfig loads the general assets. When a room is ready, its context and
 * then its theme go to AssetsManager by two timers. showRoom and prepareDMTOnOpenSession change
 * the screen at once and start the heavier work later.
 */
#include "ui/root/DC.h"

#include "base/Loose.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "device/Dialogs.h"
#include "device/Fonts.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/RoomTypesRenewal.h"
#include "framework/ScreenState.h"
#include "framework/resources/ResourceEvent.h"
#include "logic/controllers/GeneralController.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"
#include "ui/popups/ChoiceWindow.h"
#include "ui/sound/SoundManager.h"
#include "ui/views/BaseView.h"

namespace tilvora {

namespace {

/// Every room looks the same: one tile, out of sight, stands for its pictures.
const Xml& fixedTheme() {
    // A local static, so the text is parsed once and callers may keep the reference.
    static const Xml THEME = *parseXml(R"(<Layers><GridMode>1</GridMode>
        <Layer level="20" name="tiles" mandatory="true" asset_url="/ui_assets/tiles/images/tile_1.gif" x="-100" y="-100"/>
        </Layers>)");
    return THEME;
}

}  // namespace

DC::DC() {
    // The listener below hears only of later dictionaries, so the present language is set by a
    // direct call.
    onDictionary();
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &DC::onDictionary);
    AssetsManager& assets = AssetsManager::instance();
    assets.listen(AssetsManager::DICTIONARY_LOADED, this, &DC::onAssetsDictionary);
    logic().listen(LogicManagerEvent::ROOM_READY, this, &DC::onRoomReady);
    // showPrice is virtual, and a call through the member pointer still reaches the override of a
    // derived root.
    RoomTypesRenewal::instance().listen(RoomTypesRenewal::RENEWED, this, &DC::showPrice);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SETTINGS_UPDATE, this, &DC::onSettings);
    errors().listen(UNCAUGHT_ERROR, this, &DC::onUncaughtError);
    dialogs().showWith(&ChoiceWindow::show);
}

DC::~DC() {
    // The order matters: an open dialog is closed before the function that shows dialogs is taken
    // away.
    dialogs().close();
    dialogs().showWith(nullptr);
}

void DC::init() {
    // A copy of the list, so views that come or go during bind don't disturb the loop.
    const std::vector<BaseView*> views = BaseView::viewsList();
    for (BaseView* view : views) view->bind();
}

void DC::initConfig() {
    AssetsManager::instance().loadGeneralAssets();
}

void DC::onDictionary() {
    setTextLanguage(Lang::instance().lang());
}

void DC::onAssetsDictionary() {
    send(ResourceEvent::UI_ADD_TO_STAGE_READY);
}

void DC::onRoomReady() {
    if (ScreenState::isBackground || !isGameDMTReady()) return;  // the room is about to be left
    const Room& room = models().game.room;
    // The fields are taken from the room at once; what changes in the model within the next 0.2
    // seconds is not seen.
    time().after(0.2, this, &DC::initParams,
                 RoomContext{.roomId = room.roomID, .roomCatID = room.catID, .isOwn = room.isOwn});
    // Comes 0.2 seconds after the context, so the theme is handled for a room that is already
    // known. The number is converted here, before the wait.
    time().after(0.4, this, &DC::setRoomTheme, fixedTheme(), toInt(toText(room.themeID)));
}

void DC::initParams(const RoomContext& room) {
    RoomContext& shown = AssetsManager::instance().room;
    // Must be a copy, since shown refers to the very object that is overwritten next. An empty new
    // id keeps the old one, while the category and isOwn are taken from the new context.
    const std::string before = shown.roomId;
    shown = room;
    if (shown.roomId.empty()) shown.roomId = before;
}

void DC::setRoomTheme(const Xml& theme, int themeId) {
    AssetsManager::instance().theme.handleRoomStyleXml(theme, themeId);
}

void DC::replaceTheme(int themeId) {
    AssetsManager::instance().theme.replaceTheme(themeId);
}

void DC::playSound(const std::string& key) {
    SoundManager::instance().playSoundByKey(key);
}

void DC::prepareDMTOnOpenSession() {
    closeInitScreen();
    handleFlashElements(Overlay::Busy);
    // The overlay is seen before the heavy work begins.
    time().after(0.1, this, &DC::initGameDMT, GeneralViewEvent::Navigation{"rooms", 1});
}

void DC::initGameDMT(GeneralViewEvent::Navigation& request) {
    // The request from prepareDMTOnOpenSession arrives here as the action "rooms" with the
    // parameter 1.
    GeneralController::instance().navigate(request.action, request.param);
}

void DC::resetUI() {
    // Screens are closed while their assets are still there.
    closeScreens();
    AssetsManager::instance().reset();
}

void DC::showRoom(bool isShown) {
    if (!isShown) return;
    showGameScreen();
    // Three seconds leave the game screen time to appear before more is loaded.
    time().after(3, this, &DC::loadAddionalAssets);
    // Called after showGameScreen, so an override can count on that screen having been asked for.
    // In this class both do nothing.
    fitTable();
}

void DC::loadAddionalAssets() {
    AssetsManager::instance().loadAddionalAssets();
}

void DC::onSettings() {
    SoundManager& sounds = SoundManager::instance();
    // The three switches follow a single setting and are written together.
    sounds.playSound = sounds.soundEffects = sounds.bgMusic = models().game.playerSettings.sound;
}

void DC::onUncaughtError(UncaughtError& error) {
    // Number, name and text are tracked as separate labels, so each can be counted by itself.
    for (const std::string& detail : {std::to_string(error.number), error.name, error.text}) {
        track("uncaughtError1__" + detail, LabelFrom::Ui);
    }
}

}  // namespace tilvora
