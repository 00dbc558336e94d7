#pragma once

#include <string>
#include <vector>

#include "device/Button.h"
#include "device/TextField.h"
#include "framework/ScreenState.h"
#include "logic/general/GeneralModelEvent.h"
#include "logic/model/GameModelEvent.h"

namespace tilvora {

/// The plainest interface there can be: who is logged in, a way to log in, and messages as lines of text. It listens to
/// the general bus in the place of the screens and windows.
class PlainView : public Node {
public:
    PlainView();
    ~PlainView() override;

protected:
    void onStage() override;

private:
    void onScreen(GeneralModelEvent::ScreenUpdate& update) { show(update); }
    void onVerifyHome() { show({.screenName = ScreenState::SCREEN_HOME}); }
    void onVerifyInit() { show({.screenName = "init", .state = 2}); }
    void show(const GeneralModelEvent::ScreenUpdate& update);
    void onWindow(GeneralModelEvent::WindowUpdate& window);
    void onBalance(GameModelEvent::Balance& balance);
    void onLanguage();
    void showHome();
    void onPlay();
    void say(const std::string& message);
    void forgetMessage();
    void showLines();

    std::shared_ptr<TextField> _page, _messages;
    NodePtr _banner;  // with the messages, over the splash too
    std::shared_ptr<Button> _play;
    std::vector<std::string> _lines;
};

}  // namespace tilvora
