#pragma once

#include <span>

#include "base/Callback.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The short list under a menu button: home's, or that of the game's table. It closes after each choice.
class DropMenu : public Node {
public:
    enum class Of {
        Home,
        Table,       // whoever looks on, or waits for a game
        Game,        // the player's own: the server can play for them
        PlayedGame,  // which it does
    };
    /// `whenClosed`: the button that opened it gets its usual look back.
    DropMenu(Of screen, Callback<> whenClosed);

    Of screen() const { return _screen; }
    // Known before the art is there, so that its owner can place it.
    double menu_width() const { return _itemSize.width; }
    double menu_height() const;

    void showDropMenu(bool isShown = true);

    // Other menus look like it.
    static constexpr const char* GROUND = "ground";
    static void drawGround(ArtPiece& art, Size size);
    /// A line between two items, at the upper edge of the second.
    static NodePtr separator(Size item, double y);

protected:
    void onStage() override { _art.prepare(); }
    Rect contentBox() const override { return {0, 0, menu_width(), menu_height()}; }

private:
    struct Item;
    static std::span<const Item> items(Of screen);

    void drawArt();
    void onArt(bool isReady);
    void onItem(size_t index);

    Of _screen;
    Callback<> _whenClosed;
    Size _itemSize;
    ArtPiece _art{"a drop menu", this, &DropMenu::drawArt, &DropMenu::onArt};
};

}  // namespace tilvora
