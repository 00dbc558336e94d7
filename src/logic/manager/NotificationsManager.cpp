/*
 * Shows notices after a delay and acts on pushed messages. A notice goes to the notification
 * service as a reminder, or waits here as an object with a timer of its own; cancelAll() empties
 * both places. Pushes come in through one handler, which reads the category from the payload and
 * then parts ways: an opened message prepares what the player wants to see and is passed on to the
 * community side, while one that has merely arrived can only bring an offer to home. init() has to
 * run before pushes are heard.
 */
#include "logic/manager/NotificationsManager.h"

#include <utility>

#include "base/Json.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/home/HomePopups.h"
#include "logic/home/OfferBanners.h"
#include "logic/interface/UiRoot.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

bool isOffer(const std::string& category) {
    return category == "AppNotifications_39" || category == "AppNotifications_40";
}

bool isHomeSeen() {
    return !ScreenState::isBG() && ScreenState::atHome();
}

}  // namespace

/// A notice and its time.
class NotificationsManager::Waiting : public Owner {
public:
    explicit Waiting(Notice notice) : _notice(std::move(notice)) { time().after(_notice.after, this, &Waiting::show); }
    int id() const { return _notice.id; }

private:
    void show() {
        track("LNoitf_notification_" + std::to_string(_notice.id));
        services().notifications->show(_notice.title, _notice.body);
        ui().playSound("bubble");  // few desktops have a sound for it, and the player may want none
    }

    Notice _notice;
};

NotificationsManager::NotificationsManager() : Single("NotificationsManager") {}
NotificationsManager::~NotificationsManager() = default;

void NotificationsManager::init() {
    cancelAll();
    if (services().notifications->isAvailable()) track("LNotification_ServiceStatus_AUTHORISED");
    services().pushes->start({this, &NotificationsManager::onPush});
}

void NotificationsManager::showLocalNotification(Notice notice) {
    if (notice.id < 0) {
        // Without an id a notice is not offered as a reminder and waits only in this process; the
        // first two get 100 and 101.
        notice.id = _nextId++;
    } else {
        // Dropped before the service is asked, so a second notice with id 3 replaces the first
        // even when no reminder can be set and it has to wait here.
        std::erase_if(_waiting, [&](const auto& other) { return other->id() == notice.id; });
        if (services().notifications->remind(notice.id, notice.after, notice.title, notice.body)) return;
    }
    _waiting.push_back(std::make_unique<Waiting>(std::move(notice)));
}

void NotificationsManager::cancelAll() {
    _waiting.clear();
    services().notifications->forgetReminders();
}

void NotificationsManager::onPush(Push& push) {
    const std::string kind = push.isOpened ? "selected" : "notification";
    track("PNotification_handler_" + kind);
    track("PNoitf_" + kind + "_");
    const std::optional<Json> payload = parseJson(push.payload);
    if (!payload) return (void)track("PNoitf_error2_");
    // One of the two forms is there, by the kind of the device.
    const auto read = [&](const char* field) {
        const std::string text = (*payload)["notification"][field].text();
        // An empty text counts as a missing one, so a blank field under "notification" still lets
        // the one under "aps" through.
        return text.empty() ? (*payload)["aps"][field].text() : text;
    };
    const std::string category = read("category");
    track("PNoitf_category_" + category + "_" + kind);
    if (push.isOpened) return onOpened(category, read("externalAppUserID"));
    // Away from home an offer that arrives is tracked, but not kept for later.
    if (!isOffer(category) || !isHomeSeen()) return;
    time().cancel(&Offers::getMobileOfferBanner);  // the offer that later questions are for is there
    PurchasingManager::instance().offers.getMobileOfferBanner(Offers::Wanted::AfterCanceledPayment);
}

/// The player has opened the notice.
void NotificationsManager::onOpened(const std::string& category, const std::string& user) {
    constexpr double HOME_STANDS = 1, IS_LOGGED_IN = 5;  // seconds
    if (isOffer(category)) OfferBanners::instance().setOffer_link_ForWhile();
    if (category == "AppNotifications_22" && isHomeSeen()) {
        time().restart(HOME_STANDS, &CommunityManager::instance().inbox, &Inbox::loadUserRequestList,
                       Inbox::AskedBy::Player);
    } else if (category == "AppNotifications_22") {
        // With home out of sight nothing is loaded; the wish stays as a flag for the popups.
        HomePopups::instance().isInboxWanted = true;
    }
    // Done for an opened message of whatever category, also when nothing above applied.
    time().after(IS_LOGGED_IN, this, &NotificationsManager::tellService, category, user);
}

void NotificationsManager::tellService(const std::string& category, const std::string& user) {
    CommunityManager::instance().registration.updatePushNotification(category, user);
}

}  // namespace tilvora
