#include "game/windows/GameWindows.h"

namespace tilvora {

std::shared_ptr<Window> makeWindow(Message message) {
    return Window::make(std::move(message));
}

}  // namespace tilvora
