#pragma once

#include <string>

namespace tilvora {

enum class LabelFrom { Logic, Ui };

/// The app's main log: a screen view "/home_purchase_done" for the analytics. Only labels that hold a word of the
/// filter, or one that the room catalogue adds, leave the device. Answers whether this one did; it never fails.
bool track(const std::string& label, LabelFrom from = LabelFrom::Logic);
/// Like `track`, but past the filter: for what must not be missed.
void trackAlways(const std::string& label, LabelFrom from = LabelFrom::Logic);

}  // namespace tilvora
