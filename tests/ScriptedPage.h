#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "base/HostPage.h"
#include "base/Services.h"

namespace tilvora {

/// A played web page round the game. Once there is a platform, and before the client starts:
///
///     ScriptedPage& page = ScriptedPage::open();
///     page.press("showAddedCredits", {50});
class ScriptedPage final : public HostPage {
public:
    struct Call {
        std::string function;
        Value::List arguments;
    };

    static ScriptedPage& open() {
        auto made = std::make_unique<ScriptedPage>();
        ScriptedPage& page = *made;
        services().page = std::move(made);
        return page;
    }

    bool isReady = true;
    std::vector<Call> calls;  // of the game, but for its questions whether the page is ready

    bool isAvailable() const override { return true; }
    Value call(const std::string& function, const Value::List& arguments = {}) override {
        if (function == "isReady") return isReady;
        calls.push_back({function, arguments});
        return {};
    }
    void offer(const std::string& name, const Callback<Value::List>& operation) override { _offered[name] = operation; }

    /// What the page can call.
    std::vector<std::string> offered() const {
        std::vector<std::string> names;
        for (const auto& [name, operation] : _offered) names.push_back(name);
        return names;
    }
    /// The page calls the game. False when the game has not offered that.
    bool press(const std::string& name, const Value::List& arguments = {}) {
        const auto found = _offered.find(name);
        if (found == _offered.end()) return false;
        found->second(Value::List(arguments));
        return true;
    }

private:
    std::map<std::string, Callback<Value::List>> _offered;
};

}  // namespace tilvora
