/*
 * Gives callers the current root or one shared default, never null.
 */
#include "logic/interface/UiRoot.h"

namespace tilvora {

UiRoot& ui() {
    if (UiRoot::exists()) return UiRoot::current();
    static UiRoot nothing;
    return nothing;
}

}  // namespace tilvora
