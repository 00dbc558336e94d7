#pragma once

#include <string>
#include <vector>

#include "base/Events.h"
#include "base/Single.h"

namespace tilvora {

struct WindowInfo;
namespace GeneralModelEvent {
struct BalanceUpdate;
struct ScreenUpdate;
}  // namespace GeneralModelEvent

/// The road from the logic to the interface: screens, windows, coins, language. In the background a request is dropped,
/// not kept: the return to the front looks after the screen.
class GeneralModel final : public Owner, public EventSource, public Single<GeneralModel> {
public:
    GeneralModel() : Single("GeneralModel") {}

    /// Home is for a known player; anybody else is led to the login, by LOGIN_WANTED.
    void updateScreen(const std::string& screen);
    void showScreen(GeneralModelEvent::ScreenUpdate update);
    void showGameRoom();
    void showWindow(const std::string& windowType, const WindowInfo& info);
    void showWindow(const std::string& windowType, const std::string& text = "");
    /// What the player must read: in the background it waits for the return.
    void tell(const std::string& text);

    void updateUserBalance(GeneralModelEvent::BalanceUpdate update);
    void updateUserSkill(int skill, int rankPercent);
    void updateSelfUserInfo();
    void updateSettings();

    /// The player is at a table, where time in games earns gifts, or no longer.
    void countPlayTime(bool isAtTable);
    /// Loads the texts of a language; the screens hear of it when they are here.
    void replaceLogicDictionary(const std::string& language);

private:
    void tellAtReturn();
    void onDictionary();

    std::vector<std::string> _untold;
};

}  // namespace tilvora
