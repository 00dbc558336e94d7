#pragma once

#include <string>
#include <vector>

#include "base/Xml.h"

namespace tilvora::localserver {

struct Account;

/// A client's call as the one who answers it sees it.
struct Call {
    std::vector<std::string> parts;   // what the "*" of its path stand for
    const Account* player = nullptr;  // who asks; null when the call does not say, or nobody is known by that name
    Xml body;                         // its root
};

}  // namespace tilvora::localserver
