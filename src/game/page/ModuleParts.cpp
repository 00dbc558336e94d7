/*
 * Reads a module's XML and has the maker registered under its part attribute build the node from
 * it.
 */
#include "game/page/ModuleParts.h"

namespace tilvora {

NodePtr ModuleParts::makeFrom(const std::string& file) const {
    const std::optional<Xml> module = parseXml(file);
    if (!module || module->name() != "module") return nullptr;
    const auto part = _parts.find(module->attribute("part"));
    return part == _parts.end() ? nullptr : part->second(*module);
}

}  // namespace tilvora
