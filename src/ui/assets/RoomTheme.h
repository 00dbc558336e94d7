#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Events.h"
#include "device/PictureQueue.h"
#include "ui/assets/Asset.h"
#include "ui/assets/RoomContext.h"

namespace tilvora {

struct RestReply;
class Xml;

/// The pictures that a kind of room lays behind the interface, and what else changes with the room.
/// Mandatory layers come first, at most 100 at a time. One that cannot be had counts as done.
class RoomTheme : public Owner, public EventSource {
public:
    static constexpr EventType<> TILES_LOADED{"TILES_LOADED"};  // the mandatory layers stand
    /// All layers stand, so the game can be shown as it is meant.
    static constexpr EventType<> COMPLETE{"themeComplete"};

    // For the game's screen.
    static constexpr EventType<> ROOM_INFO{"roomInfo"};    // price and icon are those of the room now; again 5 s later
    static constexpr EventType<> TILE_STYLE{"boneStyle"};  // changed by the player in a running game

    explicit RoomTheme(const RoomContext& room) : _room(room) {}

    /// Nothing is loaded when it is the theme that stands already.
    void handleRoomStyleXml(const Xml& theme, int themeId = -1);
    /// Brings the theme from the community service.
    void replaceTheme(int themeId);
    /// The next theme is loaded, whatever it is. What is shown stays until then.
    void reset();

    /// Null when no layer has that name.
    const Asset* getAssetByName(const std::string& name) const;

    int roomThemeId() const { return _themeId; }
    unsigned gridMode() const { return _gridMode; }
    const std::string& boneStyleId() const { return _boneStyleId; }
    /// The player's choice; it lasts.
    void updateBoneId(const std::string& id);

private:
    void updateParams();
    void updateRoomInfo() { send(ROOM_INFO); }
    void setBoneId(const std::string& id);
    void applyCountry(Asset& asset) const;
    void initRoomStyleHolder();
    void loadAssetsProcess();
    void loadAsset(size_t index);
    void onPicture(const LoadedPicture& picture);
    void onSingleAssetCompleted();
    void addAssets();
    void onTheme(int themeId, RestReply& reply);

    const RoomContext& _room;
    std::shared_ptr<const Xml> _roomStyleXml;
    int _themeId = -1;
    unsigned _gridMode = 1;
    std::string _boneStyleId = "1";
    bool _wasReplaced = false;  // the player chose a theme: no more backgrounds by country

    std::vector<Asset> _assets;
    size_t _mandatory = 0, _next = 0, _completed = 0;
    PictureQueue _pictures;
    bool _isFirst = true;  // the next theme is the first one, or follows a reset: it is loaded at once
    NodePtr _holder;       // with a child for each slot
};

}  // namespace tilvora
