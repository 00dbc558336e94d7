#pragma once

#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "logic/general/GeneralModelEvent.h"
#include "logic/general/UiRoot.h"
#include "logic/manager/GameShell.h"

namespace tilvora {

/// The road from the logic to the interface: screens, windows, coins, language. In the background a request is dropped,
/// not kept: the return to the front looks after the screen.
class GeneralModel final : public Owner, public EventSource, public Single<GeneralModel>, public GameShell {
public:
    GeneralModel() : Single("GeneralModel") {}

    UiRoot& ui() const { return *_ui; }
    void setUi(UiRoot* ui) { _ui = ui ? ui : &_noUi; }

    /// Home is for a known player; anybody else is led to the login.
    void updateScreen(const std::string& screen) override;
    void showScreen(GeneralModelEvent::ScreenUpdate update);
    void showGameRoom() override;
    void showWindow(const std::string& windowType, const WindowInfo& info = {});
    void showWindow(const std::string& windowType, const std::string& text) override {
        showWindow(windowType, WindowInfo{.text = text});
    }

    void updateUserBalance(GeneralModelEvent::BalanceUpdate update);
    void updateUserSkill(int skill, int rankPercent);
    void updateSelfUserInfo();
    void updateSettings() override { send(GeneralModelEvent::TYPE_SETTINGS_UPDATE); }

    /// Loads the texts of a language; the screens hear of it when they are here.
    void replaceLogicDictionary(const std::string& language);

    // For the game's logic.
    bool isGameDMTReady() const override { return ui().isGameDMTReady(); }
    void removeGameDMT() override { ui().removeGameDMT(); }
    void prepareDMTOnOpenSession() override { ui().prepareDMTOnOpenSession(); }
    void resetUI() override { ui().resetUI(); }
    void showBusy(Busy busy) override;
    void playSound(const std::string& key) override { ui().playSound(key); }

private:
    void onDictionary();

    UiRoot _noUi;
    UiRoot* _ui = &_noUi;
};

}  // namespace tilvora
