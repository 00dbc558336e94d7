#include "ui/pieces/Avatar.h"

#include "framework/PictureAddress.h"

namespace tilvora {

void Avatar::show(const std::string& avatarURL) {
    load(pictureAddress(avatarURL, static_cast<int>(width())));
}

}  // namespace tilvora
