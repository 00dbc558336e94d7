#pragma once

#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// The emblem of the room's kind, faint behind the table.
class RoomIcon : public Node {
public:
    static void drawArt(ArtPiece& art);
    explicit RoomIcon(ArtPiece& art);

    /// Shows the emblem of the room that is shown; some kinds have none.
    void update();
    /// Moves to the middle of the table, which has another size now.
    void follow(double seconds);

private:
    Point middle() const;

    ArtPiece& _art;
};

}  // namespace tilvora
