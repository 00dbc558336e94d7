#include "game/seats/SeatFlag.h"

namespace tilvora {

SeatFlag::SeatFlag(const Node& seat) : _plain(seat.child("flag_mc")), _flag(std::make_shared<Image>()) {
    _flag->setPosition(_plain->boundsInParent().centre());
    _plain->parent()->add(_flag);
}

void SeatFlag::setCountry(const std::string& code) {
    if (code == _country) return;
    _country = code;
    _pictures.release();
    _flag->setTexture({});
    if (code.empty()) return;
    _pictures.load({.name = "flag",
                    .address = "flags/" + code + ".png",
                    .width = static_cast<int>(_plain->width()),
                    .height = static_cast<int>(_plain->height()),
                    .fills = true,
                    .corner = 0.1 * _plain->width()},
                   this, &SeatFlag::onPicture);
}

void SeatFlag::setVisible(bool isVisible) {
    _flag->setVisible(isVisible);
    _plain->setVisible(isVisible && !_flag->texture());
}

void SeatFlag::onPicture(const LoadedPicture& picture) {
    if (picture.failure != LoadedPicture::None) return;
    const Texture flag = Texture::of(picture.bitmap);
    _flag->setTexture(flag, {-flag.width() / 2.0, -flag.height() / 2.0, double(flag.width()), double(flag.height())});
    _plain->setVisible(false);
}

}  // namespace tilvora
