#pragma once

#include <string>
#include <vector>

#include "base/Events.h"
#include "logic/model/PlayerSettings.h"

namespace tilvora::GeneralModelEvent {

// The settings and the profile stand in the game model.
inline constexpr EventType<> TYPE_SETTINGS_UPDATE{"modelSettingsUpdate"};
/// The own profile is to be shown.
inline constexpr EventType<> TYPE_SELF_INFO_WINDOW{"modelSelfInfoWindowUpdate"};
/// All texts are those of another language now.
inline constexpr EventType<> TYPE_LANG_SELECTED{"modelLangSelected"};
/// The player has chosen a picture of their own.
struct CameraRoll {
    std::string address;
};
inline constexpr EventType<CameraRoll> CAMERA_ROLL_EVENT{"modelCameraRollEvent"};

}  // namespace tilvora::GeneralModelEvent

namespace tilvora::GeneralViewEvent {

struct Settings {
    std::vector<Setting> settingsData;
};
inline constexpr EventType<Settings> TYPE_UI_SETTINGS_UPDATE{"generalSaveSettings"};
inline constexpr EventType<> TYPE_UI_SELF_USER_WINDOW{"generalSelfUserWindow"};
inline constexpr EventType<> TYPE_OPEN_LANG_OPTIONS{"generalLangOptions"};
inline constexpr EventType<> TYPE_UI_CHECK_MOBILE_INIT{"generalCheckMobileInit"};
inline constexpr EventType<> TYPE_UI_ADD_CAMERA_IMAGE{"generalAddCameraImage"};

}  // namespace tilvora::GeneralViewEvent
