/*
 * Builds a column of touchable words from a fixed table for each kind of screen, and carries out
 * the one that is touched. The constructor settles the size by measuring text, so the list can be
 * placed before its art is there. Coming on stage prepares the art, and onArt then adds the
 * ground, the lines and the words. A touch hides the list, tells the owner through its callback,
 * and only then acts.
 */
#include "game/menus/DropMenu.h"

#include <cmath>

#include "device/Shapes.h"
#include "framework/SizeManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "game/table/AutoModePanel.h"
#include "game/windows/GeneralView.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Motion.h"

namespace tilvora {

// `name` goes to the button, `key` to its Label and `label` to the analytics; an empty `label`
// reports nothing.
struct DropMenu::Item {
    const char *name, *key, *label;
    void (*act)();
};

// A lambda without captures converts to a plain function pointer, so the tables below can be
// constexpr. The view is looked up at the touch, not when the table is built.
template <auto WISH>
static constexpr auto wish = [] { (generalView().*WISH)(); };

std::span<const DropMenu::Item> DropMenu::items(Of screen) {
    static constexpr Item HOME[] = {
        {"settings", "UI_Menu_settings", "DropMenu_settings", wish<&GeneralView::showSettings>},
        {"inbox", "UI_Menu_inbox", "DropMenu_inbox", wish<&GeneralView::onInboxClick>},
        {"tutorial", "UI_Menu_tutorial", "DropMenu_tutorial", wish<&GeneralView::showTutorial>},
        {"feedback", "UI_Menu_feedback", "DropMenu_email", wish<&GeneralView::sendSupportMail>}};
    static constexpr Item TABLE[] = {
        {"settings", "UI_Menu_settings", "DropMenu_settings", wish<&GeneralView::showSettings>},
        {"reload", "UI_Menu_reload", "DropMenu_reload", wish<&GeneralView::reload>},
        {"leave_room", "UI_Menu_leave_room", "", wish<&GeneralView::leaveRoom>}};
    static constexpr Item GAME[] = {
        {"auto_mode", "UI_Menu_start_auto_mode", "", [] { AutoModePanel::i().showAutoModeOptions(); }},
        TABLE[0],
        TABLE[1],
        TABLE[2]};
    static constexpr Item PLAYED[] = {
        {"auto_mode", "UI_Menu_auto_mode", "", [] { AutoModePanel::i().showStopPopup(); }},
        TABLE[0],
        TABLE[1],
        TABLE[2]};
    if (screen == Of::Table) return TABLE;
    if (screen == Of::Game) return GAME;
    if (screen == Of::PlayedGame) return PLAYED;
    const bool canWrite = !configuration().supportMail.empty();
    // The mail item has to stay last: without an address the span is cut from its end, from 4
    // items to 3, and the other indices keep their meaning.
    return std::span(HOME).first(std::size(HOME) - (canWrite ? 0 : 1));
}

DropMenu::DropMenu(Of screen, Callback<> whenClosed) : _screen(screen), _whenClosed(std::move(whenClosed)) {
    setName("dropMenu");
    // As wide in every language: longer words shrink.
    const SizeManager& sizes = SizeManager::i();
    const Size widest =
        measure("Quitter la salle", {.font = fontFor(Font::FIGURES), .size = std::floor(73 * sizes.design_appScale())});
    _itemSize = {1.5 * widest.width, 0.76 * sizes.TOP_MENU_SCALE() * sizes.stageHeight};
}

double DropMenu::menu_height() const {
    return _itemSize.height * static_cast<double>(items(_screen).size());
}

void DropMenu::drawArt() {
    drawGround(_art, {menu_width(), menu_height()});
}

void DropMenu::drawGround(ArtPiece& art, Size size) {
    const double k = SizeManager::i().design_appScale();
    // The art is added at scale k, so its inside is sized in unscaled units: a width of 300 at k =
    // 0.5 asks for 600 here.
    Symbol inner = art.add("obj_Drop_Down_Menu", GROUND, k).child("stop_raster_bg");
    inner.setWidth(std::floor(size.width / k));
    inner.setHeight(std::floor(size.height / k));
}

void DropMenu::onArt(bool isReady) {
    if (!isReady) return;
    add(_art.make(GROUND));
    const double k = SizeManager::i().design_appScale();
    for (size_t i = 0; i < items(_screen).size(); ++i) {
        const Item& item = items(_screen)[i];
        const double y = static_cast<double>(i) * _itemSize.height;
        if (i > 0) add(separator(_itemSize, y));
        const auto words = Label::make({.width = _itemSize.width,
                                        .height = _itemSize.height,
                                        .font = Font::FIGURES,
                                        .size = std::floor(60 * k),
                                        .align = Align::Centre,
                                        .shrinks = true},
                                       {item.key});
        // The button keeps only the index; onItem looks it up in the same table, so the order here
        // and there must agree.
        const auto button = makeTouchArea(_itemSize, {this, &DropMenu::onItem, i});
        button->setName(item.name);
        button->setY(std::round(y));
        button->add(words);
        add(button);
    }
}

/// It comes out of nothing on the left.
NodePtr DropMenu::separator(Size item, double y) {
    // Both are white and differ only in opacity, so the line fades without changing its hue.
    const Colour clear{0xFFFFFF, 0}, white{0xFFFFFF};
    const auto line = std::make_shared<ColourBox>(Size{0.8 * item.width, std::round(0.03 * item.height)},
                                                  Painter::Corners{clear, white, clear, clear});
    line->setTouchable(false);
    line->setPosition({std::round(0.1 * item.width), std::round(y)});
    return line;
}

// The list closes before the action runs, as the action may leave the room or reload. `item` lies
// in a static table and stays valid whatever closing does to this menu.
void DropMenu::onItem(size_t index) {
    const Item& item = items(_screen)[index];
    if (*item.label) generalView().sendAnalytics(item.label);
    showDropMenu(false);
    item.act();
}

// Only a real change gets past the first line, so `_whenClosed` is called once per closing.
// Visibility is set before that call, so an owner who hides the menu again changes nothing.
void DropMenu::showDropMenu(bool isShown) {
    if (isShown == isVisible()) return;
    setVisible(isShown);
    if (!isShown) return _whenClosed();
    unfold(shared_from_this());
}

}  // namespace tilvora
