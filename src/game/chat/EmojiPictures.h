#pragma once

#include <string>

#include "device/PictureQueue.h"
#include "device/Texture.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The faces of the quick chat: the packaged ones, and one that the room catalogue may name and that is fetched.
class EmojiPictures : public Owner {
public:
    explicit EmojiPictures(ArtPiece& art) : _art(art) {}
    /// The packaged ones, for the art that was given.
    void drawArt();

    /// The one of the catalogue.
    void loadSpecial();
    /// "" until it has come.
    std::string special() const { return _special ? _specialName : ""; }

    /// That high, its origin in its middle. None, with a label for the analytics, when there is no such face.
    NodePtr make(const std::string& name, double height);

private:
    void onSpecial(const LoadedPicture& picture);

    ArtPiece& _art;
    PictureQueue _queue;
    std::string _specialName;
    Texture _special;
};

}  // namespace tilvora
