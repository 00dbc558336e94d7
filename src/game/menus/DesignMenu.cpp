/*
 * A drop-down menu that leads to the choice of a colour or tile look and lets the player add or
 * remove a photo. Its size is known from the start, while its buttons are made only when the art
 * is ready. Whether the device can pick pictures is asked both when drawing and when making the
 * buttons, and the two answers must agree.
 */
#include "game/menus/DesignMenu.h"

#include "device/Outside.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/SettingsEvents.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {
constexpr const char* MENU = "designDropMenu_container";
}

DesignMenu::DesignMenu(TablePhoto& photo, Callback<TableDesign::Target> choose, Callback<> close)
    : _photo(photo),
      _choose(std::move(choose)),
      _close(std::move(close)),
      _scale(scaleToHeight(MENU, 0.55 * SizeManager::i().stageHeight)) {
    // The size comes from the scaled symbol, so it can be used before the art is ready.
    setName("designMenu");
    const Symbol menu = symbol(MENU).scale(_scale);
    _size = {menu.width(), menu.height()};
}

void DesignMenu::drawArt() {
    const Symbol menu = _art.add(MENU, MENU, _scale);
    // The art holds two grounds and one of them is always hidden: the short one if pictures can be
    // picked, otherwise the other along with the photo icons.
    std::vector<const char*> hidden = {"ground_short"};
    if (!outside().canPickPicture()) hidden = {"ground", "icon_area_camera", "icon_image_add", "icon_image_remove"};
    for (const char* part : hidden) menu.child(part).hide();
}

void DesignMenu::onArt(bool isReady) {
    if (!isReady) return;
    const NodePtr menu = _art.make(MENU);
    add(menu);
    makeButton(menu->child("icon_area_bg"), {this, &DesignMenu::onTarget, TableDesign::Ground});
    makeButton(menu->child("icon_area_rack"), {this, &DesignMenu::onTarget, TableDesign::Rack});
    makeButton(menu->child("icon_area_tile"), {this, &DesignMenu::onTarget, TableDesign::Tiles});
    // From here on _add and _remove are set. Without them showPhoto() must not run, so the
    // listener is added only after this check.
    if (!outside().canPickPicture()) return;
    makeButton(menu->child("icon_area_camera"), {this, &DesignMenu::onPhoto});
    _add = menu->child("icon_image_add");
    _remove = menu->child("icon_image_remove");
    // The signs take no touch themselves; the camera area is the button.
    for (const NodePtr& sign : {_add, _remove}) sign->setTouchable(false);
    _photo.listen(TablePhoto::CHANGED, this, &DesignMenu::showPhoto);
    // Sets the first state, as the listener only hears of later changes.
    showPhoto();
}

void DesignMenu::showPhoto() {
    _add->setVisible(!_photo.isShown());
    _remove->setVisible(_photo.isShown());
}

void DesignMenu::onPhoto() {
    if (!RoomTypesManager::instance().mobile().galleryImageActive)
        return WindowsManager::i().showNotice("gallery_coming_soon", {"UI_ComingSoon"});
    if (_photo.isShown()) {
        _photo.forget();
    } else {
        generalView().send(GeneralViewEvent::TYPE_UI_ADD_CAMERA_IMAGE);
    }
    _close();
}

}  // namespace tilvora
