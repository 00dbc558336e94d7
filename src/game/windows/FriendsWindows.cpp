#include "game/windows/FriendsWindows.h"

#include <cmath>
#include <vector>

#include "base/Loose.h"
#include "device/Stage.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/LinkWays.h"
#include "logic/interface/FriendEvents.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {

/// Gives the window the colour of a table with friends, and their picture. They stand in the left half of its box.
NodePtr addFriends(const Node& art) {
    art.child("sss_raster_rec")->setFilter(Filter().saturation(0.24).hue(0.294));
    NodePtr friends = art.child("pwf_icon");
    friends->setVisible(true);
    return friends;
}

/// Friends are called by whatever the device has for it; the window stays until one comes.
class WaitingForFriendsWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        const NodePtr friends = addFriends(*art());
        const double width = 0.55 * art()->child("sss_raster_rec")->boundsInParent().width;
        text()->setWidth(std::round(width));
        text()->setX(std::round(friends->boundsInParent().centre().x));
        const double gap = 20 * SizeManager::i().design_appScale();
        text()->setHeight(std::round(art()->child("via_sms")->boundsInParent().y - 2 * gap - text()->y()));
        const int coins = RoomTypesManager::instance().pwf_bonus;
        text()->setWords({withTitle("UI_pwf_invite1", coins > 0 ? "UI_pwf_invite2" : "UI_pwf_beatBonus"),
                          {{"[amount]", toText(coins)}}});
        buildInvite();
        buildCountdown();
        if (message().cancel && message().cancel->key.empty())
            stage().root()->onTouch(this, &WaitingForFriendsWindow::onTouched);
        std::vector<NodePtr> row;
        for (const std::string channel : {"whatsapp", "email", "sms", "share", "twitter"}) {
            const NodePtr clip = art()->child("via_" + channel);
            clip->setVisible(channel != INVITE && canSendLinkBy(channel));
            row.push_back(makeButton(clip, {this, &WaitingForFriendsWindow::onShare, channel}));
        }
        const double aside = text()->boundsInParent().centre().x - row.at(2)->x();  // below the words
        for (const NodePtr& button : row) button->setPosition({button->x() + aside, button->y() - gap});
        closeRanks(row);
    }

private:
    static constexpr const char* INVITE = "share";  // the device's own way: it knows all others

    /// What the window is for has the largest button, and leaving a small one. Both keep their distance from its sides.
    void buildInvite() {
        constexpr double CHANGE = 0.25;
        const NodePtr leave = art()->child("btn_cancel");
        leave->setX(leave->x() - CHANGE / 2 * leave->width());
        leave->setScale(1 - CHANGE);
        if (!canSendLinkBy(INVITE)) return;
        addButton("btn_ok", Message::Button{.key = "UI_ChairInvite"},
                  {this, &WaitingForFriendsWindow::onShare, std::string(INVITE)});
        const NodePtr invite = art()->child("btn_ok");
        invite->setX(invite->x() - CHANGE / 2 * invite->width());
        invite->setScale(1 + CHANGE);
    }
    /// Small, on the lower edge: it only tells how long friends have been waited for.
    void buildCountdown() {
        if (!countdown()) return;
        const Rect ground = art()->child("sss_raster_rec")->boundsInParent();
        TextStyle style = countdown()->style();
        style.size = 40 * SizeManager::i().design_appScale();
        style.height = std::round(1.3 * style.size);
        style.colour = 0xCCCCCC;
        countdown()->setStyle(style);
        const double left = art()->child("btn_cancel")->boundsInParent().right();
        const double right = art()->child("btn_ok")->boundsInParent().x;
        countdown()->setPosition({std::round((left + right - countdown()->width()) / 2),
                                  std::round(ground.bottom() - 0.09 * ground.height - style.height)});
    }
    /// Over a running game it closes at a touch outside.
    void onTouched(const Touch& touch) {
        if (touch.began() && !touch.isOn(name())) close();
    }
    void onShare(const std::string& channel) { generalView().send(GeneralViewEvent::SHARE_PWF, {channel}); }
};

class FriendIsOnlineWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        const NodePtr friends = addFriends(*art());
        friends->setAlpha(0.15);
        writeBeside(friends->boundsInParent().centre().x);
    }
};

}  // namespace

std::shared_ptr<Window> makeWaitingForFriends(Message message) {
    return std::make_shared<WaitingForFriendsWindow>(std::move(message));
}

std::shared_ptr<Window> makeFriendIsOnline(Message message) {
    return std::make_shared<FriendIsOnlineWindow>(std::move(message));
}

}  // namespace tilvora
