#pragma once

#include "base/Single.h"
#include "game/page/SafeLoader.h"
#include "game/page/VideoSlotPart.h"

namespace tilvora {

/// What the slot machine's manager tells the table that it stands at.
namespace VideoSlotManagerEvent {
inline constexpr EventType<> VIDEO_SLOT_OPEN{"slotOpen"};
/// The machine has gone, or could not come.
inline constexpr EventType<VideoSlotEvent::Closed> VIDEO_SLOT_CLOSE{"slotClose"};
inline constexpr EventType<> VIDEO_SLOT_NO_CREDITS{"slotNoCredits"};
inline constexpr EventType<VideoSlotEvent::Balance> VIDEO_SLOT_UPDATE_BALANCE{"slotUpdateBalance"};
inline constexpr EventType<VideoSlotEvent::Charge> VIDEO_SLOT_CHARGE{"slotChargeCredits"};
/// The player is there, though they do nothing at the table.
inline constexpr EventType<> VIDEO_SLOT_ALIVE{"slotAlive"};
/// The slot service's answer.
struct Data {
    int freeSpin = 0;
    bool autoOpen = false;
};
inline constexpr EventType<Data> VIDEO_SLOT_DATA_READY{"slotDataReady"};
}  // namespace VideoSlotManagerEvent

/// Brings the slot machine, shows it and passes on what it says. It is loaded anew each time that it opens.
class VideoSlotManager : public Owner, public EventSource, public Single<VideoSlotManager> {
public:
    static constexpr const char* LOCATION_GAME = "game";
    static constexpr const char* LOCATION_CARUSEL = "homepage";

    VideoSlotManager();

    /// `address` is the machine's module.
    void init(const std::string& address, const std::string& location = LOCATION_GAME);
    /// In the newest holder and with the newest record, however often it is called until the machine is there.
    void showSlot(const NodePtr& holder, const SlotRecord& record = {});
    /// Its table has gone: the machine goes too, also when it is still to come. Nobody hears of it.
    void removeSlot();
    /// None while it is not shown.
    std::shared_ptr<VideoSlotPart> videoSlotPanel() const;
    void updateSlotSound(bool isOn) const;
    void updateSlotStatsData(const SlotStatistics& statistics) const;

    enum class From { Memory, Database };
    /// Asks the slot service how many free spins the player has, and whether the machine is to open by itself.
    void getVideoSlotData(const std::string& membershipID, From from = From::Memory);
    /// The service wants that, and it has not happened yet.
    bool needToAutoOpenVideoSlot = false;

private:
    void onLoaded();
    void onFailed();
    void show();
    void onOpen();
    void onClose(VideoSlotEvent::Closed& closed);
    void onNoCredits();
    void onCharge(VideoSlotEvent::Charge& charge);
    void onBalance(VideoSlotEvent::Balance& balance);
    void onSound(VideoSlotEvent::Sound& sound);
    void onData(HttpReply& reply);

    std::string _address, _location;
    SafeLoader _loader;
    NodePtr _holder;
    SlotRecord _record;
    bool _isLoading = false, _wasAutoOpened = false;
    double _aliveUntil = 0;  // on the game's clock; a charge before that tells nothing new
};

}  // namespace tilvora
