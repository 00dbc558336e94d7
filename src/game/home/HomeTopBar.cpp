/*
 * Lays out and runs the bar at the top of home. drawArt spreads the parts of the symbol over the
 * screen's width; the constructor then looks up the same parts by name and gives them texts,
 * buttons and the player's picture. The bar's origin is its middle, so its left edge lies at minus
 * half its width. Presses go to the general view or, for the menu, to the owner's callback, and
 * the owner reports the menu's state back through setMenuOpen.
 */
#include "game/home/HomeTopBar.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "framework/SizeManager.h"
#include "game/windows/GeneralView.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/ArtButton.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr const char* SYMBOL = "obj_Top_Menu1";
constexpr double HEIGHT = 207;  // in the design

/// Between the outermost buttons and the edges. Long screens have round corners.
double margin() {
    // In screen pixels, so drawArt divides it by the symbol's scale. Up to a ratio of 1.8 it
    // follows the design's scale, beyond that it is a real length of 5 mm.
    const SizeManager& sizes = SizeManager::i();
    return sizes.device_W_H_rate() <= 1.8 ? 15 * sizes.design_appScale() : sizes.mmToPixels(5);
}

}  // namespace

void HomeTopBar::drawArt(ArtPiece& art) {
    const SizeManager& sizes = SizeManager::i();
    const double scale = scaleToHeight(SYMBOL, sizes.TOP_MENU_SCALE() * sizes.stageHeight);
    // Everything below is placed in the symbol's own units: a stage 2000 wide at scale 0.5 gives a
    // width of 4000, from -2000 to 2000.
    const double width = sizes.stageWidth / scale, gap = margin() / scale;
    Symbol bar = art.add(SYMBOL, SYMBOL, scale);
    for (const char* line : {"anchorMC", "top_bar_3", "stop_raster_right_yellow_line"}) stretch(bar.child(line), width);
    Symbol menu = bar.child("button_menu"), inbox = bar.child("button_inbox"), avatar = bar.child("avatar_mc");
    // The menu comes first because the inbox is placed from it. With width 1000, a menu 100 wide
    // and a gap of 20, the menu stands at 430 and the inbox at 310.
    menu.setX(std::round(width / 2 - menu.width() / 2 - gap));
    inbox.setX(std::round(menu.place().x - menu.width() - gap));
    avatar.setX(std::round(avatar.width() / 2 + gap - width / 2));
    // The login button takes the avatar's place, as showAvatar shows just one of the two.
    bar.child("stop_raster_button_fb").setX(avatar.place().x);
}

HomeTopBar::HomeTopBar(ArtPiece& art, Callback<> openMenu)
    : HomeBar(art, SYMBOL, HEIGHT), _openMenu(std::move(openMenu)) {
    writeTexts();
    const auto buy =
        write(part("buyLabelHolder"), "UI_home_buy", {.font = Font::FIGURES, .size = 120, .align = Align::Centre});
    addShadow(*buy);
    const auto store = addButton("stop_raster_button_buy", &GeneralView::onBuyClick);
    // The words become part of the button, so they are hidden together with it.
    store->addInPlace(buy);
    store->setVisible(services().purchases->isAvailable());
    if (!store->isVisible()) part("panel_credits")->setX(0);  // alone in the middle
    addButton("panel_credits", &GeneralView::onBuyClick);
    _inbox.emplace(addButton("button_inbox", &GeneralView::onInboxClick)->child("button_inbox"));
    // Made directly, since the press goes to a method of this bar and not to one of the general
    // view.
    _menu = makeButton(part("button_menu"), {this, &HomeTopBar::onMenu}, {.pressed = touched()});
    addAvatar();
}

void HomeTopBar::writeTexts() {
    const NodePtr coins = part("panel_credits"), player = part("obj_XP");
    _coin = coins->child("stop_raster_icon");
    _balance.emplace(coins, write(coins->child("creditsLabelHolder"), "", {.font = Font::FIGURES, .size = 64}));
    _skill = writeFigures(player->child("skillLabelHolder"),
                          {.font = Font::FIGURES, .size = 56, .colour = 0x9E0B0F, .align = Align::Centre});
    _percent = write(player->child("skillPercentLabelHolder"), "",
                     {.font = Font::FIGURES, .size = 64, .align = Align::Centre});
    addShadow(*_percent);
}

void HomeTopBar::addAvatar() {
    _avatar = addButton("avatar_mc", &GeneralView::showSelfUserInfo);
    _login =
        makeButton(part("stop_raster_button_fb"), {this, &HomeTopBar::onLogin}, {.costs = true, .pressed = touched()});
    // Hidden until the first showAvatar decides between it and the avatar.
    _login->setVisible(false);
    const NodePtr avatar = _avatar->child("avatar_mc"), area = avatar->child("avatar_area_mc");
    const Rect box = area->boundsInParent();
    // The rounding follows the size of the area: a box 72 wide gets corners of 14.
    _picture = std::make_shared<Avatar>(
        RemotePicture::Look{.size = {box.width, box.height}, .corner = 28.0 / 144 * box.width});
    _picture->setPosition({box.x, box.y});
    // Directly above the area, so that whatever the art has in front of it stays in front of the
    // picture.
    avatar->add(_picture, area->index() + 1);
}

void HomeTopBar::showSkill(int skill, int percent) {
    _skill->setText(std::to_string(skill));
    _percent->setWords(percentWords(percent));
    const NodePtr bar = part("obj_XP")->child("skill_progress_bar");
    // The bar is cut, not squeezed. At 40 percent a bar 250 wide shows its first 100. The clamp
    // leaves a sliver at 0 and keeps figures above 100 inside the bar, while the text gets the
    // figure as it is.
    Rect shown = bar->ownBounds();
    shown.width *= std::clamp(percent, 1, 100) / 100.0;
    bar->setClip(shown);
}

void HomeTopBar::showAvatar() {
    // Needs both a network that is available and a session that is not yet one of Facebook;
    // otherwise the avatar is shown.
    const bool canLogIn = services().socialNetwork->isAvailable() && !generalView().isFacebookSession();
    _login->setVisible(canLogIn);
    _avatar->setVisible(!canLogIn);
    const auto& self = models().game.account.selfUser;
    // The own user may be missing, so it is checked before its address is read.
    _picture->show(canLogIn || !self ? "" : self->avatarURL);
}

void HomeTopBar::onLogin() {
    playSound("Click2");
    generalView().connectClicked();
}

void HomeTopBar::onMenu() {
    playSound("Click2");
    _openMenu();
}

Rect HomeTopBar::menuButton() const {
    // Only the parent's matrix is applied, and the button's position is added by hand. This leaves
    // out the button's own scale, which changes while it is pressed; the drop menu is placed from
    // this box during such a press.
    const Rect box = _menu->ownBounds();
    return _menu->parent()->stageMatrix().apply(Rect{_menu->x() + box.x, _menu->y() + box.y, box.width, box.height});
}

void HomeTopBar::setMenuOpen(bool isOpen) {
    // Uses the same filter as a press; an empty filter takes the dimming away.
    _menu->setFilter(isOpen ? touched().filter : Filter());
}

}  // namespace tilvora
