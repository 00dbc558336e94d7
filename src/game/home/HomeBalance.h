#pragma once

#include <memory>
#include <vector>

#include "ui/pieces/Label.h"

namespace tilvora {

/// What the balance shows, one after the other, on the way to more coins. A small rise is one step.
std::vector<int> countUp(int from, int to);

/// The player's coins in the upper bar of home. More of them are counted up, and few are shown on red.
class HomeBalance : public Owner {
public:
    /// 0 until it is changed. `panel` is the bar's "panel_credits".
    HomeBalance(const NodePtr& panel, std::shared_ptr<Label> label);

    enum class Sound { WhenMore, Always, Never };
    void change(int balance, Sound sound);
    /// How many coins it is behind that balance; 0 before the first.
    int missing(int balance) const { return _balance > 0 && balance > _balance ? balance - _balance : 0; }

private:
    void show(size_t step);

    NodePtr _panel;
    std::shared_ptr<Label> _label;
    int _balance = 0;
    std::vector<int> _steps;
};

}  // namespace tilvora
