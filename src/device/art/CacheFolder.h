#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

// Folders of files that can be made again. Any thread may call these.

/// Writes a file in one step, with its folder if there is none. Answers whether it was done.
bool putFile(const std::string& path, const std::vector<std::string_view>& parts);
/// Deletes the files unused for the longest time until the rest has no more bytes than that.
void limitFolder(const std::string& folder, uintmax_t mostBytes);
/// Makes a file the last one to go.
void markUsed(const std::string& file);

}  // namespace tilvora
