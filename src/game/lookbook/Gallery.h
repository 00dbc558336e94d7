#pragma once

#include <span>
#include <string_view>

namespace tilvora {

/// Every window with an example of what it shows: for pictures, and for the test that looks whether all words stay in
/// their boxes. They open over whatever is shown; those of a game need its art.
struct Exhibit {
    std::string_view name;
    void (*open)();
};
std::span<const Exhibit> gallery();

/// False when there is none of that name.
bool openExhibit(std::string_view name);

}  // namespace tilvora
