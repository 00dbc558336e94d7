#include "base/Time.h"

namespace tilvora {

Time::Time() {
    loop().join(Phase::Calls, this);
}

Time::~Time() {
    loop().leave(this);
}

}  // namespace tilvora
