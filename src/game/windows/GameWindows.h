#pragma once

#include <memory>

#include "ui/popups/Window.h"

namespace tilvora {

/// The window for a message. Messages of a few names have a look of their own: examples for a wrong set, large figures
/// before a game, friends who are invited. All other windows stand in requests/WindowTable.cpp.
std::shared_ptr<Window> makeWindow(Message message);

}  // namespace tilvora
