#include "game/chat/Chat.h"

#include <cmath>

#include "base/Time.h"
#include "device/Fingertip.h"
#include "device/Shapes.h"
#include "device/Touches.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/windows/GeneralView.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/FriendEvents.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

namespace {

constexpr double PAUSE = 10;     // seconds after a line
constexpr double IMPATIENT = 6;  // after a tap on the grey icon
constexpr double AFTER_ACTIVATION = 4;

}  // namespace

void Chat::build(const NodePtr& row) {
    if (!RoomTypesManager::instance()._isEmojiActive) return;
    const NodePtr art = _art.make("player", {"stop_raster_chat_mc"})->child("stop_raster_chat_mc");
    const double width = art->width(), height = art->height();
    _icon = std::make_shared<Button>(
        Callback<>(this, &Chat::onChatIconTapped),
        ButtonOptions{.pressed = {.scale = 0.85}, .limited = {.filter = Filter().saturation(-0.7)}});
    _icon->setName("chatIcon");
    // It turns about its middle, and a finger meets it from the screen's corner on.
    const Point middle{-0.56 * width, std::round(0.2 * SizeManager::i().top.height + height / 2)};
    const auto reach = std::make_shared<ColourBox>(Size{1.9 * width, 1.8 * height}, Colour{0, 0});
    reach->setPosition({-1.9 * width - middle.x, -middle.y});
    _icon->add(reach);
    _icon->add(art);
    art->setPosition({-width / 2, -height / 2});
    _icon->setPosition(middle);
    row->add(_icon);
    emoji.loadSpecial();
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &Chat::onAppActivate);
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &Chat::closePanel);
    TilesContainer::i().bigTable.listen(BigTable::CHANGED, this, &Chat::onTableSize);
    GameManager::i().holder()->onTouch(this, &Chat::onTouch);
}

void Chat::release() {
    endStarted();
    if (_icon) _icon->destroy();
    _icon = nullptr;
    closePanel();
}

/// The next one is built anew, in the language and with the favourites of then.
void Chat::closePanel() {
    if (_panel) _panel->destroy();
    _panel = nullptr;
}

void Chat::enableChatIcon() {
    time().cancel(this, &Chat::enableChatIcon);
    if (!_icon) return;
    _icon->setLook(Button::Enabled);
    _icon->setAlpha(1);
}

void Chat::disableChatIcon() {
    if (!_icon) return;
    _icon->setLook(Button::Limited);
    _icon->setAlpha(0.55);
}

void Chat::onChatIconTapped() {
    if (_icon->look() == Button::Enabled) return showChatPanel();
    time().after(IMPATIENT, this, &Chat::enableChatIcon);
}

void Chat::showChatPanel() {
    if (_panel) {
        _panel->togglePanel();
        return;
    }
    _panel = std::make_shared<ChatPanel>(emoji, Callback<std::string>(this, &Chat::say));
    GameManager::i().windowsHolder->add(_panel);
}

void Chat::say(std::string& line) {
    disableChatIcon();
    generalView().send(GeneralViewEvent::TYPE_UI_SEND_CHAT, {line});
    time().restart(PAUSE, this, &Chat::enableChatIcon);
}

void Chat::onAppActivate() {
    time().after(AFTER_ACTIVATION, this, &Chat::enableChatIcon);
}

bool Chat::isInUse() const {
    return isPanelOpen() && _panel->isTouchable();
}

/// The enlarged table needs all the room. "Get tile" comes where the lines were: a finger on its way to one is not to
/// end the turn that begins.
void Chat::onTableSize(BigTable::Changed& table) {
    constexpr double NOTICED = 0.5;  // seconds; the panel has gone, and the buttons have come
    if (!table.isBig || !isInUse()) return;
    touch().changed(*_panel, NOTICED);
    _panel->close();
}

/// A player who touches something else plays on: the panel closes, since it lies over the buttons. A hand that only
/// rests beside it closes it when it is lifted.
void Chat::onTouch(const Touch& touch) {
    const bool isMeant = touch.began() ? isHandy(touch.target) : touch.ended();
    if (isMeant && isInUse() && !touch.isOn("chatPanel") && !touch.isOn("chatIcon")) _panel->close();
}

}  // namespace tilvora
