/*
 * Reads the offer popup and its packages. The popup's own fields come first, because its id
 * decides whether the time and the packages are read at all.
 */
#include "framework/records/CommunityOffer.h"

#include "base/Fields.h"
#include "base/Xml.h"
#include "framework/records/Conventions.h"

namespace tilvora {

namespace {

constexpr Field<CommunityUserOfferPopup> POPUP[] = {
    {"PopupID", &CommunityUserOfferPopup::popupId},
    {"TemplateID", &CommunityUserOfferPopup::templateId},
    {"Type", &CommunityUserOfferPopup::type},
};

constexpr Field<CommunityOfferLine> LINE[] = {
    {"Srv_ID", &CommunityOfferLine::serviceId},    {"Amount", &CommunityOfferLine::amount},
    {"Price", &CommunityOfferLine::price},         {"Discount", &CommunityOfferLine::discount},
    {"OldAmount", &CommunityOfferLine::oldAmount}, {"CurrencyCode", &CommunityOfferLine::currencyCode},
    {"Symbole", &CommunityOfferLine::symbole},     {"RawId", &CommunityOfferLine::rawId},
};

}  // namespace

CommunityUserOfferPopup parseUserOfferPopupObject(const Xml& xml) {
    CommunityUserOfferPopup popup = readFields(xml, POPUP);
    // Without an offer the caller still gets one default line, so a look at the first is possible,
    // and the type is kept. The rest falls back to the defaults, with timeLeft not-a-number.
    if (popup.popupId == CommunityUserOfferPopup::NO_OFFER) return {.offers = {{}}, .type = popup.type};
    // Minutes become milliseconds: 2 minutes give 120,000. Not-a-number stays so through the
    // multiplication.
    popup.timeLeft = secondsOf(xml.child("MinToExpired")) * 1000;
    // Packages from several "Offers" elements join one list in document order. If there are none,
    // the list stays empty, unlike in the case without an offer.
    for (const Xml& offers : xml.children("Offers")) {
        for (const Xml& line : offers.children("PopupData")) popup.offers.push_back(readFields(line, LINE));
    }
    return popup;
}

}  // namespace tilvora
