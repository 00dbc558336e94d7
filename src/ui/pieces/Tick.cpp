/*
 * Puts the drawn box into the button and sets the tick's first state.
 */
#include "ui/pieces/Tick.h"

namespace tilvora {

Tick::Tick(const NodePtr& box, bool isOn, Callback<> press) : Button(std::move(press)), _tick(box->child("v_mc")) {
    add(box);
    show(isOn);
}

}  // namespace tilvora
