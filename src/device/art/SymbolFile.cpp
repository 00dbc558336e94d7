/*
 * Turns an SVG from the application's art into a tree of pieces with measured boxes. Shared
 * definitions are kept as text; then `readPiece` and `readItems` call each other down the
 * elements, making a piece of each one with an id and strokes of the rest. Once the tree is
 * complete, its strokes and clips are measured in one document and cut to the symbol's box. The
 * resulting extent stays in `drawn`, against which `boxOf` later compares a changed copy.
 */
#include "device/art/SymbolFile.h"

#include <cmath>
#include <cstdlib>
#include <numbers>
#include <optional>
#include <pugixml.hpp>
#include <sstream>
#include <utility>
#include <vector>

#include "base/Errors.h"
#include "base/Files.h"
#include "base/TextTools.h"
#include "device/art/Drawing.h"
#include "device/art/Measures.h"

namespace tilvora {

namespace {

// Printed raw, since added indentation could show up as blanks inside a text.
std::string textOf(const pugi::xml_node& node) {
    std::ostringstream text;
    node.print(text, "", pugi::format_raw | pugi::format_no_declaration);
    return text.str();
}

/// What a group hands down to what is in it.
bool isInherited(std::string_view attribute) {
    // Beginnings of names, so "stroke" takes in stroke-width too. Opacity is not among them:
    // nested ones multiply rather than replace each other, so it travels as `alpha`.
    for (const char* start : {"fill", "stroke", "font", "text-", "color", "letter-", "word-"}) {
        if (attribute.starts_with(start)) return true;
    }
    return false;
}

/// Colours and lines by name; an inner one replaces an outer.
using Attributes = std::map<std::string, std::string>;

void addInherited(Attributes& attributes, const pugi::xml_node& node) {
    for (const pugi::xml_attribute attribute : node.attributes()) {
        if (isInherited(attribute.name())) attributes[attribute.name()] = attribute.value();
    }
}

std::string textOf(const Attributes& attributes) {
    std::string text;
    for (const auto& [name, value] : attributes) text += " " + name + "=\"" + value + "\"";
    return text;
}

std::vector<double> numbersOf(const char* text) {
    std::vector<double> numbers;
    while (*text) {
        char* end = nullptr;
        const double number = std::strtod(text, &end);
        // No number starts here, so one character is skipped, be it comma, blank or letter. "10-5"
        // gives 10 and -5, as a sign begins a new number.
        if (end == text) {
            ++text;
        } else {
            numbers.push_back(number);
            text = end;
        }
    }
    return numbers;
}

// Steps are multiplied from left to right, so the last one written acts first on a point. No
// transform gives the identity.
Affine transformOf(const pugi::xml_node& node) {
    Affine result;
    std::string_view text = node.attribute("transform").value();
    while (true) {
        const size_t open = text.find('('), close = text.find(')');
        if (open == std::string_view::npos || close == std::string_view::npos) return result;
        // A comma after the previous step may still stand before the name, which is why only its
        // end is compared below.
        const std::string_view kind = trimWhite(text.substr(0, open));
        std::vector<double> n = numbersOf(std::string(text.substr(open + 1, close - open - 1)).c_str());
        const size_t given = n.size();
        // Numbers left out become 0: translate(5) moves by 5, 0 and rotate(90) turns about 0, 0.
        // `given` keeps the true count, because scale(2) must mean 2, 2.
        n.resize(6);
        if (kind.ends_with("translate")) {
            result = result * Affine{1, 0, 0, 1, n[0], n[1]};
        } else if (kind.ends_with("scale")) {
            result = result * Affine{n[0], 0, 0, given > 1 ? n[1] : n[0], 0, 0};
        } else if (kind.ends_with("rotate")) {
            const double angle = n[0] * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
            // Moves the centre to the origin, turns and moves back: rotate(90 10 0) takes 20, 0 to
            // 10, 10.
            result =
                result * Affine{1, 0, 0, 1, n[1], n[2]} * Affine{c, s, -s, c, 0, 0} * Affine{1, 0, 0, 1, -n[1], -n[2]};
        } else if (kind.ends_with("matrix")) {
            result = result * Affine{n[0], n[1], n[2], n[3], n[4], n[5]};
        }
        text.remove_prefix(close + 1);
    }
}

Point cornerOf(const pugi::xml_node& shape) {
    const auto number = [&](const char* name) { return shape.attribute(name).as_double(); };
    const std::string_view kind = shape.name();
    if (kind == "circle") return {number("cx") - number("r"), number("cy") - number("r")};
    if (kind == "ellipse") return {number("cx") - number("rx"), number("cy") - number("ry")};
    return {number("x"), number("y")};  // none in a path
}

class Reader {
public:
    explicit Reader(SymbolFile& file) : _file(file) {}

    void read(const pugi::xml_node& svg, const std::string& name) {
        // Without four numbers the box stays empty; then nothing is cut and `boxOf` returns the
        // copy's box as it is.
        const std::vector<double> view = numbersOf(svg.attribute("viewBox").value());
        if (view.size() == 4) _file.box = {view[0], view[1], view[2], view[3]};
        for (const pugi::xml_node defs : svg.children("defs")) {
            for (const pugi::xml_node shared : defs.children())
                _file.definitions[shared.attribute("id").value()] = textOf(shared);
        }
        // The element named like the file is the symbol; failing that, the whole document is.
        const pugi::xml_node root = svg.find_child_by_attribute("id", name.c_str());
        _file.root = readPiece(root ? root : svg);
        _file.root->name = name;
        // The root has no parent to be placed in, so its own transform is dropped.
        _file.root->matrix = {};
        // Must come last: it needs all definitions and a tree that no longer grows.
        measureStrokes();
    }

private:
    std::unique_ptr<Piece> readPiece(const pugi::xml_node& node) {
        auto piece = std::make_unique<Piece>();
        piece->name = node.attribute("id").value();
        piece->matrix = transformOf(node);
        piece->alpha = node.attribute("opacity").as_double(1);
        if (const std::vector<double> cuts = numbersOf(node.attribute("data-slice").value()); cuts.size() == 4)
            piece->slices = {cuts[0], cuts[1], cuts[2], cuts[3]};
        const std::string_view kind = node.name();
        if (kind == "g" || kind == "svg") {
            // What nameless groups around it handed down is merged with the group's own, which
            // wins.
            Attributes own = _around;
            addInherited(own, node);
            piece->attributes = textOf(own);
            if (const pugi::xml_attribute clip = node.attribute("clip-path"))
                piece->clip = " clip-path=\"" + std::string(clip.value()) + "\"";
            // Already written into this piece's attributes, so its contents start with none; put
            // back afterwards for the siblings.
            const Attributes outside = std::exchange(_around, {});
            readItems(node, *piece, {}, 1);
            _around = outside;
        } else {
            pugi::xml_document copy;
            pugi::xml_node shape = copy.append_copy(node);
            // The piece carries these now. Left in the shape they would act twice: opacity 0.5
            // would become 0.25.
            for (const char* own : {"id", "transform", "opacity"}) shape.remove_attribute(own);
            piece->attributes = textOf(_around);
            // The origin of a shape is its corner, like that of a picture or text which the code puts in its place.
            const Point corner = cornerOf(node);
            // Must cancel out with the inverse put around the strokes. For a circle with cx 50 and
            // r 20 the matrix gains 30 and the strokes move by -30, so it is seen where it was.
            const Affine toCorner{1, 0, 0, 1, corner.x, corner.y};
            piece->matrix = piece->matrix * toCorner;
            addStrokes(*piece, "<g" + matrixText(toCorner.inverted()) + ">" + textOf(shape) + "</g>");
        }
        return piece;
    }

    /// Groups without a name become no pieces: `outside` and `alpha` are what those around the node hand down.
    void readItems(const pugi::xml_node& node, Piece& piece, const Affine& outside, double alpha) {
        for (const pugi::xml_node child : node.children()) {
            const std::string_view kind = child.name();
            if (child.type() != pugi::node_element || kind == "defs" || kind == "title" || kind == "desc") continue;
            if (child.attribute("id")) {
                std::unique_ptr<Piece> part = readPiece(child);
                // The dissolved groups lie outside the part, so their matrix goes on the left and
                // acts after the part's own.
                part->matrix = outside * part->matrix;
                part->alpha *= alpha;
                piece.items.push_back({.piece = std::move(part)});
            } else if (kind == "g" &&
                       child.find_node([](const pugi::xml_node& inner) { return !!inner.attribute("id"); })) {
                // Dissolved because a named part lies somewhere below it. A nameless group without
                // one goes to the next branch whole, with its transform and opacity in its text.
                const Attributes before = _around;
                addInherited(_around, child);
                readItems(child, piece, outside * transformOf(child), alpha * child.attribute("opacity").as_double(1));
                _around = before;
            } else {
                std::string text = textOf(child);
                // What the dissolved groups handed down would be lost here, as strokes have no
                // matrix or alpha of their own.
                if (!_around.empty() || outside != Affine{} || alpha != 1) {
                    std::ostringstream group;
                    group << "<g" << textOf(_around) << " opacity=\"" << alpha << '"' << matrixText(outside) << ">"
                          << text << "</g>";
                    text = group.str();
                }
                addStrokes(piece, text);
            }
        }
    }

    static void addStrokes(Piece& piece, const std::string& text) {
        // Neighbouring strokes are joined into one item. A named part between them starts a new
        // one, which keeps the order of painting.
        if (!piece.items.empty() && piece.items.back().strokes) {
            piece.items.back().strokes->svg += text;
        } else {
            piece.items.push_back({.strokes = Piece::Strokes{text, {}}});
        }
    }

    void measureStrokes() {
        std::string svg = "<defs>";
        for (const auto& [id, text] : _file.definitions) svg += text;
        svg += "</defs>";
        std::vector<std::string> ids;
        std::vector<Rect*> all;
        collect(*_file.root, svg, ids, all);
        const std::vector<Rect> boxes = measuredBefore(svg, ids);
        // The pointers lead into the tree's items, so no item may be added or moved between
        // `collect` and here.
        for (size_t i = 0; i < all.size(); ++i) *all[i] = boxes[i];
        if (!_file.box.isEmpty()) cut(*_file.root, _file.box);
        // Taken after the cut, so that `drawn` holds the boxes which copies start with.
        _file.drawn = _file.root->box();
    }

    /// As in any viewer, nothing is seen outside the symbol's own box. What lies outside as a whole may be moved in.
    static void cut(Piece& piece, const Rect& seen) {
        for (Piece::Item& item : piece.items) {
            if (item.piece) {
                // The visible box goes down in the child's own units, hence the inverse.
                cut(*item.piece, item.piece->matrix.inverted().apply(seen));
            } else if (const Rect inside = item.strokes->box.intersected(seen); !inside.isEmpty()) {
                // With a box from 0 to 24, strokes from -5 to 10 shrink to 0 to 10, while those
                // from 30 to 40 keep theirs.
                item.strokes->box = inside;
            }
        }
    }

    // Writes the tree as one document, with a fresh id around each part to be measured; `ids` and
    // `boxes` grow in step. Matrices are left out on purpose: each box is wanted in its piece's
    // own units. Attributes are kept, since line width and font change the size.
    void collect(Piece& piece, std::string& svg, std::vector<std::string>& ids, std::vector<Rect*>& boxes) const {
        const auto add = [&](const std::string& shapes, Rect& box) {
            ids.push_back("measured-" + std::to_string(ids.size()));
            boxes.push_back(&box);
            svg += "<g id=\"" + ids.back() + "\">" + shapes + "</g>";
        };
        if (!piece.clip.empty()) add(clipShapes(piece.clip), piece.clipBox);
        svg += "<g" + piece.attributes + ">";
        for (Piece::Item& item : piece.items) {
            item.piece ? collect(*item.piece, svg, ids, boxes) : add(item.strokes->svg, item.strokes->box);
        }
        svg += "</g>";
    }

    std::string clipShapes(const std::string& clip) const {
        // From url(#a) this takes a, finds that definition and returns what stands between its
        // first and last tag. An unknown id gives no shapes.
        const size_t start = clip.find('#') + 1;
        const auto found = _file.definitions.find(clip.substr(start, clip.find(')') - start));
        if (found == _file.definitions.end()) return "";
        const size_t first = found->second.find('>') + 1;
        return found->second.substr(first, found->second.rfind('<') - first);
    }

    SymbolFile& _file;
    Attributes _around;  // of the nameless groups around what is read
};

}  // namespace

std::shared_ptr<const SymbolFile> SymbolFile::read(const std::string& name) {
    const std::optional<std::string> text = files().readApp("art/" + name + ".svg");
    pugi::xml_document document;
    // A blank that is the only content of an element is kept, as it can matter in a text.
    if (!text || !document.load_buffer(text->data(), text->size(), pugi::parse_default | pugi::parse_ws_pcdata_single))
        return nullptr;
    auto file = std::make_shared<SymbolFile>();
    // Well-formed XML can still fail here: measuring throws when librsvg refuses the document.
    if (!tolerated([&] { Reader(*file).read(document.child("svg"), name); })) return nullptr;
    return file;
}

Rect SymbolFile::boxOf(const Piece& copy) const {
    const Rect now = copy.box();
    if (box.isEmpty()) return now;
    // Keeps the margins around the parts: with a box 100 wide and parts 80 wide, parts grown to
    // 180 at the same x give a box 200 wide.
    return {box.x + (now.x - drawn.x), box.y + (now.y - drawn.y), box.width + (now.width - drawn.width),
            box.height + (now.height - drawn.height)};
}

}  // namespace tilvora
