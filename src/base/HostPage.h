#pragma once

#include <string>

#include "base/Callback.h"
#include "base/Service.h"
#include "base/Value.h"

namespace tilvora {

/// The web page that the game stands in, and its script. Phones and desktops have none.
class HostPage : public Service {
public:
    /// Calls one of its functions by name, and answers what that returns; nothing when the page has no such function.
    virtual Value call(const std::string& /*function*/, const Value::List& /*arguments*/ = {}) { return {}; }
    /// From now on the page can call `operation` by this name. What it hands over comes from outside: any number of
    /// values, of any type.
    virtual void offer(const std::string& /*name*/, const Callback<Value::List>& /*operation*/) {}
};

}  // namespace tilvora
