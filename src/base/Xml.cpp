#include "base/Xml.h"

#include <algorithm>
#include <pugixml.hpp>
#include <unordered_set>
#include <utility>

#include "base/TextTools.h"

namespace tilvora {

namespace {

constexpr size_t SIZE_LIMIT = 16 << 20;
constexpr int DEPTH_LIMIT = 200;  // what reads a tree may call itself for each level
constexpr unsigned READING = pugi::parse_default | pugi::parse_ws_pcdata_single | pugi::parse_fragment;

pugi::xml_node nodeOf(void* node) {
    return pugi::xml_node(static_cast<pugi::xml_node_struct*>(node));
}

bool isElement(const pugi::xml_node& node) {
    return node.type() == pugi::node_element;
}
bool isText(const pugi::xml_node& node) {
    return node.type() == pugi::node_pcdata || node.type() == pugi::node_cdata;
}

std::string allText(const pugi::xml_node& node) {
    std::string text;
    for (const pugi::xml_node part : node.children()) {
        if (isText(part)) text += part.value();
    }
    return text;
}

struct Writer final : pugi::xml_writer {
    std::string text;
    void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
};

std::vector<std::pair<std::string_view, std::string_view>> sortedAttributes(const pugi::xml_node& node) {
    std::vector<std::pair<std::string_view, std::string_view>> all;
    for (const pugi::xml_attribute attribute : node.attributes()) all.emplace_back(attribute.name(), attribute.value());
    std::ranges::sort(all);
    return all;
}

bool areAlike(const pugi::xml_node& a, const pugi::xml_node& b) {
    if (std::string_view(a.name()) != b.name() || trimWhite(allText(a)) != trimWhite(allText(b))) return false;
    if (sortedAttributes(a) != sortedAttributes(b)) return false;
    const auto next = [](pugi::xml_node node) {
        while (node && !isElement(node)) node = node.next_sibling();
        return node;
    };
    pugi::xml_node x = next(a.first_child()), y = next(b.first_child());
    for (; x && y; x = next(x.next_sibling()), y = next(y.next_sibling())) {
        if (!areAlike(x, y)) return false;
    }
    return !x && !y;
}

}  // namespace

struct Xml::Document {
    pugi::xml_document tree;
    std::unordered_set<const void*> inNamespaces;  // elements with a prefix, or below a default namespace

    /// Notes the elements in namespaces; false when the tree is too deep.
    bool survey(pugi::xml_node node, bool hasDefault, int depth) {
        if (depth > DEPTH_LIMIT) return false;
        if (const pugi::xml_attribute space = node.attribute("xmlns")) hasDefault = *space.value() != '\0';
        if (hasDefault || contains(node.name(), ":")) inNamespaces.insert(node.internal_object());
        return std::ranges::all_of(node.children(), [&](const pugi::xml_node& child) {
            return !isElement(child) || survey(child, hasDefault, depth + 1);
        });
    }
    bool isPlain(const pugi::xml_node& node, std::string_view name) const {
        return isElement(node) && name == node.name() && !inNamespaces.contains(node.internal_object());
    }
};

Xml::Xml(std::shared_ptr<Document> document, void* node) : _document(std::move(document)), _node(node) {}

Xml::Xml(std::string_view name) : _document(std::make_shared<Document>()) {
    _node = _document->tree.append_child(std::string(name).c_str()).internal_object();
}

std::optional<Xml> parseXml(std::string_view text) {
    text = text.substr(0, text.find_last_not_of('\0') + 1);
    // A zero byte would end the text for the library, whatever follows it.
    if (text.size() > SIZE_LIMIT || contains(text, std::string_view("\0", 1))) return std::nullopt;
    auto document = std::make_shared<Xml::Document>();
    if (!document->tree.load_buffer(text.data(), text.size(), READING, pugi::encoding_utf8)) return std::nullopt;
    pugi::xml_node root;
    for (const pugi::xml_node node : document->tree.children()) {
        if (isText(node) && !trimWhite(node.value()).empty()) return std::nullopt;
        if (!isElement(node)) continue;
        if (root) return std::nullopt;
        root = node;
    }
    if (!root || !document->survey(root, false, 0)) return std::nullopt;
    return Xml(std::move(document), root.internal_object());
}

std::string Xml::name() const {
    const std::string_view name = nodeOf(_node).name();
    return std::string(name.substr(name.find(':') + 1));
}

Xml Xml::child(std::string_view path) const {
    const size_t slash = path.find('/');
    const std::string_view name = path.substr(0, slash);
    for (const pugi::xml_node node : nodeOf(_node).children()) {
        if (!_document->isPlain(node, name)) continue;
        const Xml found(_document, node.internal_object());
        return slash == std::string_view::npos ? found : found.child(path.substr(slash + 1));
    }
    return {};
}

std::vector<Xml> Xml::children(std::string_view name) const {
    std::vector<Xml> found;
    for (const pugi::xml_node node : nodeOf(_node).children()) {
        if (_document->isPlain(node, name)) found.push_back({_document, node.internal_object()});
    }
    return found;
}

std::vector<Xml> Xml::children() const {
    std::vector<Xml> found;
    for (const pugi::xml_node node : nodeOf(_node).children()) {
        if (isElement(node)) found.push_back({_document, node.internal_object()});
    }
    return found;
}

Xml Xml::childWhere(std::string_view name, std::string_view attribute, std::string_view value) const {
    for (const Xml& child : children(name)) {
        if (child.attribute(attribute) == value) return child;
    }
    return {};
}

std::string Xml::attribute(std::string_view name) const {
    return nodeOf(_node).attribute(std::string(name).c_str()).value();
}

std::string Xml::text() const {
    const pugi::xml_node node = nodeOf(_node);
    if (std::ranges::any_of(node.children(), isElement)) return write();
    return std::string(trimWhite(allText(node)));
}

std::string Xml::rawText() const {
    return allText(nodeOf(_node));
}

Xml Xml::add(std::string_view name) {
    return {_document, nodeOf(_node).append_child(std::string(name).c_str()).internal_object()};
}

Xml& Xml::addText(std::string_view name, std::string_view text) {
    add(name).setText(text);
    return *this;
}

Xml& Xml::addCopy(const Xml& element) {
    nodeOf(_node).append_copy(nodeOf(element._node));
    return *this;
}

Xml& Xml::set(std::string_view attribute, std::string_view value) {
    pugi::xml_node node = nodeOf(_node);
    const std::string name(attribute);
    pugi::xml_attribute place = node.attribute(name.c_str());
    if (!place) place = node.append_attribute(name.c_str());
    place.set_value(std::string(value).c_str());
    return *this;
}

Xml& Xml::setText(std::string_view text) {
    pugi::xml_node node = nodeOf(_node);
    node.remove_children();
    if (!text.empty()) node.append_child(pugi::node_pcdata).set_value(std::string(text).c_str());
    return *this;
}

std::string Xml::write() const {
    if (!_node) return "";
    Writer writer;
    nodeOf(_node).print(writer, "", pugi::format_indent, pugi::encoding_utf8);
    return std::string(trimWhite(writer.text));
}

bool Xml::sameContent(const Xml& other) const {
    return _node && other._node ? areAlike(nodeOf(_node), nodeOf(other._node)) : _node == other._node;
}

}  // namespace tilvora
