#include "game/menus/DesignMenu.h"

#include "base/Loose.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/layers/WindowsManager.h"
#include "game/screens/GeneralView.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {
constexpr const char* MENU = "designDropMenu_container";
}

DesignMenu::DesignMenu(Callback<TableDesign::Target> choose)
    : _choose(std::move(choose)), _scale(scaleToHeight(MENU, 0.55 * SizeManager::i().stageHeight)) {
    setName("designMenu");
    const Symbol menu = symbol(MENU).scale(_scale);
    _size = {menu.width(), menu.height()};
}

void DesignMenu::drawArt() {
    _art.add(MENU, MENU, _scale).child("icon_image_remove").hide();  // there is no photo yet
}

void DesignMenu::onArt(bool isReady) {
    if (!isReady) return;
    const NodePtr menu = _art.make(MENU);
    add(menu);
    makeButton(menu->child("icon_area_bg"), {this, &DesignMenu::onTarget, TableDesign::Ground});
    makeButton(menu->child("icon_area_rack"), {this, &DesignMenu::onTarget, TableDesign::Rack});
    makeButton(menu->child("icon_area_tile"), {this, &DesignMenu::onTarget, TableDesign::Tiles});
    makeButton(menu->child("icon_area_camera"), {this, &DesignMenu::onPhoto});
    menu->child("icon_image_add")->setTouchable(false);
}

void DesignMenu::onPhoto() {
    if (toFlag(RoomTypesManager::instance().getGeneralMobileParam("galleryImageActive")))
        return generalView().send(GeneralViewEvent::TYPE_UI_ADD_CAMERA_IMAGE);
    WindowsManager::i().showToast("gallery_coming_soon", {"UI_ComingSoon"});
}

}  // namespace tilvora
