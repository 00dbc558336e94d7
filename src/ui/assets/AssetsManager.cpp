/*
 * Sets the interface's switches from the configuration and announces them, and has the sounds
 * loaded a second after they are first asked for.
 */
#include "ui/assets/AssetsManager.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

AssetsManager::AssetsManager() : Single("AssetsManager") {}

void AssetsManager::loadGeneralAssets() {
    const Configuration& settings = configuration();
    const GeneralCachManager& cache = GeneralCachManager::instance();
    constexpr const char* CHOICE = "userShowTileEffects";
    // The stored choice can only switch the effects off: without one, or with true, the
    // configuration decides.
    const bool isSwitchedOff = cache.valueExists(CHOICE) && !cache.getBooleanValueByKey(CHOICE);
    switches = {.isMultipleDragging = settings.multipleDragging,
                .showAlerts = settings.showAlerts,
                .showTileEffects = settings.showTileEffects && !isSwitchedOff};
    // Goes out last, so that listeners find the switches already set.
    send(DICTIONARY_LOADED);
}

void AssetsManager::loadAddionalAssets() {
    if (std::exchange(_areAdditionalRequested, true)) return;
    if (!SoundManager::instance().isSoundLoaded()) time().after(1, this, &AssetsManager::loadSounds);
}

void AssetsManager::loadSounds() {
    // The category is read when the second is over, so it is that of the room shown then.
    SoundManager::instance().loadSounds(room.roomCatID);
}

void AssetsManager::reset() {
    theme.reset();
}

}  // namespace tilvora
