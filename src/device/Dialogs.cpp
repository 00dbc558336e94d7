/*
 * Keeps one question's window and callback at a time, and clears both before another is shown or
 * an answer is passed on.
 */
#include "device/Dialogs.h"

#include <utility>

namespace tilvora {

void Dialogs::show(const Question& question, Callback<int> chosen) {
    close();
    if (!_makeWindow) return;
    _chosen = std::move(chosen);
    _window = _makeWindow(question);
}

void Dialogs::close() {
    _chosen = {};
    if (const NodePtr window = std::exchange(_window, nullptr)) window->destroy();
}

void Dialogs::onChosen(int option) {
    // Copied because close() empties _chosen. Called last, it may open another question.
    const Callback<int> chosen = _chosen;
    close();
    if (option != CANCEL) chosen(option);
}

}  // namespace tilvora
