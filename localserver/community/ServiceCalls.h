#pragma once

#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

/// What the service says to every player alike: features, and whether it is open.
std::vector<CallKind> serviceCalls();

}  // namespace tilvora::localserver
