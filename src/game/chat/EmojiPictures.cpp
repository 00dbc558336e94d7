/*
 * Gives the faces of the quick chat as nodes of a wanted height, centred on their origin. A
 * packaged face is cut from the shared art, while the one that the catalogue names is fetched by
 * loadSpecial and kept as a texture. Until that texture has come, special answers "" and make
 * refuses that face.
 */
#include "game/chat/EmojiPictures.h"

#include <algorithm>

#include "device/Image.h"
#include "framework/Labels.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "framework/resources/BasicResourceManager.h"
#include "game/chat/QuickChat.h"

namespace tilvora {

namespace {

constexpr double FACE = 135;  // height of the packaged ones in the design
constexpr int LARGEST = 256;  // pixels

NodePtr refuse(const char* label) {
    track(label, LabelFrom::Ui);
    return nullptr;
}

}  // namespace

void EmojiPictures::drawArt() {
    _art.add("emoji", "emoji", SizeManager::i().design_appScale());
}

void EmojiPictures::loadSpecial() {
    const std::string& name = RoomTypesManager::instance()._specialEmoji;
    // A name whose picture is here isn't fetched again, but one whose picture failed to come is.
    if (name.empty() || (_special && name == _specialName)) return;
    // The old picture goes before the new name is set, or special would offer the new name with
    // the old face.
    _special = {};
    _specialName = name;
    const std::string store = configuration().resourcesURL;
    _queue.listen(OLDER_PICTURE, this, &EmojiPictures::onSpecial);
    _queue.load({.name = name,
                 .address = store + "/mobile/GeneralResources/emoji/" + name + ".png",
                 .width = LARGEST,
                 .height = LARGEST},
                this, &EmojiPictures::onSpecial);
}

void EmojiPictures::onSpecial(const LoadedPicture& picture) {
    // An empty bitmap changes nothing, so the face stays unoffered.
    if (!picture.bitmap.isEmpty()) _special = Texture::of(picture.bitmap);
}

NodePtr EmojiPictures::make(const std::string& name, double height) {
    auto face = std::make_shared<Node>();
    if (name == RoomTypesManager::instance()._specialEmoji && !name.empty()) {
        if (!_special) return refuse("emj_noSpecImg");
        face->add(std::make_shared<Image>(_special, Point{_special.width() / 2.0, _special.height() / 2.0}));
        face->setScale(height / _special.height());
        return face;
    }
    if (std::ranges::find(EMBEDED_EMOJI_ARR, name) == EMBEDED_EMOJI_ARR.end()) return refuse("emj_noClsImg1");
    const std::vector<std::string> offered = chatOffer().emoji;
    // Being packaged isn't enough: the current offer must hold the face as well.
    if (std::ranges::find(offered, name) == offered.end()) return refuse("emj_noClsImg2");
    const NodePtr drawn = _art.make("emoji", {name})->child(name);
    drawn->setPosition({});
    face->add(drawn);
    // The packaged drawing is 135 high times the design scale: at a scale of 0.5 that is 67.5, so
    // a height of 81 needs 1.2.
    face->setScale(height / (FACE * SizeManager::i().design_appScale()));
    return face;
}

}  // namespace tilvora
