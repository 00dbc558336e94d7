#pragma once

#include <string>
#include <vector>

#include "game/home/SideTab.h"

namespace tilvora {

/// Leads to the room where one plays with friends. Where it says that in several words, they come one after the other.
class FriendsTab final : public SideTab {
public:
    static void drawArt(ArtPiece& art);
    FriendsTab(ArtPiece& art, Callback<> press);

private:
    void readCaption();
    void showNext(size_t number);
    void showWord(size_t number);
    void showLetters(bool areShown) { words->setVisible(areShown); }

    std::vector<std::string> _caption;
    const double _home;  // where a word stands after it has slid in
};

}  // namespace tilvora
