/*
 * Sends a failure as one request to the configured error log, or hands it to `writeLog` when no
 * host is configured.
 */
#include "framework/Logger.h"

#include <cmath>

#include "base/Coding.h"
#include "base/Http.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

void Logger::sendLog(const std::string& subject, double userId, const std::string& log) {
    const std::string& host = configuration().errorLogURL;
    if (host.empty()) return writeLog("Error log: " + subject + " " + log);
    // Encoded, because an "&" in the text would start another parameter; not-a-number is spelt out
    // here as "NaN".
    http().notify(host + PARAMETERS::instance().serverLogURL() + "?envid=1&router=1&subject=" + percentEncode(subject) +
                  "&log=" + percentEncode(log) + "&userID=" + (std::isnan(userId) ? "NaN" : toText(userId)));
}

}  // namespace tilvora
