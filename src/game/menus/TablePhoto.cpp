/*
 * Lays a picture of the player's choice under the table and keeps its address in the cache for
 * later games. A fresh pick and a remembered address both go through read(), which prepares the
 * bitmap in the background and hands it to onRead(). There the address is compared with _wanted,
 * so a later pick, leave() or forget() makes an older result void.
 */
#include "game/menus/TablePhoto.h"

#include <algorithm>
#include <cmath>

#include "base/Background.h"
#include "base/Time.h"
#include "device/Filter.h"
#include "device/Picture.h"
#include "device/PictureDialog.h"
#include "framework/GeneralCachManager.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/layers/GameManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

namespace {

constexpr const char* ADDRESS = "gameDesign_cameraAssetUrl";
constexpr double AFTER_GAME = 3;  // seconds; the table and its tiles come first
constexpr double HEIGHT = 0.785;  // of the stage's: the rack hides the rest

/// Opaque, with its colours changed.
Bitmap toned(Bitmap bitmap, const Filter::ColourMatrix& colours) {
    for (uint32_t& pixel : bitmap.pixels) {
        const float own[] = {static_cast<float>(pixel & 255), static_cast<float>(pixel >> 8 & 255),
                             static_cast<float>(pixel >> 16 & 255)};
        uint32_t changed = 0xFF000000;
        // A row has five factors: three for the colour bytes, lowest first, one for opacity, taken
        // as full, and one that is added. A sum of 300 is held at 255; unclamped it would spill
        // into the next byte.
        for (size_t part = 0; part < 3; ++part) {
            const float* row = &colours[5 * part];
            const float value = row[0] * own[0] + row[1] * own[1] + row[2] * own[2] + 255 * (row[3] + row[4]);
            changed |= static_cast<uint32_t>(std::clamp(value, 0.0f, 255.0f)) << (8 * part);
        }
        pixel = changed;
    }
    return bitmap;
}

/// The part of the photo that suits a table best lies a little right of its middle and above it.
Bitmap forTable(const Bitmap& photo, int width, int height) {
    if (photo.isEmpty()) return {};
    const double scale = std::max(static_cast<double>(width) / photo.width, static_cast<double>(height) / photo.height);
    // A 4000 x 3000 photo for 1000 x 600 gets the scale 0.25, becomes 1000 x 750 and loses 60 rows
    // above and 90 below. The max() helps where rounding down would leave the picture a pixel too
    // small for the part.
    const int wide = std::max(width, static_cast<int>(scale * photo.width)),
              high = std::max(height, static_cast<int>(scale * photo.height));
    const Rect part{std::floor(0.65 * (wide - width)), std::floor(0.4 * (high - height)), static_cast<double>(width),
                    static_cast<double>(height)};
    // White goes under it first, because toned() ignores transparency and makes every pixel
    // opaque.
    return toned(onWhite(cropped(scaled(photo, wide, high), part)),
                 Filter().saturation(-0.6).contrast(-0.2).brightness(0.1).colours);
}

}  // namespace

TablePhoto::TablePhoto() {
    GeneralModel::instance().listen(GeneralModelEvent::CAMERA_ROLL_EVENT, this, &TablePhoto::onPicked);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &TablePhoto::leave);
}

void TablePhoto::comeBackSoon() {
    time().restart(AFTER_GAME, this, &TablePhoto::comeBack);
}

void TablePhoto::comeBack() {
    const std::string address = GeneralCachManager::instance().getStringValueByKey(ADDRESS).value_or("");
    // _wanted is also set while a photo is still being read, so the remembered one can't displace
    // a new pick.
    if (!address.empty() && _wanted.empty()) read(address);
}

void TablePhoto::read(const std::string& address) {
    _wanted = address;
    const auto width = static_cast<int>(SizeManager::i().stageWidth),
               height = static_cast<int>(HEIGHT * SizeManager::i().stageHeight);
    inBackground([=] { return Read{address, forTable(pictureIn(address), width, height)}; }, this, &TablePhoto::onRead);
}

void TablePhoto::onRead(Read& read) {
    if (read.address != _wanted) return;
    if (!read.bitmap.isEmpty()) {
        GeneralCachManager::instance().setValue(read.address, ADDRESS);
        if (ScreenState::inGame()) return show(read);
        return _wanted.clear();  // the game ended while the player chose: the next table has it
    }
    WindowsManager::i().showToast("photoProblem", {"UI_game_design_photoProblem"});
    const std::string kept = GeneralCachManager::instance().getStringValueByKey(ADDRESS).value_or("");
    // A photo that is shown stays, and _wanted goes back to its address. With none shown the
    // address is forgotten, so comeBack() doesn't try it again with the next game.
    _wanted = isShown() ? kept : "";
    if (!isShown()) GeneralCachManager::instance().setValue("", ADDRESS);
}

void TablePhoto::show(Read& read) {
    generalView().sendAnalytics("design_replaceImage");
    if (_photo) _photo->destroy();
    // Read before the bitmap is moved into the texture.
    _edge = pixel(read.bitmap, 1, read.bitmap.height - 1).rgb;
    _photo = std::make_shared<Image>(Texture::of(std::move(read.bitmap)));
    _photo->setName("personal_image");
    _photo->setTouchable(false);
    GameManager::i().backHolder->add(_photo);
    send(CHANGED);
}

void TablePhoto::hide() {
    if (!_photo) return;
    _photo->destroy();
    _photo.reset();
    send(CHANGED);
}

// The remembered address stays, unlike in forget(), so comeBackSoon() can bring the photo back.
void TablePhoto::leave() {
    time().cancel(this, &TablePhoto::comeBack);
    _wanted.clear();
    hide();
}

void TablePhoto::forget() {
    GeneralCachManager::instance().setValue("", ADDRESS);
    _wanted.clear();
    hide();
}

}  // namespace tilvora
