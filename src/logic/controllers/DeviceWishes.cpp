/*
 * Turns wishes that a view sends as events into calls to the device: social network, mail, store,
 * adverts and picture picker. setView ties each event to its handler. Where the device answers at
 * once, the handler passes the result to explain, which shows a tooltip on false. Opened addresses
 * and picked pictures are answered later, through onMailOpened, onOpened and onPicture. Mail has
 * several ways to go, depending on whether there is a support address and a mail service.
 */
#include "logic/controllers/DeviceWishes.h"

#include "base/Coding.h"
#include "base/Device.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Markup.h"
#include "device/Outside.h"
#include "framework/Build.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/InboxEvents.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/interface/StoreEvents.h"
#include "logic/model/ModelContainer.h"
#include "logic/session/BasicSessionManager.h"
#include "logic/store/AdvertsManager.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

using enum CommunityUserRequest::Gift;
using enum CommunityUserRequest::Type;

SocialSession& social() {
    return BasicSessionManager::instance().social;
}

/// `isDone` is what the device has answered.
void explain(bool isDone) {
    if (!isDone) GeneralModel::instance().showWindow("tooltip", "UI_notAvailable");
}

/// Who writes to the support.
std::string writer() {
    const std::string& socialId = services().socialNetwork->userId();
    return CommunityManager::instance().userID + (socialId.empty() ? "" : " \\ " + socialId);
}

std::string oneOf(int pictures) {
    // Gives only the end of a file name, such as "2.png"; the caller puts the rest in front, as in
    // "Share_Daily_Bonus_2.png".
    return std::to_string(dice().whole(1, pictures)) + ".png";
}

/// An empty one when there is nothing to tell.
SocialNetwork::Post postOf(const GeneralViewEvent::Share& news) {
    if (news.eventName == "NEW_SKILL") {
        const int skill = toInt(news.eventValue);
        // A level outside 1 to 200 makes no post. Level 37 replaces [SKILL] in the text and picks
        // "2_shareSkill37.png".
        if (skill < 1 || skill > 200) return {};
        const std::string number = std::to_string(skill);
        return {replaceAll(text("UI_logic_share4"), "[SKILL]", number), "", "2_shareSkill" + number + ".png"};
    }
    if (news.eventName == "WINNER") {
        const unsigned category = models().game.room.catID;
        // These two categories have a picture named after the room; the others draw one of six
        // numbered pictures.
        const bool isSpecial = category == 8 || category == 14;
        return {text("UI_logic_share3"), "",
                isSpecial ? "2_winner_vip_" + PARAMETERS::instance().getRoomNameByCatId(category) + ".png"
                          : "2_winner" + oneOf(6)};
    }
    // With share_daily off, this falls through to the empty post at the end, like an unknown event
    // name.
    if (news.eventName == "DAILY_BONUS" && models().game.playerSettings.share_daily) {
        const std::string words = text("UI_logic_share2");
        return {words, words, "Share_Daily_Bonus_" + oneOf(3)};
    }
    return {};
}

}  // namespace

// A new kind of wish needs a line here, or its event reaches no handler of this class.
void DeviceWishes::setView(EventSource& view) {
    view.listen(GeneralViewEvent::SHARE_PWF, this, &DeviceWishes::onShareLink);
    view.listen(GeneralViewEvent::TYPE_UI_SHARE_EVENT, this, &DeviceWishes::onSharePost);
    view.listen(GeneralViewEvent::TYPE_UI_INVITE_FRIENDS, this, &DeviceWishes::onInviteFriends);
    view.listen(GeneralViewEvent::TYPE_UI_ASK_BOOSTERS, this, &DeviceWishes::onAskBoosters);
    view.listen(GeneralViewEvent::TYPE_UI_SEND_BOOSTERS, this, &DeviceWishes::onSendBoosters);
    view.listen(GeneralViewEvent::TYPE_UI_SEND_LOTTERY, this, &DeviceWishes::onSendLottery);
    view.listen(GeneralViewEvent::SEND_EMAIL, this, &DeviceWishes::onMail);
    view.listen(GeneralViewEvent::OPEN_APP_IN_STORE, this, &DeviceWishes::onStorePage);
    view.listen(GeneralViewEvent::TYPE_PURCHASE_ITEM, this, &DeviceWishes::onPurchase);
    view.listen(GeneralViewEvent::TYPE_UI_PLAY_REWARD_VIDEO, this, &DeviceWishes::onRewardedVideo);
    view.listen(GeneralViewEvent::TYPE_OPEN_CONSENT_FORM, this, &DeviceWishes::onConsent);
    view.listen(GeneralViewEvent::TYPE_UI_ADD_CAMERA_IMAGE, this, &DeviceWishes::onCamera);
}

// Friends.

void DeviceWishes::onShareLink(GeneralViewEvent::RoomLink& link) {
    _sharing.shareLink(link.channel);
}

void DeviceWishes::onSharePost(GeneralViewEvent::Share& news) {
    // Sent after each win and new level: to a guest there is nothing to explain.
    const SocialNetwork::Post post = postOf(news);
    // An empty text marks the post with nothing to tell. The tooltip can appear only after share
    // was really tried.
    if (services().socialNetwork->isLoggedIn() && !post.text.empty()) explain(services().socialNetwork->share(post));
}

void DeviceWishes::onInviteFriends() {
    // Counted before the network is asked, so invitations that it turns down are in the number
    // too.
    track("fbInviteFriends");
    explain(services().socialNetwork->inviteFriends());
}

void DeviceWishes::onAskBoosters() {
    // Asking and giving use the same request and differ only in requestType; rsvId names the gift.
    explain(social().sendRequest({.rsvId = BOOSTER, .requestType = ASKS}));
}

void DeviceWishes::onSendBoosters() {
    explain(social().sendRequest({.rsvId = BOOSTER, .requestType = GIVES}));
}

void DeviceWishes::onSendLottery() {
    explain(social().sendRequest({.rsvId = LOTTERY, .requestType = GIVES}));
}

// Other programs.

void DeviceWishes::onMail() {
    constexpr double READING = 2;  // seconds
    const std::string& address = configuration().supportMail;
    // Without an address neither the mail service nor a link could reach the support, so this is
    // checked first.
    if (address.empty()) return explain(false);
    if (services().mail->isAvailable()) {
        // The form opens 2 seconds after the tooltip is shown, which leaves the player time to
        // read it.
        time().restart(READING, this, &DeviceWishes::composeMail);
        return GeneralModel::instance().showWindow("tooltip", "UI_WriteByMail");
    }
    // The body is part of a link, so the spaces and the backslash from writer have to be
    // percent-encoded. Whether a program took the link is told to onMailOpened.
    outside().open("mailto:" + address + "?subject=Support&body=" + percentEncode("UserID:" + writer() + "  "),
                   {this, &DeviceWishes::onMailOpened});
}

/// Without the number of the device: it is a guest's name at the login.
void DeviceWishes::composeMail() {
    // The profile may not be loaded yet; the user type is then left out and the mail still goes
    // ahead.
    const auto& self = models().game.account.selfUser;
    const std::string user = writer() + (self ? std::string(" ") + self->userType() : "");
    const std::string machine =
        std::string(Build::OPERATING_SYSTEM) + " " + device().systemVersion + " - " + device().model;
    // The body is markup: user and device texts are escaped, or a "<" in a device name would be
    // read as a tag.
    services().mail->compose({configuration().supportMail, "Feedback | Support",
                              "<div><br/>----- DO NOT DELETE -----<br/>userID:" + escapeMarkup(user) +
                                  "<br/>Device:" + escapeMarkup(machine) + "<br/>App Version:" + Build::appVersion() +
                                  "<br/>------------------------------<br/></div>"});
}

/// Without a mail program the player takes the address along.
void DeviceWishes::onMailOpened(bool& isTaken) {
    if (isTaken) return;
    const std::string& address = configuration().supportMail;
    // The address is shown in any case, so the player can note it down when copying fails. The
    // hint about the clipboard is added only when it worked.
    const bool isCopied = outside().copy(address);
    GeneralModel::instance().showWindow("tooltip", address + (isCopied ? " (UI_CopiedToClipboard)" : ""));
}

void DeviceWishes::onStorePage() {
    open(configuration().storePage);
}

void DeviceWishes::open(const std::string& address) {
    // The outcome is not known here: onOpened gets it later and shows the tooltip if nothing took
    // the address.
    outside().open(address, {this, &DeviceWishes::onOpened});
}

void DeviceWishes::onOpened(bool& isTaken) {
    explain(isTaken);
}

// Store, adverts and camera.

void DeviceWishes::onPurchase(GeneralViewEvent::Purchase& wish) {
    explain(PurchasingManager::instance().purchaseProduct(wish.productId));
}

void DeviceWishes::onRewardedVideo() {
    // Read before the video is tried, and used only if it does not play: the message then tells a
    // service without a video at the moment from a device without adverts.
    const bool hasAdverts = services().adverts->isAvailable();
    if (!AdvertsManager::instance().playRewardVideo())
        GeneralModel::instance().showWindow("tooltip", hasAdverts ? "UI_reward_no_ads" : "UI_notAvailable");
}

void DeviceWishes::onConsent() {
    explain(AdvertsManager::instance().consent.ask());
}

void DeviceWishes::onCamera() {
    // Checked first, so the player reads at once that pictures cannot be picked here. Otherwise
    // the result arrives in onPicture.
    if (!outside().canPickPicture()) return explain(false);
    outside().pickPicture({this, &DeviceWishes::onPicture});
}

void DeviceWishes::onPicture(std::string& address) {
    // An empty address means that there is no picture: the listeners hear nothing and no tooltip
    // is shown.
    if (!address.empty()) GeneralModel::instance().send(GeneralModelEvent::CAMERA_ROLL_EVENT, {address});
}

}  // namespace tilvora
