#pragma once

#include <memory>

#include "base/Owner.h"

namespace tilvora {

namespace GeneralModelEvent {
struct BalanceUpdate;
struct InboxUpdate;
struct RequestApproved;
struct BundleUpdate;
struct OfferUpdate;
struct Preloader;
struct WindowUpdate;
}  // namespace GeneralModelEvent

class Popup;

/// What the logic asks of the interface, whatever screen is shown. Screens have their own requests and figures.
class LogicRequests : public Owner {
public:
    LogicRequests();

private:
    void onWindow(GeneralModelEvent::WindowUpdate& update);
    void onOffer(GeneralModelEvent::OfferUpdate& offer);
    void onBundle(GeneralModelEvent::BundleUpdate& bundle);
    void showOffer();
    void showWaitingOffer();
    void onOwnProfile();
    void onInbox(GeneralModelEvent::InboxUpdate& update);
    void onPreloader(GeneralModelEvent::Preloader& effect);
    void onBalance(GeneralModelEvent::BalanceUpdate& update);
    void onInternet();
    void onAppActivate();
    void onAppDeactivate();
    void onGift(GeneralModelEvent::RequestApproved& answer);
    void onPlayerInGame();

    std::shared_ptr<Popup> _offer;  // it waits for the end of a video
};

}  // namespace tilvora
