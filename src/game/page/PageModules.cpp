#include "game/page/PageModules.h"

#include "base/Services.h"
#include "game/page/OfferBannerManager.h"
#include "game/page/SlotHost.h"
#include "logic/page/ModuleSettings.h"

namespace tilvora {

void startModules() {
    if (services().page->isAvailable()) OfferBannerManager::instance();
    if (moduleSettings().isSlotActive()) SlotHost::instance();
}

}  // namespace tilvora
