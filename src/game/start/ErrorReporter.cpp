/*
 * Reports an uncaught error to the analytics and, if "show_error" is set, in a window. The handler
 * closes `_isOpen` and a timer opens it again after PAUSE, so only the first error of a burst gets
 * through.
 */
#include "game/start/ErrorReporter.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

namespace {

/// The innermost calls: as far as the first "]" that is 40 characters behind the very first.
std::string excerpt(const std::string& stack) {
    // With the first "]" at 30, the search goes on from 70 and the text ends just before the one
    // found there. A stack without both gives an empty excerpt.
    const size_t first = stack.find(']');
    const size_t end = first == std::string::npos ? first : stack.find(']', first + 40);
    return end == std::string::npos ? "" : stack.substr(0, end);
}

}  // namespace

ErrorReporter::ErrorReporter() {
    errors().listen(UNCAUGHT_ERROR, this, &ErrorReporter::uncaughtErrorHandler);
}

void ErrorReporter::uncaughtErrorHandler(UncaughtError& error) {
    if (!_isOpen) return;
    // Closed before anything is reported, so that an error raised by the reporting itself is
    // dropped.
    _isOpen = false;
    time().after(PAUSE, this, &ErrorReporter::enableErrorWindow);
    const std::string number = std::to_string(error.number);
    const std::string shown = "1 Error:" + number + "   " + error.name + "\n_ " + excerpt(error.stack);
    if (GeneralCachManager::instance().getBooleanValueByKey("show_error"))
        GeneralModel::instance().showWindow("data", shown);
    trackAlways("uncaughtError2_" + number + "_" + error.name);
    trackAlways("uncaughtError3_" + shown);
}

}  // namespace tilvora
