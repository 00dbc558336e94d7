#include "base/Errors.h"

#include <cxxabi.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <system_error>
#include <typeinfo>

namespace tilvora {

namespace {

std::string readableName(const std::type_info* type) {
    if (!type) return "unknown";
    int status = 0;
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type->name(), nullptr, nullptr, &status),
                                                      std::free);
    return status == 0 ? name.get() : type->name();
}

}  // namespace

void Errors::report(UncaughtError error) {
    if (_isReporting || !hasListener(UNCAUGHT_ERROR)) {
        std::fprintf(stderr, "Uncaught error: %s: %s\n", error.name.c_str(), error.text.c_str());
        return;
    }
    _isReporting = true;
    send(UNCAUGHT_ERROR, error);
    _isReporting = false;
}

void reportException() {
    UncaughtError error{.name = readableName(abi::__cxa_current_exception_type())};
    try {
        throw;
    } catch (const std::system_error& thrown) {
        error.number = thrown.code().value();
        error.text = thrown.what();
    } catch (const std::exception& thrown) {
        error.text = thrown.what();
    } catch (...) {
    }
    if (Errors::exists())
        errors().report(std::move(error));
    else
        std::fprintf(stderr, "Uncaught error: %s: %s\n", error.name.c_str(), error.text.c_str());
}

}  // namespace tilvora
