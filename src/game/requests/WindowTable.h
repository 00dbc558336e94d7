#pragma once

#include <any>
#include <functional>
#include <memory>
#include <span>
#include <string_view>
#include <type_traits>
#include <vector>

#include "framework/ScreenState.h"
#include "game/requests/WindowRequests.h"
#include "game/windows/OpenWindow.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/WindowEvents.h"

namespace tilvora {

/// Something that can be opened for a picture, and for the test that looks whether all words stay in their boxes.
struct Exhibit {
    std::string_view name;
    std::function<void()> open;
};

/// What a window shows in a picture of that name. The function may also set the models up.
template <class Data>
struct Example {
    std::string_view name;
    Data (*data)();
};

/// One row of the table of windows. `window` and `request` write it.
struct WindowRow {
    std::string_view name;
    std::function<void(const std::any& data)> open;
    std::vector<Exhibit> exhibits;
};
/// All windows that are opened by their names. WindowTable.cpp tells how to add one.
std::span<const WindowRow> windowTable();

/// For `open(const Data&)`. Without examples there is one picture, with the name of the window and empty data.
template <class Data, class Open>
WindowRow makeRow(std::string_view name, Open open, std::vector<Example<Data>> examples) {
    if (examples.empty()) examples = {{name, [] { return Data(); }}};
    WindowRow row{name, [open](const std::any& data) { open(std::any_cast<const Data&>(data)); }, {}};
    for (const Example<Data>& one : examples)
        row.exhibits.push_back({one.name, [name, one] { openWindow(name, one.data()); }});
    return row;
}

/// A popup that is made from its data, or from nothing.
template <class Kind, class Data = WindowInfo>
WindowRow window(std::string_view name, WindowsManager::Where where = WindowsManager::Where::Screen,
                 std::vector<Example<Data>> examples = {}) {
    const auto open = [where](const Data& data) {
        if (ScreenState::isBG()) return;
        std::shared_ptr<Popup> popup;
        if constexpr (std::is_constructible_v<Kind, const Data&>) {
            popup = std::make_shared<Kind>(data);
        } else {
            popup = std::make_shared<Kind>();
        }
        openPopups().open(popup, WindowsManager::holder(where));
    };
    return makeRow<Data>(name, open, std::move(examples));
}

/// What only says or asks something, or does more than to open a window.
inline WindowRow request(std::string_view name, void (WindowRequests::*act)(const WindowInfo&),
                         std::vector<Example<WindowInfo>> examples = {}) {
    const auto open = [act](const WindowInfo& info) { (WindowRequests::i().*act)(info); };
    return makeRow<WindowInfo>(name, open, std::move(examples));
}

}  // namespace tilvora
