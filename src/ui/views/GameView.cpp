/*
 * Hands itself to the game controller and listens to no model.
 */
#include "ui/views/GameView.h"

#include "logic/controllers/ControllerContainer.h"

namespace tilvora {

void GameView::setMVC() {
    controllers().game.setView(*this);
}

}  // namespace tilvora
