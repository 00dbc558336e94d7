#pragma once

#include <string>

#include "base/Callback.h"
#include "device/Bitmap.h"

namespace tilvora {

/// The desktop's own window for choosing a picture. It is a program beside the game, which goes on meanwhile.
class PictureDialog : public Owner {
public:
    PictureDialog() = default;
    ~PictureDialog();

    /// Whether this desktop has one.
    static bool isThere();
    /// `done` hears the file's path, "" when none was chosen. While it is open, another wish changes nothing.
    void open(const Callback<std::string>& done);

private:
    void look();

    int _process = 0, _output = -1;
    Callback<std::string> _done;
};

/// The picture in a file of the player's, as it should stand. Empty when it is gone, damaged or too large. Takes long:
/// for a worker.
Bitmap pictureIn(const std::string& path);

}  // namespace tilvora
