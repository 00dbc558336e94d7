#pragma once

#include <string>

#include "device/Button.h"
#include "ui/pieces/ArtPiece.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// The choice of a login, for a player who is not logged in. While a login is under way, a note stands in the place of
/// the buttons. A press that nothing answers brings them back; the second time the game ends. Once the social network
/// has answered, only the end of the login does: as guests those players would be somebody else.
class ScreenInit : public Node {
public:
    static constexpr double PATIENCE = 18;  // seconds; a login over a slow line takes less

    ScreenInit();

    enum class State { Choice, LoggingIn };
    /// Can be told before the art stands.
    void setState(State state);

protected:
    void onStage() override;
    void onDestroyed() override;

private:
    struct Choice;
    void drawArt();
    void onArt(bool isReady);
    std::shared_ptr<Button> makeButton(const Choice& choice);
    void onChoice(const Choice& choice);
    void enter(State state);
    void showState();

    void watch();
    void noResponseAfterClick();
    void endGame();
    void onAppDeactivate();

    State _state = State::Choice;
    std::string _action;  // the last choice, for labels
    int _noResponseCounter = 0;
    ArtPiece _art{"the choice of a login", this, &ScreenInit::drawArt, &ScreenInit::onArt};
    const NodePtr _content;  // below the windows that are opened on this screen
    NodePtr _buttons;        // none before the art stands
    std::shared_ptr<Label> _note;
};

}  // namespace tilvora
