/*
 * Fills the window through which a player invites friends, and starts the way that is tapped.
 * build writes the texts according to the bonus, and addWays shows the ways that can be used at
 * present. The friend finder of the social network is handled by itself, while the other ways send
 * the table's link.
 */
#include "game/friends/InviteWindow.h"

#include <vector>

#include "base/Loose.h"
#include "framework/RoomTypesManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/LinkWays.h"
#include "logic/interface/FriendEvents.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {

const std::string FRIEND_FINDER = "facebook";  // of the social network; a guest is first asked to connect

bool hasLink() {
    return !RoomTypesManager::instance().pwf_shareURL.empty();
}

}  // namespace

InviteWindow::InviteWindow() : HomeOffer("inviteWindow", {{"obj_Popup_InviteFriend_Window", "window"}}, {}) {
    generalView().sendAnalytics("inviteWindow_open");
}

bool InviteWindow::canInvite() {
    // One of the two is enough, as each brings at least a possible way to invite.
    return generalView().canReachFriends() || hasLink();
}

void InviteWindow::build() {
    write("titleLabelHolder", {"UI_Invite_Title1"}, {.font = Font::BUTTONS, .size = 110});
    const int coins = RoomTypesManager::instance().pwf_bonus;
    art()->child("coins")->setVisible(coins > 0);
    // With a bonus of 500 the first text names 500 in its own colour, and the second stands below
    // in small letters. Without a bonus the second text takes the first one's place at full size,
    // and the coins are hidden.
    if (coins > 0) {
        write("content_1_labelHolder", {"UI_spreadWord", {{"[amount]", toText(coins), "COLOR='#FFF568'"}}},
              {.size = 96});
        write("content_2_labelHolder", {"UI_pwf_beatBonus"}, {.size = 50});
    } else {
        write("content_1_labelHolder", {"UI_pwf_beatBonus"}, {.size = 96});
    }
    addWays();
    makeButton(art()->child("button_close"), {this, &InviteWindow::close}, {.acts = ButtonOptions::AtOnce});
    HomeOffer::build();
}

void InviteWindow::write(const char* holder, const Label::Words& words, TextStyle style) {
    constexpr double DESIGN = 1260;
    style.align = Align::Centre;
    Label::over(art()->child(holder), words, style, *art(), DESIGN);
}

/// Those that lead somewhere stand side by side in the middle.
void InviteWindow::addWays() {
    std::vector<NodePtr> row;
    for (const std::string name : {"facebook", "whatsapp", "email", "sms", "share", "twitter"}) {
        // The drawing needs a part for each name here, such as "via_sms", since the child is used
        // without a check.
        const NodePtr way = art()->child("via_" + name);
        way->setVisible(name == FRIEND_FINDER ? generalView().canReachFriends() : canSendLinkBy(name));
        // Hidden ways become buttons and join the row too. The name is bound to the callback, so
        // one handler serves all six.
        row.push_back(makeButton(way, {this, &InviteWindow::onWay, name}, {.acts = ButtonOptions::AtOnce}));
    }
    closeRanks(row);
}

void InviteWindow::onWay(const std::string& name) {
    // A way that sends the link leaves the window open, so another can be tapped after it; the
    // friend finder closes the window before it starts.
    if (name != FRIEND_FINDER) return generalView().send(GeneralViewEvent::SHARE_PWF, {name});
    generalView().sendAnalytics("pwf_share_facebook");
    close();
    generalView().inviteFriends();
}

}  // namespace tilvora
