#pragma once

#include <string>

#include "base/Single.h"

namespace tilvora {

/// Tells the error log of the few failures that no analytics label covers. Its answer is not read.
class Logger : public Single<Logger> {
public:
    Logger() : Single("Logger  ") {}
    /// `userId` may be not-a-number.
    void sendLog(const std::string& subject, double userId, const std::string& log = "");
};

}  // namespace tilvora
