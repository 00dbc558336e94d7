#pragma once

#include <optional>
#include <string>

#include "base/Events.h"

namespace tilvora {

/// The logic's half of the general bus: what it asks of the interface, whatever screen is shown. The general view
/// listens, and has acted when `send` returns. Sub-types that only one feature needs come with it.
struct GeneralModelEvent {
    struct ScreenUpdate {
        std::string screenName;  // "init" or "home"; the game screen comes by itself
        int state = 0;           // of the login screen: 1 logging in, 2 choice of login
    };
    static constexpr EventType<ScreenUpdate> TYPE_SCREEN_UPDATE{"modelScreenUpdate"};

    struct WindowUpdate {
        std::string windowType;
        std::string text;  // or a key of the dictionary
    };
    static constexpr EventType<WindowUpdate> TYPE_WINDOW_UPDATE{"modelWindowUpdate"};

    struct BalanceUpdate {
        int userBalance = 0;
        bool isDailyBonusCollect = false, playCreditsUpSound = false;
        std::optional<int> boosters, lottery;  // when the sender knows them
    };
    static constexpr EventType<BalanceUpdate> TYPE_USER_BALANCE_UPDATE{"modelUserBalanceUpdate"};

    struct SkillUpdate {
        int skill = 0, rankPercent = 0;
    };
    static constexpr EventType<SkillUpdate> TYPE_USER_SKILL_UPDATE{"modelUserSkillUpdate"};

    static constexpr EventType<> TYPE_SETTINGS_UPDATE{"modelSettingsUpdate"};
    /// All texts are those of another language now.
    static constexpr EventType<> TYPE_LANG_SELECTED{"modelLangSelected"};
    static constexpr EventType<> TYPE_SELF_INFO_WINDOW{"modelSelfInfoWindowUpdate"};

    static constexpr EventType<> TYPE_ON_APP_DEACTIVATE{"modelOnAppDeactivate"};
    static constexpr EventType<> TYPE_ON_APP_ACTIVATE{"modelOnAppActivat"};
    // The screen that should stand there is to be looked after.
    static constexpr EventType<> TYPE_VERIFY_HOME_AVAILIBLE{"modelVerifyHome"};
    static constexpr EventType<> TYPE_VERIFY_INIT_AVAILIBLE{"modelVerifyInit"};
};

}  // namespace tilvora
