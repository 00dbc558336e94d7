/*
 * Shows one picture from a queue, or the placeholder while there is none. load() drops the former
 * request and its timer, then asks anew under a time limit. An older picture may be shown
 * meanwhile without settling anything; the answer itself ends in settle().
 */
#include "ui/pieces/RemotePicture.h"

#include <cmath>

#include "base/Address.h"
#include "base/Time.h"
#include "device/Stage.h"

namespace tilvora {

RemotePicture::RemotePicture(const Look& look, const NodePtr& placeholder)
    : _look(look), _placeholder(placeholder), _image(std::make_shared<Image>(Texture(), Point(), look.size)) {
    _image->setName("picture");
    _image->setVisible(false);
    add(_placeholder);
    add(_image);
    _queue.listen(OLDER_PICTURE, this, &RemotePicture::onOlder);
}

void RemotePicture::load(const std::string& address) {
    _queue.release();
    time().cancel(this);
    show({});
    if (address.empty()) return;
    // A bad address is answered by a delayed call too, not from within load().
    if (!parseAddress(address)) return time().after(0, this, &RemotePicture::settle, false);
    // As many pixels as it will have on the display.
    const double density = std::max(1.0, stage().windowSize().height / stage().height());
    // With a window 2160 high and a stage of 1080 the density is 2, so a box 100 wide asks for 200
    // pixels. A window smaller than the stage still counts as 1.
    _queue.load({.name = "picture",
                 .address = address,
                 .width = static_cast<int>(std::lround(_look.size.width * density)),
                 .height = static_cast<int>(std::lround(_look.size.height * density)),
                 .fills = true,
                 .corner = _look.corner * density},
                this, &RemotePicture::onPicture);
    time().after(_look.secondsLimit, this, &RemotePicture::giveUp);
}

void RemotePicture::onPicture(const LoadedPicture& picture) {
    // An empty bitmap leaves what stands there, an older picture or the placeholder.
    if (!picture.bitmap.isEmpty()) show(Texture::of(picture.bitmap));
    settle(!picture.bitmap.isEmpty());
}

void RemotePicture::onOlder(const LoadedPicture& picture) {
    show(Texture::of(picture.bitmap));
}

void RemotePicture::show(const Texture& texture) {
    _image->setTexture(texture);
    _image->setVisible(bool(texture));
    if (_placeholder) _placeholder->setVisible(!texture);
}

void RemotePicture::giveUp() {
    if (!hasCome()) _queue.release();  // a newer one may replace an older one at any time
}

void RemotePicture::settle(bool hasCome) {
    // Timer and request end before the callback, so that a load() made within it is not undone
    // here.
    time().cancel(this);
    _queue.release();
    _onSettled(hasCome);
}

}  // namespace tilvora
