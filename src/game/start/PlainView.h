#pragma once

#include <string>
#include <vector>

#include "device/Button.h"
#include "device/TextField.h"
#include "framework/ScreenState.h"
#include "logic/general/GeneralModelEvent.h"
#include "logic/model/GameModelEvent.h"

namespace tilvora {

/// The plainest interface there can be: who is logged in, and a way to log in. It stands in the place of home and of
/// the login's screen.
class PlainView : public Node {
public:
    PlainView();

protected:
    void onStage() override;

private:
    void onScreen(GeneralModelEvent::ScreenUpdate& update) { show(update); }
    void onVerifyHome() { show({.screenName = ScreenState::SCREEN_HOME}); }
    void onVerifyInit() { show({.screenName = "init", .state = 2}); }
    void show(const GeneralModelEvent::ScreenUpdate& update);
    void onBalance(GameModelEvent::Balance& balance);
    void onLanguage();
    void showHome();
    void onPlay();

    std::shared_ptr<TextField> _page;
    std::shared_ptr<Button> _play;
};

}  // namespace tilvora
