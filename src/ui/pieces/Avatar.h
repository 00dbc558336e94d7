#pragma once

#include "ui/pieces/RemotePicture.h"

namespace tilvora {

/// A player's picture. Until it has come, and when there is none, the placeholder stands there.
///
///     auto avatar = std::make_shared<Avatar>(RemotePicture::Look{.size = {p, p}, .corner = 24 * k},
///     art.make("guest")); avatar->show(player.avatarURL);
class Avatar final : public RemotePicture {
public:
    using RemotePicture::RemotePicture;

    /// Shows the picture at an address as the player's record has it, see `pictureAddress`.
    void show(const std::string& avatarURL);
};

}  // namespace tilvora
