/*
 * Reads the settings of the slot machine from the "slot" part of the configuration, and tells
 * where it is active and which service address it uses. They are read anew at each call and
 * returned as a copy.
 */
#include "logic/page/SlotSettings.h"

#include <algorithm>

#include "base/Fields.h"
#include "base/Xml.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {
// Names are relative to "slot", the child that slotSettings passes on.
constexpr Field<SlotSettings> FIELDS[] = {
    {"activeOnEnvs", &SlotSettings::activeOnEnvs},
    {"autoOpenSlotAfterTurn", &SlotSettings::autoOpenSlotAfterTurn},
    {"autoOpenSlotEveryDays", &SlotSettings::autoOpenSlotEveryDays},
    {"videoSlotURL", &SlotSettings::videoSlotURL},
    {"videoSlotTestURL", &SlotSettings::videoSlotTestURL},
};
}

SlotSettings slotSettings() {
    SlotSettings settings;
    readGivenFields(BasicResourceManager::instance().configXML().child("slot"), FIELDS, settings);
    return settings;
}

bool SlotSettings::isSlotActive() const {
    const std::string environments = toLower(activeOnEnvs), here = toLower(BasicResourceManager::instance().env());
    // Whole entries are compared, whatever their case: "test2" does not switch on "test".
    return environments == "all" || std::ranges::count(split(environments), here) > 0;
}

// Refers into this object, so do not keep it from a temporary slotSettings().
const std::string& SlotSettings::serviceURL() const {
    constexpr const char* TEST = "5";
    return PARAMETERS::instance().environment() == TEST ? videoSlotTestURL : videoSlotURL;
}

}  // namespace tilvora
