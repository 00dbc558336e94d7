/*
 * Takes a snapshot of the packages and the video reward; nothing here updates it later.
 */
#include "logic/store/CoinStore.h"

#include "base/Services.h"
#include "framework/ScreenState.h"
#include "logic/model/CampaignsDataManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/AdvertsManager.h"

namespace tilvora {

CoinStore CoinStore::open() {
    // A campaign alone isn't enough: away from home the reward stays 0.
    const bool hasAdvert =
        CampaignsDataManager::instance().rewardCampaign() && services().adverts->isAvailable() && ScreenState::atHome();
    return {.packages = models().storeProducts.packages(),
            .reward = hasAdvert ? AdvertsManager::instance().promisedCoins() : 0};
}

}  // namespace tilvora
