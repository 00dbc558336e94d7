/*
 * Builds a text with the link to the player's room and tries ways to send it, from the most
 * specific to the most general. The mail service or an address for the channel comes first, then
 * the device's own sharing, and at last the clipboard. The text and channel are kept in members,
 * because onOpened needs them when it learns whether the address was taken.
 */
#include "logic/controllers/LinkSharing.h"

#include "base/Coding.h"
#include "base/Services.h"
#include "device/Markup.h"
#include "device/Outside.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

void LinkSharing::shareLink(const std::string& channel) {
    track("pwf_share_" + channel);
    const std::string& link = RoomTypesManager::instance().pwf_shareURL;
    if (link.empty()) return GeneralModel::instance().showWindow("tooltip", "UI_notAvailable");
    _channel = channel;
    _text = text("UI_pwf_link0") + link + CommunityManager::instance().userID;
    // Without a mail service "email" goes on to the mailto address below.
    if (channel == "email" && services().mail->isAvailable()) {
        track("pwf_shareCase_2");
        return services().mail->compose({.subject = text("UI_pwf_link1"), .html = escapeMarkup(_text)});
    }
    const Configuration& settings = configuration();
    const struct {
        std::string_view channel;
        std::string address;  // the text follows
    } ways[] = {
        {"email", "mailto:?subject=" + percentEncode(text("UI_pwf_link1")) + "&body="},
        {"sms", "sms:?body="},
        {"whatsapp", settings.messageLink.empty() ? "" : settings.messageLink + "?text="},
        {"twitter", settings.postLink.empty() ? "" : settings.postLink + "?text="},
    };
    for (const auto& way : ways) {
        // A channel without an address, such as "whatsapp" with an empty messageLink, drops out of
        // the loop and is shared like an unknown one.
        if (way.channel != channel || way.address.empty()) continue;
        return outside().open(way.address + percentEncode(_text), {this, &LinkSharing::onOpened});
    }
    shareAnyhow();
}

void LinkSharing::onOpened(bool& isTaken) {
    // "email" and "twitter" have fixed numbers. "sms" gives 5 if the address was taken and 6 if
    // not, and "whatsapp" is not tracked here.
    const char* number = _channel == "email" ? "1" : _channel == "twitter" ? "4" : isTaken ? "5" : "6";
    if (_channel != "whatsapp") track(std::string("pwf_shareCase_") + number);
    if (!isTaken) shareAnyhow();
}

void LinkSharing::shareAnyhow() {
    if (services().sharing->isAvailable()) {
        track("pwf_shareCase_8");
        return services().sharing->share(_text);
    }
    track("pwf_share_err9");
    // What was copied the player can paste.
    const bool isCopied = outside().copy(_text);
    GeneralModel::instance().showWindow("tooltip", isCopied ? _text + " (UI_CopiedToClipboard)" : "UI_notAvailable");
}

}  // namespace tilvora
