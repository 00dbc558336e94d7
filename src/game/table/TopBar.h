#pragma once

#include <array>
#include <memory>
#include <optional>

#include "device/Button.h"
#include "device/TextField.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The upper right corner of the game screen: the openers of the menus, and the badge with what is special in this
/// room.
class TopBar : public Node {
public:
    /// What they open, from right to left.
    enum Opener { GameMenu, Settings, TableDesign, Gifts };
    static constexpr size_t OPENERS = 4;

    struct Facts {
        int turnTime = 0;  // seconds
        int jokers = 2;
        bool hasGifts = false;  // for time spent playing
    };

    static void drawArt(ArtPiece& art);

    /// The last opener ends at `right`.
    TopBar(ArtPiece& art, double right, Callback<Opener> press);

    void show(const Facts& facts);
    /// The chest: the time to the next gift, or that it can be taken.
    void showGift(const std::string& caption, bool isOpen, bool isAsked);
    /// Marks the opener whose menu hangs below it; none without one.
    void showOpen(std::optional<Opener> opener);
    /// There is no room for it above the big table.
    void setShown(bool isShown);
    /// A menu hangs below its opener. The one of the gifts has its place also where there are none.
    const std::shared_ptr<Button>& opener(Opener opener) const { return _openers.at(opener); }

private:
    void onPress(Opener opener);

    Callback<Opener> _press;
    std::array<std::shared_ptr<Button>, OPENERS> _openers;
    std::shared_ptr<TextField> _turnTime, _jokers, _gift;
};

}  // namespace tilvora
