#pragma once

#include <cstdint>
#include <string>

namespace tilvora {

/// For files that can be made again: deletes those unused for the longest time until the rest has no more bytes than
/// that. Any thread may call it.
void limitFolder(const std::string& folder, uintmax_t mostBytes);
/// Makes a file the last one to go.
void markUsed(const std::string& file);

}  // namespace tilvora
