/*
 * Turns a theme's XML into pictures on the stage's ground. handleRoomStyleXml() builds the list of
 * layers, with the mandatory ones in front, and loadAssetsProcess() requests them in that order,
 * holding the others back until the mandatory ones are done. Each layer that ends, loaded or not,
 * is counted, and the count decides when layers go into the holder's slots and when TILES_LOADED
 * and COMPLETE are sent. _assets, _mandatory, _next and _completed belong together and are set
 * anew with each new theme.
 */
#include "ui/assets/RoomTheme.h"

#include <algorithm>
#include <map>

#include "base/TextTools.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "device/Image.h"
#include "device/Stage.h"
#include "framework/GeneralCachManager.h"
#include "framework/records/CommunityUserRoom.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr const char* BONE_STYLE = "boneStyleId";
constexpr double PAUSE = 0.5;  // seconds between two looks whether the next layers may be loaded

/// The picture of a player's country, "" when there is none.
std::string countryOf(const StartParameters& parameters) {
    static const std::map<std::string, std::string> COUNTRIES = {
        {"br", "Brazil"},         {"gb", "England"}, {"fr", "France"},      {"de", "Germany"},
        {"kr", "Korea_Republic"}, {"mx", "Mexico"},  {"nl", "Netherlands"}, {"pt", "Portugal"},
        {"es", "Spain"},          {"us", "USA"},     {"it", "Italy"},       {"ar", "Argentina"}};
    if (parameters.text("TranslationProvider") == "Plovix") return "Japan";
    const auto found = COUNTRIES.find(toLower(parameters.text("CountryCode")));
    return found == COUNTRIES.end() ? "" : found->second;
}

}  // namespace

void RoomTheme::handleRoomStyleXml(const Xml& theme, int themeId) {
    updateParams();
    if (_roomStyleXml && theme.sameContent(*_roomStyleXml)) return send(TILES_LOADED);
    _roomStyleXml = theme ? std::make_shared<const Xml>(theme) : nullptr;
    if (themeId > -1) _themeId = themeId;
    const std::string gridMode = theme.child("GridMode").text();
    _gridMode = gridMode.empty() ? 1 : toUint(gridMode);
    setBoneId(theme.child("BoneID").text());

    // Pictures come back under their index in _assets, so the queue is released before that list
    // is replaced.
    _pictures.release();
    _assets.clear();
    for (const Xml& layer : theme.children("Layer")) applyCountry(_assets.emplace_back(layer));
    // The others wait for these, so none may stand behind them.
    std::ranges::stable_partition(_assets, &Asset::isMandatory);
    _mandatory = static_cast<size_t>(std::ranges::count_if(_assets, &Asset::isMandatory));
    _next = _completed = 0;
    initRoomStyleHolder();
    if (std::exchange(_isFirst, false)) return loadAssetsProcess();
    // A timer already running is left as it is: it will find the new list, with _next back at 0.
    if (!time().isArmed(this, &RoomTheme::loadAssetsProcess)) time().after(PAUSE, this, &RoomTheme::loadAssetsProcess);
}

void RoomTheme::applyCountry(Asset& asset) const {
    if (asset.name != "background" || !_room.isCountryRoom() || _wasReplaced) return;
    BasicResourceManager& resources = BasicResourceManager::instance();
    const std::string country = countryOf(resources.flashvarsParams());
    if (!country.empty())
        asset.url = resources.generalResourcesDirectory() + "/ui_assets/backgrounds/images/" + country + ".jpg";
}

void RoomTheme::initRoomStyleHolder() {
    if (!_holder) {
        _holder = std::make_shared<Node>();
        _holder->setName("room theme");
        _holder->setTouchable(false);
        stage().ground()->add(_holder);
    }
    _holder->clear();
    // Three layers give slots 0 to 4; addAssets() limits its places to the same range.
    for (size_t slot = 0; slot < _assets.size() + 2; ++slot) _holder->add(std::make_shared<Node>());
}

void RoomTheme::loadAssetsProcess() {
    while (_next < _assets.size()) {
        // With two mandatory layers out of five, layers 0 and 1 are requested at once, and layer 2
        // only when _completed has reached 2.
        if (_completed < _mandatory && !_assets[_next].isMandatory)
            return time().restart(PAUSE, this, &RoomTheme::loadAssetsProcess);
        loadAsset(_next++);
    }
}

void RoomTheme::loadAsset(size_t index) {
    Asset& asset = _assets[index];
    if (asset.isMovingBackground()) {
        // Counted as loaded though it has no content, or COMPLETE would never be reached;
        // addAssets() passes it over.
        asset.status = Asset::LOADED;
        return onSingleAssetCompleted();
    }
    asset.status = Asset::LOADING;
    const std::string& version = configuration().uiAssetsVersion;
    _pictures.load({.name = std::to_string(index), .address = asset.url + "?version=" + version}, this,
                   &RoomTheme::onPicture);
}

void RoomTheme::onPicture(const LoadedPicture& picture) {
    Asset& asset = _assets.at(toUint(picture.name));
    // Whatever is no picture ends here too: a theme brings no code of its own.
    asset.status = picture.failure == LoadedPicture::None ? Asset::LOADED : Asset::FAILED;
    if (asset.status == Asset::LOADED) {
        asset.content = std::make_shared<Image>(Texture::of(picture.bitmap));
        asset.content->setName(asset.name);
    }
    // A failed layer counts too, otherwise the waiting ones would never be requested.
    onSingleAssetCompleted();
}

void RoomTheme::onSingleAssetCompleted() {
    ++_completed;
    // True once per theme when there are mandatory layers, but at every completion when there are
    // none, so TILES_LOADED can be sent repeatedly.
    if (_completed == _mandatory || _mandatory == 0) {
        addAssets();
        updateParams();
        send(TILES_LOADED);
    }
    if (_completed != _assets.size()) return;
    addAssets();
    _pictures.release();
    send(COMPLETE);
}

void RoomTheme::addAssets() {
    const int top = static_cast<int>(_assets.size()) + 1;
    std::map<int, const Asset*> shown;  // of those that share a slot, the last one
    for (const Asset& asset : _assets) {
        if (asset.status != Asset::LOADED || asset.isMovingBackground() || asset.isExternalUse) continue;
        // Levels 30 and 35 both mean slot 3, where the later layer wins; level 90 in a theme of
        // three layers ends up in slot 4.
        shown[std::clamp(asset.level / 10, 0, top)] = &asset;
    }
    for (const auto& [place, asset] : shown) {
        // This method runs more than once per theme, so what already hangs on the stage stays
        // untouched.
        if (asset->content->isOnStage()) continue;
        const NodePtr slot = _holder->children()[static_cast<size_t>(place)];
        slot->clear();
        asset->content->setPosition(asset->place);
        slot->add(asset->content);
    }
}

void RoomTheme::updateParams() {
    updateRoomInfo();
    time().restart(5, this, &RoomTheme::updateRoomInfo);
}

void RoomTheme::setBoneId(const std::string& id) {
    if (id.empty()) return;
    const GeneralCachManager& cache = GeneralCachManager::instance();
    // A theme with "1" overrules the stored style; otherwise the stored one comes first: theme 4
    // with 7 stored gives 7, and without a stored one 4.
    _boneStyleId = id == "1" ? id : cache.getStringValueByKey(BONE_STYLE).value_or(id);
}

void RoomTheme::updateBoneId(const std::string& id) {
    // _boneStyleId is already the new one when TILE_STYLE goes out; the cache follows only
    // afterwards.
    if (std::exchange(_boneStyleId, id) != id && models().game.isGameProgressStatus()) send(TILE_STYLE);
    GeneralCachManager::instance().setValue(id, BONE_STYLE);
}

void RoomTheme::replaceTheme(int themeId) {
    // From now on applyCountry() leaves the background of a theme alone.
    _wasReplaced = true;
    _themeId = themeId;
    rest().ask(RestCalls::ROOM_THEME, {std::to_string(themeId)}, {this, &RoomTheme::onTheme, themeId});
}

void RoomTheme::onTheme(int themeId, RestReply& reply) {
    if (themeId != _themeId || !reply.document) return;  // another one has been chosen since
    if (const Xml theme = parseRoomThemeObject(reply.document)) handleRoomStyleXml(theme);
}

void RoomTheme::reset() {
    // If the old content were kept, the same theme at the next login would count as already there
    // and not be loaded.
    _roomStyleXml = nullptr;
    _pictures.release();
    time().cancel(this, &RoomTheme::loadAssetsProcess);
    _isFirst = true;
}

const Asset* RoomTheme::getAssetByName(const std::string& name) const {
    const auto found = std::ranges::find(_assets, name, &Asset::name);
    // The pointer leads into _assets, so it is void once the next theme is taken over.
    return found == _assets.end() ? nullptr : &*found;
}

}  // namespace tilvora
