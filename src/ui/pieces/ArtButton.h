#pragma once

#include "device/Button.h"

namespace tilvora {

/// Makes a part of drawn art pressable: the button stands in its place, under its name, with the part in it.
///
///     makeButton(art()->child("button_close"), {this, &Store::close});
std::shared_ptr<Button> makeButton(const NodePtr& part, Callback<> press, const ButtonOptions& options = {});

/// An invisible button over something that is drawn already.
std::shared_ptr<Button> makeTouchArea(Size size, Callback<> press, const ButtonOptions& options = {});

}  // namespace tilvora
