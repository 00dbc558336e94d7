#include "game/windows/GameWindows.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "base/Time.h"
#include "device/Stage.h"
#include "device/Tween.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/windows/AlertWindow.h"
#include "game/windows/GeneralView.h"
#include "game/windows/LinkWays.h"
#include "logic/interface/FriendEvents.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {

constexpr std::string_view OVER_TABLE[] = {
    "WaitingForGameWindow", "staringGame",     "fullRoom",    "invalidSet",        "invalidInitial",
    "selfTimeOut",          "noCreditsWindow", "onReshuffle", "joinTableAgeError", "joinTableSkillError",
    "loadingRoom",          "autoModeOptions", "autoModeStop"};

/// What a set is, shown by two of them.
class InvalidSetWindow final : public AlertWindow {
public:
    using AlertWindow::AlertWindow;

protected:
    void build() override {
        AlertWindow::build();
        addHeader(text()->words());
        if (!TilesContainer::i().stock.art.isReady()) return;
        writeAlike({addExample({tileOf(1, 1), tileOf(1, 2), tileOf(1, 3), tileOf(1, 4)}, "UI_ExampleRun", 0),
                    addExample({tileOf(3, 7), tileOf(0, 7), tileOf(2, 7)}, "UI_ExampleGroup", 1)});
    }

private:
    /// Gives back its words.
    std::shared_ptr<Label> addExample(const std::vector<Tile>& tiles, const char* words, int row) {
        const Rect box = body();
        const double k = SizeManager::i().design_appScale();
        double x = std::round(box.x + 8 * k), y = 0, step = 0, height = 0;
        for (const Tile& tile : tiles) {
            const auto sprite = TilesContainer::i().stock.makeTile(tile);
            height = sprite->tileSize().height;
            const double gap = (art()->child("btn_ok")->boundsInParent().y - box.y - 2 * height) / 2.5;
            y = std::round(box.y + gap + row * (height + gap));
            sprite->setTouchable(false);
            sprite->setPosition({x, y});
            art()->add(sprite);
            step = sprite->tileSize().width + std::round(10 * k);
            x += step;
        }
        const double left = box.x + 4 * step + 45 * k;  // below each other
        const double above = 0.15 * height;             // and below the tiles, for two lines
        auto caption = Label::make({.width = box.right() - left,
                                    .height = height + 2 * above,
                                    .font = Font::REGULAR,
                                    .size = 68 * k,
                                    .shrinks = true},
                                   {words});
        caption->setPosition({std::round(left), std::round(y - above)});
        art()->add(caption);
        return caption;
    }
};

/// How many points a first meld needs.
class InvalidInitialWindow final : public AlertWindow {
public:
    using AlertWindow::AlertWindow;

protected:
    void build() override {
        AlertWindow::build();
        addHeader({"UI_WrongInitialTitle"});
        const Rect box = body();
        const double width = 0.8 * box.width;
        auto words = Label::make({.width = width,
                                  .height = 0.7 * box.height,
                                  .font = Font::REGULAR,
                                  .size = 72 * SizeManager::i().design_appScale(),
                                  .colour = 0xFFDCB5,
                                  .align = Align::Centre,
                                  .shrinks = true,
                                  .readsMarkup = true},
                                 {text()->words().key, {{"30", "+30", "COLOR='#FFFF66' FACE='MyMyriadProBold'"}}});
        words->setPosition({std::round(box.centre().x - width / 2), std::round(box.y + 0.1 * box.height)});
        art()->add(words);
    }
};

/// In what is left of their box beside a picture.
void writeBeside(TextField& words, double left) {
    const double right = words.boundsInParent().right();
    words.setX(std::round(left));
    words.setWidth(std::round(right - left));
}

/// The jester weeps, and the words stand beside him.
class PurchaseNotCompletedWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        const NodePtr jester = art()->child("quenla_cry");
        jester->setVisible(true);
        art()->child("alert_icon")->setVisible(false);
        art()->child("divider_line")->setVisible(false);
        const Rect beside = jester->boundsInParent();
        writeBeside(*text(), beside.right() + 0.2 * beside.width);
    }
};

/// While others are awaited, runs come to lie below the words, tile by tile.
class WaitingForPlayersWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        if (!TilesContainer::i().stock.art.isReady()) return;
        text()->setHeight(std::round(0.62 * text()->height()));
        art()->add(_run = std::make_shared<Node>());
        _run->setTouchable(false);
        layNext();
    }

private:
    void layNext() {
        constexpr int LENGTH = 4, COLOURS = 4;
        constexpr double PAUSE = 1;  // second; what moves all the time would cost the device too much
        const int place = _laid % (LENGTH + 1), run = _laid / (LENGTH + 1);
        ++_laid;
        time().after(PAUSE, this, &WaitingForPlayersWindow::layNext);
        if (place == LENGTH) return _run->clear();
        const auto tile = TilesContainer::i().stock.makeTile(tileOf(run % COLOURS, 1 + run % 10 + place));
        const Size size = tile->tileSize();
        tile->setPosition({std::round(text()->boundsInParent().centre().x + (place - LENGTH / 2.0) * size.width),
                           std::round(text()->boundsInParent().bottom())});
        tile->setAlpha(0);
        tween(tile, 0.05).to({.alpha = 1});
        _run->add(tile);
    }

    NodePtr _run;
    int _laid = 0;
};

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
        text()->setHeight(std::round(art()->child("via_sms")->boundsInParent().y - gap - text()->y()));
        text()->setWords({withTitle("UI_pwf_invite1", "UI_pwf_invite2"),
                          {{"[amount]", std::to_string(RoomTypesManager::instance().pwf_bonus)}}});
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
        for (const NodePtr& button : row) button->setX(button->x() + aside);
        closeRanks(row);
    }

private:
    static constexpr const char* INVITE = "share";  // the device's own way: it knows all others

    /// What the window is for has the largest button, and leaving a small one.
    void buildInvite() {
        constexpr double LARGER = 1.25, SMALLER = 0.75;
        if (canSendLinkBy(INVITE)) {
            addButton("btn_ok", Message::Button{.key = "UI_ChairInvite"},
                      {this, &WaitingForFriendsWindow::onShare, std::string(INVITE)});
            art()->child("btn_ok")->setScale(LARGER);
        }
        art()->child("btn_cancel")->setScale(SMALLER);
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
        writeBeside(*text(), friends->boundsInParent().centre().x);
    }
};

/// The seconds until the game, large, above the words.
class StartingGameWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        const Rect ground = art()->child("sss_raster_rec")->boundsInParent();
        const double k = SizeManager::i().design_appScale(), height = std::round(0.3947 * ground.height);
        put(countdown(), {.width = std::round(0.2142 * ground.width), .height = height, .size = 200 * k},
            ground.centre().y - 0.342 * ground.height);
        put(text(),
            {.width = std::round(0.857 * ground.width), .height = height, .size = 100 * k, .vertical = Vertical::Top},
            ground.centre().y + 0.0539 * ground.height);
    }

private:
    void put(const std::shared_ptr<TextField>& field, const TextStyle& wanted, double top) {
        TextStyle style = field->style();
        style.width = wanted.width;
        style.height = wanted.height;
        style.size = wanted.size;
        style.vertical = wanted.vertical;
        field->setStyle(style);
        const double middle = art()->child("sss_raster_rec")->boundsInParent().centre().x;
        field->setPosition({std::round(middle - wanted.width / 2), std::round(top)});
    }
};

template <class Kind>
std::shared_ptr<Window> make(Message message) {
    return std::make_shared<Kind>(std::move(message));
}

}  // namespace

std::shared_ptr<Window> makeWindow(Message message) {
    static const std::map<std::string_view, std::shared_ptr<Window> (*)(Message)> KINDS = {
        {"invalidSet", make<InvalidSetWindow>},
        {"invalidInitial", make<InvalidInitialWindow>},
        {"purchaseNotCompleted", make<PurchaseNotCompletedWindow>},
        {"WaitingForGameWindow", make<WaitingForPlayersWindow>},
        {"WaitingForGameWindowPWF", make<WaitingForFriendsWindow>},
        {"friendIsOnlinePWF", make<FriendIsOnlineWindow>},
        {"staringGame", make<StartingGameWindow>},
    };
    message.isOverTable = std::ranges::find(OVER_TABLE, message.name) != std::end(OVER_TABLE);
    const auto kind = KINDS.find(message.name);
    return kind == KINDS.end() ? Window::make(std::move(message)) : kind->second(std::move(message));
}

}  // namespace tilvora
