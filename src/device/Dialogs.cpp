#include "device/Dialogs.h"

#include <algorithm>
#include <utility>

namespace tilvora {

void Dialogs::show(Question question, Callback<int> chosen) {
    close();
    if (!_makeWindow) return;
    question.options.resize(std::min(question.options.size(), MOST));
    _chosen = std::move(chosen);
    _window = _makeWindow(question);
}

void Dialogs::close() {
    _chosen = {};
    if (const NodePtr window = std::exchange(_window, nullptr)) window->destroy();
}

void Dialogs::onChosen(int option) {
    const Callback<int> chosen = _chosen;
    close();
    if (option != CANCEL) chosen(option);
}

}  // namespace tilvora
