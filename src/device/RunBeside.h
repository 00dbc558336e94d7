#pragma once

#include <string>
#include <vector>

namespace tilvora {

/// Runs the shell's script beside the game, which may end meanwhile. "$@" are the words. Answers whether it began.
bool runBeside(const std::string& script, const std::vector<std::string>& words);

}  // namespace tilvora
