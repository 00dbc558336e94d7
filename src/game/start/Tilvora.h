#pragma once

#include <memory>

#include "game/start/ErrorReporter.h"
#include "game/start/Splash.h"
#include "game/start/TilvoraUI.h"
#include "logic/start/LogicDC.h"

namespace tilvora {

/// The game as a whole. Made once there is a stage, it brings itself to the home screen.
class Tilvora final : public LogicDC {
public:
    Tilvora();
    ~Tilvora();

    /// With the servers that the start asks first: until the window is open, so is the way to them.
    static void connectAhead();

private:
    void onRootCreated();
    void loadUI() override;
    void initConfig() override;
    void showProblem(const std::string& key) override;

    ErrorReporter _errors;
    std::shared_ptr<Splash> _splash;
    std::unique_ptr<TilvoraUI> _ui;
};

}  // namespace tilvora
