#pragma once

#include "logic/interface/AppEvents.h"
#include "ui/pieces/ArtChain.h"

namespace tilvora {

/// The art of the game screen. It is made on the way into a room and goes when home is shown.
class GameArt : public Owner {
public:
    GameArt();

    /// Makes the art of all pieces, one after the other, then sends the player on their way into the room. When it
    /// fails or takes too long, a message says so and the player stays.
    void initGameDMT(const GeneralViewEvent::Navigation& request);
    /// The player does not enter that room any more.
    void breakOff();
    /// The art that a room cannot do without stands.
    bool isGameDMTReady() const;
    void removeGameDMT();

private:
    void prepareArt(void (GameArt::*then)(bool isReady));
    void onGameArt(bool isReady);
    void navigate();
    void onActivate();
    void onRepaired(bool isReady);

    ArtChain _chain;
    GeneralViewEvent::Navigation _navigateInfo;
};

}  // namespace tilvora
