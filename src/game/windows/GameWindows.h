#pragma once

#include <memory>

#include "ui/popups/Window.h"

namespace tilvora {

/// The window for a message. A few names have a look of their own: examples for a wrong set, large figures before a
/// game, friends who are invited.
std::shared_ptr<Window> makeWindow(Message message);

}  // namespace tilvora
