/*
 * Creates the banner manager and the slot host through instance(), each only if its own condition
 * holds.
 */
#include "game/page/PageModules.h"

#include "base/Services.h"
#include "game/page/OfferBannerManager.h"
#include "game/page/SlotHost.h"
#include "logic/page/SlotSettings.h"

namespace tilvora {

void startModules() {
    if (services().page->isAvailable()) OfferBannerManager::instance();
    if (slotSettings().isSlotActive()) SlotHost::instance();
}

}  // namespace tilvora
