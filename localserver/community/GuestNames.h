#pragma once

#include <string>

namespace tilvora::localserver {

class Accounts;

/// A name that no player has yet, for the guest of that number.
std::string nameOf(int guest, const Accounts& accounts);

}  // namespace tilvora::localserver
