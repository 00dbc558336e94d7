#include "base/App.h"

#include "base/Loop.h"

namespace tilvora {

std::string App::parameter(const std::string& key) const {
    const auto found = _parameters.find(key);
    return found == _parameters.end() ? "" : found->second;
}

void App::setActive(bool isActive) {
    if (isActive == _isActive) return;
    _isActive = isActive;
    send(isActive ? ACTIVATED : DEACTIVATED);
}

void App::quit(int code) {
    if (loop().isQuitting()) return;
    send(EXITING);
    loop().quit(code);
}

}  // namespace tilvora
