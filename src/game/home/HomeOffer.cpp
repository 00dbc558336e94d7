#include "game/home/HomeOffer.h"

#include <utility>

#include "game/windows/GeneralView.h"
#include "logic/interface/StoreEvents.h"

namespace tilvora {

void HomeOffer::onClosed() {
    report();  // also of one that never got its art
    generalView().send(GeneralViewEvent::TYPE_UI_OFFER_CLOSED);
}

void HomeOffer::report() {
    if (!std::exchange(_isReported, true)) generalView().send(GeneralViewEvent::TYPE_UI_OFFER_READY);
}

}  // namespace tilvora
