/*
 * Connects the logic's events to assets, sounds, themes and screens. The constructor subscribes to
 * the events and gives the dialogs their window; init binds the views, and initConfig starts
 * loading the general assets, whose progress is sent on as ResourceEvents. A ready room sets off
 * two timed steps, first its parameters and then its theme, both kept in AssetsManager. Opening a
 * session and showing a room put heavy loading off by timers, so that the screen can change first.
 */
#include "ui/root/BasicUI.h"

#include "base/Loose.h"
#include "base/Time.h"
#include "device/Dialogs.h"
#include "device/Fonts.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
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
    // Parsed once, at the first call, and kept, so the reference stays valid for later calls.
    static const Xml THEME = *parseXml(R"(<Layers><GridMode>1</GridMode>
        <Layer level="20" name="tiles" mandatory="true" asset_url="/ui_assets/tiles/images/tile_1.gif" x="-100" y="-100"/>
        </Layers>)");
    return THEME;
}

}  // namespace

BasicUI::BasicUI() {
    // Called directly for the language that is set now; the listener below repeats it for later
    // dictionaries.
    onDictionary();
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &BasicUI::onDictionary);
    AssetsManager& assets = AssetsManager::instance();
    assets.listen(AssetsManager::DICTIONARY_LOADED, this, &BasicUI::onAssetsDictionary);
    assets.listen(AssetsManager::ALL_ASSETS_LOADED, this, &BasicUI::onAssetsReady);
    logic().listen(LogicManagerEvent::ROOM_READY, this, &BasicUI::onRoomReady);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SETTINGS_UPDATE, this, &BasicUI::onSettings);
    errors().listen(UNCAUGHT_ERROR, this, &BasicUI::onUncaughtError);
    dialogs().showWith(&ChoiceWindow::show);
}

BasicUI::~BasicUI() {
    // Whatever is open is closed while ChoiceWindow is still set as the way to show dialogs.
    dialogs().close();
    dialogs().showWith(nullptr);
}

void BasicUI::init() {
    // The loop walks its own copy of the list, so a change to the list during bind can't upset it.
    const std::vector<BaseView*> views = BaseView::viewsList();
    for (BaseView* view : views) view->bind();
}

void BasicUI::initConfig() {
    AssetsManager::instance().loadGeneralAssets();
}

void BasicUI::onDictionary() {
    setTextLanguage(Lang::instance().lang());
}

void BasicUI::onAssetsDictionary() {
    send(ResourceEvent::UI_ADD_TO_STAGE_READY);
}

void BasicUI::onAssetsReady() {
    send(ResourceEvent::UI_READY);
}

void BasicUI::onRoomReady() {
    if (ScreenState::isBackground || !isGameDMTReady()) return;  // the room is about to be left
    const Room& room = models().game.room;
    // The room is read now, not when the timers fire, so both steps describe the room that became
    // ready.
    RoomContext shown{.roomId = room.roomID, .roomCatID = room.catID};
    // A room may have no type; the context then keeps its default one.
    if (const RoomType* type = room.roomType()) shown.roomType = *type;
    time().after(0.2, this, &BasicUI::initParams, shown);
    // Later than initParams, so the room's context is in place when its theme is handled.
    time().after(0.4, this, &BasicUI::setRoomTheme, fixedTheme(), toInt(toText(room.roomTheme.id)));
}

void BasicUI::initParams(const RoomContext& room) {
    RoomContext& shown = AssetsManager::instance().room;
    // Copied before the assignment below overwrites it. If "12" is shown and a context without an
    // id but with category 3 comes, the result is id "12" with category 3.
    const std::string before = shown.roomId;
    shown = room;
    if (shown.roomId.empty()) shown.roomId = before;
}

void BasicUI::setRoomTheme(const Xml& theme, int themeId) {
    AssetsManager::instance().theme.handleRoomStyleXml(theme, themeId);
}

void BasicUI::replaceTheme(int themeId) {
    AssetsManager::instance().theme.replaceTheme(themeId);
}

void BasicUI::playSound(const std::string& key) {
    SoundManager::instance().playSoundByKey(key);
}

void BasicUI::prepareDMTOnOpenSession() {
    closeInitScreen();
    showOverlay(Overlay::Busy);
    // The overlay is seen before the heavy work begins.
    time().after(0.1, this, &BasicUI::initGameDMT, GeneralViewEvent::Navigation{"rooms", 1});
}

void BasicUI::initGameDMT(GeneralViewEvent::Navigation& request) {
    GeneralController::instance().navigate(request.action, request.param);
}

void BasicUI::resetUI() {
    // The screens go first, before the assets behind them are reset.
    closeScreens();
    AssetsManager::instance().reset();
}

void BasicUI::showRoom(bool isShown) {
    // Hiding needs nothing here: false changes no screen and starts no loading.
    if (!isShown) return;
    showGameScreen();
    time().after(3, this, &BasicUI::loadAdditionalAssets);
    const SizeManager& sizes = SizeManager::i();
    // A big table is kept only if it is pinned and a game is in progress. Pinned without a game,
    // or a game without the pin, it becomes normal.
    const bool staysBig = sizes.bigTableModePinned && models().game.isGameProgressStatus();
    if (sizes.isBigTableMode() && !staysBig) makeTableNormal();
}

void BasicUI::loadAdditionalAssets() {
    AssetsManager::instance().loadAdditionalAssets();
}

void BasicUI::onSettings() {
    SoundManager& sounds = SoundManager::instance();
    // One setting of the player drives all three switches, so they can't differ after an update.
    sounds.gameSounds = sounds.soundEffects = sounds.bgMusic = models().game.playerSettings.sound;
}

void BasicUI::onUncaughtError(UncaughtError& error) {
    // One error gives three labels; number 7 is tracked as "uncaughtError1__7", then come the name
    // and the text.
    for (const std::string& detail : {std::to_string(error.number), error.name, error.text}) {
        track("uncaughtError1__" + detail, LabelFrom::Ui);
    }
}

}  // namespace tilvora
