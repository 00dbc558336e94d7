#pragma once

#include <memory>
#include <string>

#include "game/table/PoolCounter.h"
#include "game/table/Rack.h"
#include "ui/pieces/ArtPiece.h"

namespace tilvora {

class Button;

/// What the player can do in their turn, one button below the other. Each size of the table has a column of its own:
/// with words beside the normal one, with signs beside the big one, which leaves less room.
///
/// Its buttons are called "submit", "undo", "autoMeld", "reshuffle" and, beside the big table, "exit".
class ActionButtons : public Node {
public:
    /// Where they stand.
    struct Rows {
        double width = 0, height = 0;  // of one button; the first takes two rows
        double gap = 0;
        bool isNarrow = false;  // the counter stands below the words
    };
    static void drawArt(ArtPiece& art, const Rows& rows);
    /// The big table leaves that much room.
    static double bigWidth(const ArtPiece& art);

    ActionButtons(ArtPiece& art, const Rows& rows, Rack& rack, bool isBig);

    void show(const TurnButtons& buttons);
    /// The first button pops up: the player can act now.
    void announceTurn(double after = 0);
    void showPool(int tiles) { _counter->show(tiles); }

private:
    std::shared_ptr<Button> add(const std::string& name, Callback<> press);
    void addWords();
    void addSigns();
    void write(const NodePtr& parent, const char* key, double size, const Rect& box) const;
    Rect line(double middle, double height) const;
    void addNewTiles(double width);
    void addPrice(Point centre);
    void offerReshuffle(bool isOffered);

    ArtPiece& _art;
    Rows _rows;
    bool _isBig;
    TurnButtons _shown;
    std::shared_ptr<Button> _submit, _undo, _putTiles, _reshuffle;
    NodePtr _getTile, _done;  // the two faces of the first button
    std::shared_ptr<PoolCounter> _counter;
    std::shared_ptr<TextField> _price;  // of another rack
};

}  // namespace tilvora
