/*
 * Joins the advert service's consent status with the outcome of the last attempt to show the form.
 */
#include "logic/store/AdvertsConsent.h"

#include "base/Adverts.h"
#include "base/Services.h"
#include "framework/GeneralCachManager.h"
#include "framework/ScreenState.h"

namespace tilvora {

bool AdvertsConsent::isMissing() const {
    // A form that couldn't be shown no longer counts as missing, or adverts would wait for an
    // answer that can't come.
    return isKnown && !_hasNoForm && services().adverts->consent().status == AdvertConsent::Required;
}

void AdvertsConsent::askIfMissing() {
    if (isMissing() && ScreenState::atHome() && !ScreenState::isBG()) ask();
}

bool AdvertsConsent::hasChoice() const {
    const AdvertConsent::Status status = isKnown ? services().adverts->consent().status : AdvertConsent::Unknown;
    return status == AdvertConsent::Required || status == AdvertConsent::Obtained;
}

bool AdvertsConsent::isRelevant() const {
    return hasChoice() && !GeneralCachManager::instance().getBooleanValueByKey("blockDeviceAds");
}

bool AdvertsConsent::ask() {
    if (!hasChoice()) return false;
    // Set anew by each attempt, so a form that opens later makes the question count again.
    _hasNoForm = !services().adverts->showConsentForm(_chosen);
    return !_hasNoForm;
}

}  // namespace tilvora
