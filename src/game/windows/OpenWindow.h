#pragma once

#include <any>
#include <string_view>

#include "logic/interface/WindowEvents.h"

namespace tilvora {

/// The table of all windows answers it, in requests/WindowTable.cpp.
void openWindowWith(std::string_view name, const std::any& data);

/// Opens a window from anywhere: a menu, the logic, a picture.
///
///     openWindow("settings");
///     openWindow("tooltip", {.text = "UI_Reloaded"});
///     openWindow("offer", offerUpdate);  // a window with data of its own
///
/// A name that is not in the table, and data that its window does not take, stop a debug build.
template <class Data = WindowInfo>
void openWindow(std::string_view name, const Data& data = {}) {
    openWindowWith(name, data);
}

}  // namespace tilvora
