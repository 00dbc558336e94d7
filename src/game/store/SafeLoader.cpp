/*
 * Looks up a maker by name one timer turn after the request, and answers with its node or with
 * null.
 */
#include "game/store/SafeLoader.h"

#include <map>

#include "base/Time.h"
#include "framework/Labels.h"

namespace tilvora {

namespace {

using Make = NodePtr (*)();
/// This game has none yet.
const std::map<std::string, Make> MODULES;

}  // namespace

void SafeLoader::load(const std::string& name, const Callback<NodePtr>& done) {
    _done = done;
    // Restarting replaces a pending turn, so two quick calls give one answer, for the second name.
    time().restart(0, this, &SafeLoader::finish, name);
}

void SafeLoader::close() {
    time().cancel(this);
}

void SafeLoader::finish(const std::string& name) {
    const auto found = MODULES.find(name);
    if (found == MODULES.end()) track("module_refused_" + name);
    _done(found == MODULES.end() ? nullptr : found->second());
}

}  // namespace tilvora
