#pragma once

#include <string>

#include "base/Callback.h"
#include "device/Image.h"
#include "device/PictureQueue.h"

namespace tilvora {

/// A picture from the network in a box of its own: a player's photo, an offer. It fills the box, cut at the longer
/// side. Until it has come, and when it does not, something else stands there: one of an earlier day, or the
/// placeholder.
///
///     auto photo = std::make_shared<RemotePicture>(RemotePicture::Look{.size = {p, p}, .corner = 12 * k}, guest);
///     photo->load(player.avatarURL);
///
/// Only http and https are asked; what is too large, no picture or too late counts as not there.
class RemotePicture : public Node {
public:
    struct Look {
        Size size;
        double corner = 0;         // its radius
        double secondsLimit = 15;  // then it is given up, unless an older one stands there
    };
    explicit RemotePicture(const Look& look, const NodePtr& placeholder = nullptr);

    /// "" shows the placeholder again.
    void load(const std::string& address);
    bool hasCome() const { return _image->isVisible(); }
    /// Once for each address: `void onPhoto(bool hasCome)`. Nothing is told of a picture that takes too long.
    void whenSettled(Callback<bool> call) { _onSettled = std::move(call); }

protected:
    Rect contentBox() const override { return {0, 0, _look.size.width, _look.size.height}; }

private:
    void onOlder(const LoadedPicture& picture);
    void onPicture(const LoadedPicture& picture);
    void show(const Texture& texture);
    void giveUp();
    void settle(bool hasCome);

    Look _look;
    NodePtr _placeholder;
    std::shared_ptr<Image> _image;
    PictureQueue _queue;
    Callback<bool> _onSettled;
};

}  // namespace tilvora
