/*
 * Delays a waiting sign so that quick answers show none. comeSoon arms come, which raises the sign
 * and arms say for the words; go ends whichever stage was reached.
 */
#include "logic/interface/WaitSign.h"

#include <utility>

#include "base/Time.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/StoreEvents.h"

namespace tilvora {

void WaitSign::comeSoon() {
    constexpr double QUICK = 1.5;  // seconds; what comes sooner needs no sign
    if (!_isShown && !time().isArmed(this, &WaitSign::come)) time().after(QUICK, this, &WaitSign::come);
}

void WaitSign::come() {
    constexpr double LONG = 2.5;  // seconds more
    _isShown = true;
    time().after(LONG, this, &WaitSign::say);
    GeneralModel::instance().send(GeneralModelEvent::PRELOADER_EFFECT1, {.toActivate = true});
}

void WaitSign::say() {
    GeneralModel::instance().showWindow("tooltip", "UI_PleaseWait");
}

void WaitSign::go() {
    time().cancel(this);
    // Sent only if the sign had come, so a call within the first 1.5 s, or a second one, sends
    // nothing.
    if (std::exchange(_isShown, false))
        GeneralModel::instance().send(GeneralModelEvent::PRELOADER_EFFECT1, {.toActivate = false});
}

}  // namespace tilvora
