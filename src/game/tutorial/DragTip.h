#pragma once

#include <string>

#include "game/windows/AlertWindow.h"

namespace tilvora {

/// What the tips about dragging have in common: the words below the title, and a hand.
class DragTip : public AlertWindow {
public:
    using AlertWindow::AlertWindow;

protected:
    void build() override;
    /// Answers how far down the words reach.
    double addWords(const std::string& words);
    /// A hand that fades in wherever it is put. None while the rack has no art.
    NodePtr addHand();
};

/// Explains why the table has just become larger under the player's finger.
class BigTableDraggingTip final : public DragTip {
public:
    using DragTip::DragTip;

protected:
    void build() override;
};

}  // namespace tilvora
