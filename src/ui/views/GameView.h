#pragma once

#include "ui/views/BaseView.h"

namespace tilvora {

/// The game as a whole: countdown, questions and notices. Whose turn it is, and how long it lasts, stands in the model.
class GameView : public BaseView {
public:
    GameView() : BaseView("game") {}

protected:
    void setMVC() override;
};

}  // namespace tilvora
