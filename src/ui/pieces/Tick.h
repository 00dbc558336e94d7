#pragma once

#include "device/Button.h"

namespace tilvora {

/// A drawn box with a tick in it, or without.
///
///     auto sound = std::make_shared<Tick>(art.make("tick"), isOn, Callback<>(this, &Settings::onSound));
class Tick final : public Button {
public:
    /// The tick is the part "v_mc" of the box.
    Tick(const NodePtr& box, bool isOn, Callback<> press);

    void show(bool isOn) { _tick->setVisible(isOn); }

private:
    NodePtr _tick;
};

}  // namespace tilvora
