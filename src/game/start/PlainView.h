#pragma once

#include "device/Button.h"
#include "device/TextField.h"
#include "logic/model/GameModelEvent.h"

namespace tilvora {

/// The plainest home there can be: who is logged in, and the way to a table.
class PlainView : public Node {
public:
    void showScreen() { showHome(); }
    void closeScreen() { destroy(); }

protected:
    void onStage() override;

private:
    void onBalance(GameModelEvent::Balance&) { showHome(); }
    void showHome();
    void onPlay();

    std::shared_ptr<TextField> _page;
};

}  // namespace tilvora
