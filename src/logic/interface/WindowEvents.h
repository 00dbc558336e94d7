#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora {

/// What a window needs to know that its type does not say. Each type reads its own fields; see `showWindow`.
struct WindowInfo {
    std::string text;                // words, or a key of the dictionary
    std::string displayName, memID;  // of a friend
    int amount = 0;                  // coins of a bonus
};

}  // namespace tilvora

namespace tilvora::GeneralModelEvent {

/// Opens a window of the table of windows.
struct WindowUpdate {
    std::string windowType;
    WindowInfo windowInfo;
};
inline constexpr EventType<WindowUpdate> TYPE_WINDOW_UPDATE{"modelWindowUpdate"};

}  // namespace tilvora::GeneralModelEvent
