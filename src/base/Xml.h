#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace tilvora {

/// An element of a document, cheap to copy. A missing one is an empty element: everything in it reads as "",
/// so paths can be followed without a question on the way.
///
///     xml.child("mobile/check_internet/checkURL").text()
class Xml {
public:
    Xml() = default;
    /// The root of a new document.
    explicit Xml(std::string_view name);

    explicit operator bool() const { return _node != nullptr; }
    /// Without a prefix.
    std::string name() const;

    /// By exact names, one below the other; one inside a namespace does not match.
    Xml child(std::string_view path) const;
    std::vector<Xml> children(std::string_view name) const;
    std::vector<Xml> children() const;
    /// The first child of that name whose attribute has that value.
    Xml childWhere(std::string_view name, std::string_view attribute, std::string_view value) const;
    std::string attribute(std::string_view name) const;

    /// Without white space at its ends; an element with children reads as its own markup.
    std::string text() const;
    /// With all blanks and breaks.
    std::string rawText() const;

    // Building. Both answer the element itself or the new one, so that calls can follow each other.
    Xml add(std::string_view name);
    /// A child that only holds a text.
    Xml& addText(std::string_view name, std::string_view text);
    /// A copy of another document's element.
    Xml& addCopy(const Xml& element);
    Xml& set(std::string_view attribute, std::string_view value);
    /// Replaces all that is in the element. Children taken from it before must not be used any more.
    Xml& setText(std::string_view text);

    /// Without declaration and indentation, one element a line, empty ones as `<x />`.
    std::string write() const;
    /// The same names, attributes, texts and children, whatever the white space between them.
    bool sameContent(const Xml& other) const;

private:
    struct Document;
    friend std::optional<Xml> parseXml(std::string_view);
    Xml(std::shared_ptr<Document> document, void* node);

    std::shared_ptr<Document> _document;
    void* _node = nullptr;
};

/// None when the text is not one root element, perhaps between comments; larger than 16 MiB; or nested deeper than 200.
std::optional<Xml> parseXml(std::string_view text);

}  // namespace tilvora
