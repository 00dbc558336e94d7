/*
 * Turns the exception being handled into an UncaughtError and hands it to the Errors service,
 * which logs it and sends it to the listeners; while there is no such service, it is only logged.
 * Troubles from outside go another way, straight to the log, with a memory of what was told within
 * the hour.
 */
#include "base/Errors.h"

#include <cxxabi.h>

#include <cstdlib>
#include <exception>
#include <memory>
#include <system_error>
#include <typeinfo>
#include <utility>

#include "base/Clock.h"
#include "base/Log.h"
#include "base/TextTools.h"
#include "base/ThrowPlace.h"

namespace tilvora {

namespace {

std::string readableName(const std::type_info* type) {
    if (!type) return "unknown";
    int status = 0;
    // __cxa_demangle returns memory from malloc, hence std::free. If it fails, the mangled name
    // has to do.
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type->name(), nullptr, nullptr, &status),
                                                      std::free);
    return status == 0 ? name.get() : type->name();
}

std::string textOf(const UncaughtError& error) {
    // A fresh record holds the default text, so a difference means that a place was found.
    const bool hasPlace = error.stack != UncaughtError().stack;
    return "Uncaught error: " + error.name + ": " + error.text + (hasPlace ? "\n" + error.stack : "");
}

}  // namespace

void Errors::report(UncaughtError error) {
    const std::string text = textOf(error);
    // Stands before the check below, so that an error reported while listeners are being told is
    // still logged, though not sent. Errors A, A, B, A give three log entries.
    if (text != std::exchange(_logged, text)) writeLog(text);
    if (_isReporting) return;
    _isReporting = true;
    send(UNCAUGHT_ERROR, error);
    _isReporting = false;
}

void Errors::noteTrouble(std::string text) {
    text = shortLine(text, 300);  // others wrote parts of it
    const double now = Clock::current().seconds(), anHourAgo = now - 3600;
    // Repeats don't renew the time: a text told at second 0 is silent at 1800 and written again at
    // 3600.
    std::erase_if(_troubles, [=](const auto& told) { return told.second <= anHourAgo; });
    if (_troubles.try_emplace(text, now).second) writeLog(text);
}

UncaughtError currentError() {
    UncaughtError error{.name = readableName(abi::__cxa_current_exception_type())};
    if (std::string place = placeOfThrow(); !place.empty()) error.stack = std::move(place);
    try {
        // Thrown again so that the handlers can sort it by type. system_error derives from
        // exception and must come first, or its number would be lost. A thrown 5 leaves only the
        // name "int", without text.
        throw;
    } catch (const std::system_error& thrown) {
        error.number = thrown.code().value();
        error.text = thrown.what();
    } catch (const std::exception& thrown) {
        error.text = thrown.what();
    } catch (...) {
    }
    return error;
}

void reportException() {
    UncaughtError error = currentError();
    if (Errors::exists())
        errors().report(std::move(error));
    else
        writeLog(textOf(error));
}

bool isStoppingAtErrors = false;

void stopAtErrors() {
    isStoppingAtErrors = true;
    std::set_terminate([] {
        // Terminate can also be called with no exception at hand, and then there is nothing to
        // describe. The handler may not return, so it aborts.
        if (std::current_exception()) writeLog(textOf(currentError()));
        std::abort();
    });
}

}  // namespace tilvora
