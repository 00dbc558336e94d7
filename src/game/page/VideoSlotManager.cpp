/*
 * Loads the slot machine's module, puts its panel into a holder and stands between panel and
 * table. `init` comes first, then `showSlot` starts the loader, and `onLoaded` subscribes to the
 * panel before it is shown. What the panel says is sent on as the manager's own events, except the
 * sound choice, which goes into the cache. Apart from that, `getVideoSlotData` asks the slot
 * service about the player, and its answer decides `needToAutoOpenVideoSlot`.
 */
#include "game/page/VideoSlotManager.h"

#include "base/Coding.h"
#include "base/Loose.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "device/Touches.h"
#include "framework/GeneralCachManager.h"
#include "logic/page/SlotAccount.h"
#include "logic/page/SlotSettings.h"

namespace tilvora {

namespace {
constexpr const char* IS_MUTED = "videoSlotSoundIsMuted";
}

// The loader lives as long as the manager and is reused for each loading, so its events are
// subscribed to once, here.
VideoSlotManager::VideoSlotManager() : Single("VideoSlotManager") {
    SafeLoaderInfo& info = _loader.contentLoaderInfo;
    info.listen(SafeLoaderInfo::COMPLETE, this, &VideoSlotManager::onLoaded);
    info.listen(SafeLoaderInfo::IO_ERROR, this, &VideoSlotManager::onFailed);
    info.listen(SafeLoaderInfo::SECURITY_ERROR, this, &VideoSlotManager::onFailed);
}

void VideoSlotManager::init(const std::string& address, const std::string& location) {
    _address = address;
    _location = location;
}

// The cast gives null both when there is no content and when the content is something other than a
// slot machine. `onLoaded` relies on the second case.
std::shared_ptr<VideoSlotPart> VideoSlotManager::videoSlotPanel() const {
    return std::dynamic_pointer_cast<VideoSlotPart>(_loader.content());
}

void VideoSlotManager::showSlot(const NodePtr& holder, const SlotRecord& record) {
    _holder = holder;
    _record = record;
    // Counted when it is asked for, not when it is shown: a failed loading also ends automatic
    // openings at the service's wish for this run.
    if (record.isAutoOpen) {
        _wasAutoOpened = true;
        needToAutoOpenVideoSlot = false;
    }
    if (videoSlotPanel()) return show();
    // While a loading is under way, a further call has only replaced the holder and the record,
    // which `show` reads later.
    if (std::exchange(_isLoading, true)) return;
    _loader.load(_address);
}

void VideoSlotManager::onLoaded() {
    const auto panel = videoSlotPanel();
    if (!panel) return onFailed();                    // the file is for another part
    // Checked before subscribing and without a close event, because the table that would want to
    // know has ended.
    if (_holder->isDestroyed()) return removeSlot();  // while nobody looked, the table has gone
    _isLoading = false;
    panel->listen(VideoSlotEvent::OPEN, this, &VideoSlotManager::onOpen);
    panel->listen(VideoSlotEvent::CLOSE, this, &VideoSlotManager::onClose);
    panel->listen(VideoSlotEvent::NO_CREDITS, this, &VideoSlotManager::onNoCredits);
    panel->listen(VideoSlotEvent::CHARGE, this, &VideoSlotManager::onCharge);
    panel->listen(VideoSlotEvent::WON_SLOT, this, &VideoSlotManager::onBalance);
    panel->listen(VideoSlotEvent::UPDATE, this, &VideoSlotManager::onBalance);
    panel->listen(VideoSlotEvent::SOUND_CHANGE, this, &VideoSlotManager::onSound);
    show();
}

// `removeSlot` clears `_isLoading`, without which no later `showSlot` could load again. Listeners
// get a `Closed` with 0 free spins.
void VideoSlotManager::onFailed() {
    removeSlot();
    send(VideoSlotManagerEvent::VIDEO_SLOT_CLOSE, {});
}

void VideoSlotManager::show() {
    const auto panel = videoSlotPanel();
    // The stored choice replaces whatever mute state the caller's record held.
    _record.isGenealMute = GeneralCachManager::instance().getBooleanValueByKey(IS_MUTED);
    panel->updateGeneralData(_record);
    // If the panel sends its close event during the update, `onClose` has already run `removeSlot`
    // and `_holder` is null, so adding to it would crash. The local pointer keeps the panel itself
    // alive for this check.
    if (panel->isDestroyed()) return;  // it has closed at once
    _holder->add(panel);
    panel->updateStatsData({.location = _location});
    touch().changed(*panel);
}

// Resets what belongs to one showing. `_wasAutoOpened` and `_aliveUntil` stay, as they hold for
// the whole run.
void VideoSlotManager::removeSlot() {
    _isLoading = false;
    _holder.reset();
    _loader.unload();
}

void VideoSlotManager::updateSlotSound(bool isOn) const {
    if (const auto panel = videoSlotPanel()) panel->updateSound(isOn);
}

void VideoSlotManager::updateSlotStatsData(const SlotStatistics& statistics) const {
    if (const auto panel = videoSlotPanel()) panel->updateStatsData(statistics);
}

void VideoSlotManager::onOpen() {
    send(VideoSlotManagerEvent::VIDEO_SLOT_OPEN);
}

void VideoSlotManager::onClose(VideoSlotEvent::Closed& closed) {
    // Removed before the event goes out, so listeners find the holder released and may ask for a
    // new machine.
    removeSlot();
    send(VideoSlotManagerEvent::VIDEO_SLOT_CLOSE, closed);
}

void VideoSlotManager::onNoCredits() {
    send(VideoSlotManagerEvent::VIDEO_SLOT_NO_CREDITS);
}

void VideoSlotManager::onCharge(VideoSlotEvent::Charge& charge) {
    constexpr double QUIET = 300;  // seconds
    // Each charge is passed on, but the sign of life goes out at most once in 300 seconds. After
    // one at 1000, a charge at 1200 sends none, and one at 1300 does again.
    send(VideoSlotManagerEvent::VIDEO_SLOT_CHARGE, charge);
    if (time().now() < _aliveUntil) return;
    _aliveUntil = time().now() + QUIET;
    send(VideoSlotManagerEvent::VIDEO_SLOT_ALIVE);
}

void VideoSlotManager::onBalance(VideoSlotEvent::Balance& balance) {
    send(VideoSlotManagerEvent::VIDEO_SLOT_UPDATE_BALANCE, balance);
}

void VideoSlotManager::onSound(VideoSlotEvent::Sound& sound) {
    GeneralCachManager::instance().setValue(sound.isMuted, IS_MUTED);
}

void VideoSlotManager::getVideoSlotData(const std::string& membershipID, From from) {
    const std::string service = slotSettings().serviceURL();
    // Without a service address nothing is asked, and the flag for automatic opening stays as it
    // is.
    if (service.empty()) return;
    http().send({.address = service + "/api/" + percentEncode(membershipID) + "/slot/init?giftplanid=1" +
                            (from == From::Database ? "&fromDB=true" : ""),
                 .headers = {{"Accept", "application/xml"}},
                 .tag = membershipID,
                 .isRepeatable = true},
                this, &VideoSlotManager::onData);
}

void VideoSlotManager::onData(HttpReply& reply) {
    // The tag carries the ID that was asked for, so a late answer cannot set the flag for the
    // player who came after.
    if (reply.tag != SlotAccount::membershipID()) return;  // that player has left
    const std::optional<Xml> state = reply.isOk() ? parseXml(reply.body) : std::nullopt;
    if (!state || state->name() != "SlotState") return;
    const VideoSlotManagerEvent::Data data{.freeSpin = toInt(state->child("FreeSpin").text()),
                                           .autoOpen = toFlag(state->child("AutoOpen").text())};
    // Assigned anew by each valid answer, so a later one can also withdraw the wish. A failed or
    // unreadable reply has returned above and changes nothing.
    needToAutoOpenVideoSlot = data.autoOpen && !_wasAutoOpened;
    send(VideoSlotManagerEvent::VIDEO_SLOT_DATA_READY, VideoSlotManagerEvent::Data(data));
}

}  // namespace tilvora
