#pragma once

#include <functional>
#include <map>
#include <string>

#include "base/Events.h"
#include "base/Single.h"
#include "base/Xml.h"
#include "device/Node.h"

namespace tilvora {

/// The parts of the interface that modules can be, by the names that their files give. A file has no code: it says
/// which part it is for, `<module part="slot">`, and holds what that part shows.
///
///     ModuleParts::instance().add("slot", [](const Xml& module) { return std::make_shared<SlotPanel>(module); });
class ModuleParts : public Single<ModuleParts> {
public:
    using Make = std::function<NodePtr(const Xml& module)>;

    ModuleParts() : Single("ModuleParts") {}
    void add(const std::string& name, Make make) { _parts[name] = std::move(make); }
    /// None for what is no module's file, and for parts that this program lacks.
    NodePtr makeFrom(const std::string& file) const;

private:
    std::map<std::string, Make> _parts;
};

/// For a part that must fetch or draw something first. Its first child is what it would show meanwhile; the second one
/// is the part itself, which alone is handed on.
class ModulePreloader : public Node, public EventSource {
public:
    static constexpr EventType<> CHILD_ADDED{"moduleChildAdded"};

protected:
    void addChild(const NodePtr& child) {
        add(child);
        send(CHILD_ADDED);
    }
};

}  // namespace tilvora
