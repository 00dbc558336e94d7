/*
 * Loads the flag of a country and shows it centred on the art's own flag, which is hidden and only
 * gives place and size. setCountry removes the old flag at once; onPicture sets the new one when
 * it comes, and after a failure the place stays empty.
 */
#include "game/seats/SeatFlag.h"

namespace tilvora {

SeatFlag::SeatFlag(const Node& seat) : _place(seat.child("flag_mc")), _flag(std::make_shared<Image>()) {
    _flag->setPosition(_place->boundsInParent().centre());
    _place->parent()->add(_flag);
    _place->setVisible(false);
}

void SeatFlag::setCountry(const std::string& code) {
    if (code == _country) return;
    _country = code;
    _pictures.release();
    _flag->setTexture({});
    if (code.empty()) return;
    _pictures.load({.name = "flag",
                    .address = "flags/" + code + ".png",
                    .width = static_cast<int>(_place->width()),
                    .height = static_cast<int>(_place->height()),
                    .fills = true,
                    .corner = 0.1 * _place->width()},
                   this, &SeatFlag::onPicture);
}

void SeatFlag::onPicture(const LoadedPicture& picture) {
    if (picture.failure != LoadedPicture::None) return;
    const Texture flag = Texture::of(picture.bitmap);
    // The image's origin is the middle of the place: a flag 48 wide reaches from -24 to 24.
    _flag->setTexture(flag, {-flag.width() / 2.0, -flag.height() / 2.0, double(flag.width()), double(flag.height())});
}

}  // namespace tilvora
