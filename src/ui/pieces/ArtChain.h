#pragma once

#include <utility>
#include <vector>

#include "ui/pieces/ArtPiece.h"

namespace tilvora {

/// Prepares pieces one after the other, so that each is built before the next begins.
///
///     _chain.start({&_panel.art, &_tiles.art, &_seat.art}, 20, {this, &GameArt::onGameArt});
///     // void onGameArt(bool isReady)
class ArtChain : public Owner {
public:
    /// Ends once: true when all are built, false when one failed or when the seconds are over. These stand still in the
    /// background. A chain that is running begins anew.
    void start(const std::vector<ArtPiece*>& pieces, double limit, Callback<bool> done);
    /// Nothing more is told; what is ready stays so.
    void stop();
    bool isRunning() const { return bool(_done); }

private:
    void next();
    void onPiece(int round, bool isReady);
    void end(bool isReady);

    std::vector<std::pair<std::weak_ptr<const void>, ArtPiece*>> _waiting;  // the next one last
    Callback<bool> _done;
    int _round = 0;  // what comes late from an earlier one counts no more
};

}  // namespace tilvora
