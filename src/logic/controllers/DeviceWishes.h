#pragma once

#include <string>

#include "base/Events.h"
#include "logic/controllers/LinkSharing.h"

namespace tilvora {

namespace GeneralViewEvent {
struct Purchase;
struct RoomLink;
struct Share;
}  // namespace GeneralViewEvent

/// The wishes that the device fulfils, with its other programs, its store, adverts and networks. What a device lacks,
/// the player reads.
class DeviceWishes : public Owner {
public:
    void setView(EventSource& view);

private:
    void onShareLink(GeneralViewEvent::RoomLink& link);
    void onSharePost(GeneralViewEvent::Share& news);
    void onInviteFriends();
    void onAskBoosters();
    void onSendBoosters();
    void onSendLottery();
    void onMail();
    void composeMail();
    void onMailOpened(bool& isTaken);
    void onStorePage();
    void onPurchase(GeneralViewEvent::Purchase& wish);
    void onRewardedVideo();
    void onConsent();
    void onCamera();
    void onPicture(std::string& address);
    void open(const std::string& address);
    void onOpened(bool& isTaken);

    LinkSharing _sharing;
};

}  // namespace tilvora
