#pragma once

#include <memory>
#include <string>
#include <vector>

#include "device/Button.h"
#include "device/TextField.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The tab at the right edge of home that leads to the room where one plays with friends. It says so word by word.
class FriendsTab : public Button {
public:
    static void drawArt(ArtPiece& art);
    FriendsTab(ArtPiece& art, Callback<> press);

private:
    void readWords();
    void showWord(size_t number);
    void showLetters(bool areShown) { _caption->setVisible(areShown); }

    std::vector<std::string> _words;
    std::shared_ptr<TextField> _caption;
    double _home = 0;  // where a word stands after it has slid in
};

}  // namespace tilvora
