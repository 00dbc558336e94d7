/*
 * Describes a picture by a shared region, which holds its size and either its pixels or a function
 * that paints them again.
 */
#include "device/Texture.h"

#include "device/render/Pages.h"

namespace tilvora {

Texture Texture::of(Bitmap bitmap) {
    const auto region = std::make_shared<Region>();
    region->width = bitmap.width;
    region->height = bitmap.height;
    region->kept = std::move(bitmap);
    return Texture(region);
}

Texture Texture::of(const Bitmap& bitmap, std::function<Bitmap()> paint) {
    const auto region = std::make_shared<Region>();
    region->width = bitmap.width;
    region->height = bitmap.height;
    region->paint = std::move(paint);
    Texture texture(region);
    // The region does not keep this bitmap, so it is put now; without pages only the size and
    // paint remain.
    if (Pages::exists()) Pages::current().put(texture, bitmap);
    return texture;
}

int Texture::width() const {
    return _region ? _region->width : 0;
}

int Texture::height() const {
    return _region ? _region->height : 0;
}

}  // namespace tilvora
