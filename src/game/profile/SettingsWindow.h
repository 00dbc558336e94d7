#pragma once

#include <optional>
#include <vector>

#include "game/profile/GenericListWindow.h"
#include "logic/rules/TurnTimes.h"

namespace tilvora {

/// What the player can choose. Ticks and turn times count when the window closes, also with the program; all else acts
/// at once.
class SettingsWindow final : public GenericListWindow {
public:
    SettingsWindow();
    /// Asks the player whether their account is to be deleted for good.
    static void askForDeletion();

protected:
    std::vector<RowPtr> rows() override;
    void onClosed() override;

private:
    struct Switch {
        const char* name;
        bool isOn = false;
        bool isOffered = true;
    };
    void onSwitch(int number);
    /// Those that the player has chosen here; else as the service has told them by now.
    TurnTimes turnTimes() const;
    void onTurnTime(int seconds);
    /// At home the table is out of sight, so a line says that its look is the usual one again.
    void resetDesign();
    void onDelete();

    std::vector<Switch> _switches;
    std::optional<TurnTimes> _chosen;  // once the player has touched them
};

}  // namespace tilvora
