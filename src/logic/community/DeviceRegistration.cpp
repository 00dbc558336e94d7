/*
 * Tells the community service about the device, opened notifications and broken-off payments, and
 * acts on what it answers when home is shown. Device data has one body shape, made by bodyFor, for
 * both calls that send it. Only mobileInit asks for an answer that is handled here: onMobileInit
 * stores the country in the player's settings, where the next mobilePlayerDataUpdate finds it, and
 * shows or closes a notice. _isClosed carries the state from one answer to the next, so that a
 * notice is closed once the service lets players in again.
 */
#include "logic/community/DeviceRegistration.h"

#include <utility>

#include "base/Device.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "framework/Build.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "framework/records/Conventions.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

// The facts that differ between the two calls. Fields that a caller does not name stay empty
// strings.
struct Registration {
    std::string pushToken, country, site, friends;
};

/// The site of the player's login.
const char* site() {
    return services().socialNetwork->isLoggedIn() ? "fb" : "tl";
}

Xml bodyFor(const Registration& known) {
    return bodyOf("MobileUserData", {{"regID", known.pushToken},
                                     {"deviceID", device().id()},
                                     {"os", Build::platform()},
                                     {"deviceType", "mobile"},
                                     {"countryCode", known.country},
                                     {"languageCode", Lang::instance().lang()},
                                     {"appFriends", known.friends},
                                     {"site", known.site},
                                     {"deviceModel", device().model},
                                     {"appVersion", Build::appVersion()},
                                     {"osVersion", device().systemVersion}});
}

PlayerSettings& settings() {
    return models().game.playerSettings;
}

}  // namespace

void DeviceRegistration::mobilePlayerDataUpdate(const std::string& friends) {
    const std::string token = services().pushes->token();
    // A missing push token is only tracked and the rest still goes out; without a device id
    // nothing is sent.
    if (token.empty()) track("mobileUpdate_err1");
    if (device().id().empty()) return (void)track("mobileUpdate_err2");
    track("mobileUpdate_cntr_" + settings().countryCode);
    track("mobileUpdate_lang_" + Lang::instance().lang());
    track(std::string("mobileUpdate_site_") + site());
    rest().tell(RestCalls::MOBILE_USER_DATA, {CommunityManager::instance().userID},
                bodyFor({.pushToken = token, .country = settings().countryCode, .site = site(), .friends = friends}));
}

void DeviceRegistration::updatePushNotification(const std::string& category, const std::string& externalUserId) {
    std::string user = services().socialNetwork->userId();  // players of the social network go by their number there
    if (user.empty()) user = externalUserId.empty() ? CommunityManager::instance().userID : externalUserId;
    // The prefix is cut off here: "AppNotifications_22" goes out as scenario "22".
    rest().tell(
        RestCalls::PUSH_NOTIFICATION, {},
        bodyOf("AppNotificationsResponse", {{"externalAppUserID", user},
                                            {"externalAppCode", site()},
                                            {"scenarioTypeID", replaceAll(category, "AppNotifications_", "")}}));
}

// Country and notice.

void DeviceRegistration::mobileInit() {
    if (CommunityManager::instance().userID.empty()) return;
    rest().ask(RestCalls::MOBILE_INIT, {}, this, &DeviceRegistration::onMobileInit, bodyFor({}));
    track("mobileInit_send");
}

void DeviceRegistration::onMobileInit(RestReply& reply) {
    // No document and no error text counts as err1 and ends here; with an error text it is err2
    // and goes on to the check for the country. An early return leaves _isClosed as it was, so a
    // failed answer neither shows nor closes a notice.
    if (!reply.document) track(reply.error.empty() ? "mobileInit_err1" : "mobileInit_err2");
    if (!reply.document && reply.error.empty()) return;
    const Xml country = reply.document.child("CountryCode");
    if (!country) return (void)track("mobileInit_err3");
    track("mobileInit_ok_" + country.text());
    // An empty country keeps the one known before; the notice is still looked at.
    if (!country.text().empty()) {
        settings().countryCode = country.text();
        GeneralCachManager::instance().setValue(country.text(), "countryCode");
    }
    const std::string notice = reply.document.child("Text").text();
    const bool isOpen = toFlag(reply.document.child("IsActive").text());
    // Being inactive is not enough: without a text to show, the service counts as open.
    const bool isClosed = !isOpen && !notice.empty();
    // The exchange stores the new state and gives back the old one. Open after open does nothing,
    // open after closed sends "" to close the notice, and closed shows the text each time, since
    // it may have changed.
    if (std::exchange(_isClosed, isClosed) || isClosed)
        time().after(0, this, &DeviceRegistration::showNotice, isClosed ? notice : std::string());
}

void DeviceRegistration::showNotice(const std::string& text) {
    if (ScreenState::inGame()) return;  // it would end a game that is paid for; home asks anew
    GeneralModel::instance().showWindow("mobileInitText", text);
}

// Triggers.

void DeviceRegistration::saveMobileTrigger(Trigger trigger, const std::string& productId) {
    // Lower case lets the searches below match however the store writes the id.
    const std::string product = toLower(productId);
    if (contains(product, "paymentcanceled")) return;
    CommunityManager& community = CommunityManager::instance();
    // Sent before the product is looked up, so listeners hear of it even when an unknown product
    // ends the method below.
    community.send(CommunityManager::PAYMENT_GIVEN_UP);

    std::vector<std::string> facts = {"OSLanguage=" + Lang::instance().lang(), std::string("OS=") + Build::platform(),
                                      "isMobile=true"};
    if (!device().model.empty()) facts.push_back("browser=" + device().model);
    if (trigger == Trigger::PurchaseCanceled) {
        const MobileProduct* found = models().storeProducts.findProductByName(product);
        if (!found || found->id < 0) return;
        const char* kind = contains(product, "package_") ? "country_service_id=" : "popup_service_id=";
        facts.push_back(kind + toText(found->id));
    } else {
        const int balance = models().game.account.userBalance;
        facts.push_back("source=CloseDialog");
        facts.push_back("balance=" + toText(balance));
        facts.push_back("hasMoney=" + toText(balance > 0));
    }
    // The number of the enum, 9 or 10, goes to the service, so these values must stay. The facts
    // travel as one text, joined like "OSLanguage=en&OS=...&isMobile=true".
    rest().tell(RestCalls::SAVE_TRIGGER, {community.userID, toText(static_cast<int>(trigger))},
                bodyOf("MobileTrigger", {{"Trigger", join(facts, "&")}}));
}

}  // namespace tilvora
