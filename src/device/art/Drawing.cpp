/*
 * Writes pieces and strokes as SVG text, together with the box they take up in pixels. A piece is
 * written recursively, each one in a group with its matrix, and the result is wrapped in the
 * attributes of its ancestors and one matrix that leads to pixels. The shared definitions are
 * gathered last, because only the finished text shows which ones are needed. The pixel matrix is
 * also handed down through the recursion, where it serves to place the cuts of stretched pieces.
 */
#include "device/art/Drawing.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <sstream>
#include <utility>

#include "base/Loose.h"
#include "device/art/SymbolFile.h"

namespace tilvora {

std::string matrixText(const Affine& m) {
    std::ostringstream text;
    // The usual six digits would be too coarse for large shifts: 1234.5678 would become 1234.57.
    text.precision(9);
    text << " transform=\"matrix(" << m.a << ' ' << m.b << ' ' << m.c << ' ' << m.d << ' ' << m.tx << ' ' << m.ty
         << ")\"";
    return text.str();
}

namespace {

void write(const Piece& piece, const Affine& toPixels, std::string& svg);

void writeItems(const Piece& piece, const Affine& toPixels, std::string& svg) {
    svg += "<g" + piece.attributes + piece.clip + ">";
    for (const Piece::Item& item : piece.items) {
        if (item.strokes) {
            svg += item.strokes->svg;
        } else if (item.piece->isVisible) {
            // The matrix handed down includes the piece's own, though `write` puts only the latter
            // into the text, as the groups around it supply the rest.
            write(*item.piece, toPixels * item.piece->matrix, svg);
        }
    }
    svg += "</g>";
}

/// The width or the height of a piece.
struct Length {
    double start, end;
    double size() const { return end - start; }
    bool operator==(const Length&) const = default;
};
/// Where a stretched length and the natural one are cut: each part of the first shows the same part of the second.
struct Cells {
    std::vector<double> shown, natural;
};
/// `first` and `last` are the edges that keep their size. `scale` and `shift` lead to pixels: cuts lie on whole ones,
/// so no seam is seen.
Cells cut(const Length& natural, const Length& shown, double first, double last, double scale, double shift) {
    const double room = 4 / scale;  // for soft edges
    if (shown == natural) return {{shown.start - room, shown.end + room}, {shown.start - room, shown.end + room}};
    // Edges that do not fit shrink together: two of 10 in a length of 10 are halved, and both cuts
    // fall on 5.
    const double squeeze = std::min(1.0, shown.size() / (first + last));
    const auto onPixel = [=](double at) { return (std::round(at * scale + shift) - shift) / scale; };
    const double one = onPixel(shown.start + first * squeeze), two = onPixel(shown.end - last * squeeze);
    return {{shown.start - room, one, two, shown.end + room},
            {natural.start - room / squeeze, natural.start + (one - shown.start) / squeeze,
             natural.end - (shown.end - two) / squeeze, natural.end + room / squeeze}};
}

/// Each cell is a window on the whole piece.
void writeStretched(const Piece& piece, const Affine& toPixels, std::string& svg) {
    const Rect natural = piece.naturalBox(), shown = piece.box();
    const auto [left, top, right, bottom] = *piece.slices;
    const Cells x = cut({natural.x, natural.right()}, {shown.x, shown.right()}, left, right, toPixels.a, toPixels.tx);
    const Cells y = cut({natural.y, natural.bottom()}, {shown.y, shown.bottom()}, top, bottom, toPixels.d, toPixels.ty);
    std::string content;
    // Written once and repeated in each cell, up to nine times; a direction that is not stretched
    // has only one cell.
    writeItems(piece, toPixels, content);
    for (size_t row = 0; row + 1 < y.shown.size(); ++row) {
        for (size_t column = 0; column + 1 < x.shown.size(); ++column) {
            const double width = x.shown[column + 1] - x.shown[column], height = y.shown[row + 1] - y.shown[row];
            const double from = x.natural[column + 1] - x.natural[column], below = y.natural[row + 1] - y.natural[row];
            // The middle cell vanishes when the edges take up the whole length, and a view box
            // without a size would show nothing.
            if (width <= 0 || height <= 0 || from <= 0 || below <= 0) continue;
            std::ostringstream cell;
            cell.precision(9);
            cell << "<svg x=\"" << x.shown[column] << "\" y=\"" << y.shown[row] << "\" width=\"" << width
                 << "\" height=\"" << height << "\" viewBox=\"" << x.natural[column] << ' ' << y.natural[row] << ' '
                 << from << ' ' << below << "\" preserveAspectRatio=\"none\" overflow=\"hidden\">" << content
                 << "</svg>";
            svg += cell.str();
        }
    }
}

void write(const Piece& piece, const Affine& toPixels, std::string& svg) {
    svg += "<g" + matrixText(piece.matrix) + (piece.alpha < 1 ? " opacity=\"" + toText(piece.alpha) + "\"" : "") + ">";
    const bool isStretched = piece.slices && (piece.stretched.width > 0 || piece.stretched.height > 0);
    isStretched ? writeStretched(piece, toPixels, svg) : writeItems(piece, toPixels, svg);
    svg += "</g>";
}

/// The shared shapes and colours that a text refers to, and those that these refer to.
std::string definitionsFor(const SymbolFile& file, const std::string& svg) {
    std::set<std::string> found;
    std::vector<std::string> texts{svg};
    std::string definitions;
    while (!texts.empty()) {
        const std::string text = std::move(texts.back());
        texts.pop_back();
        // Colours such as #ff0000 are found as well, but are passed over unless a definition has
        // that name.
        for (size_t at = text.find('#'); at != std::string::npos; at = text.find('#', at + 1)) {
            // In "url(#glow)" the sign is at 4 and the bracket at 9, which leaves the 4 letters of
            // "glow".
            const std::string id = text.substr(at + 1, text.find_first_of(")\"'", at) - at - 1);
            const auto known = file.definitions.find(id);
            // Each definition is taken once, so those that refer to each other in a circle come to
            // an end. Only new ones are searched in turn.
            if (known == file.definitions.end() || !found.insert(id).second) continue;
            definitions += known->second;
            texts.push_back(known->second);
        }
    }
    return definitions.empty() ? "" : "<defs>" + definitions + "</defs>";
}

Drawing finished(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const std::string& content,
                 const Affine& toPixels, const Rect& box) {
    std::string svg = "<g" + matrixText(toPixels) + ">", end = "</g>";
    for (const Piece* ancestor : ancestors) {
        // Only the attributes are written, as `toPixels` has to contain the ancestors' matrices
        // already.
        svg += "<g" + ancestor->attributes + ">";
        end += "</g>";
    }
    svg += content + end;
    // The whole text is searched, since the attributes of ancestors may refer to definitions too.
    return {definitionsFor(file, svg) + svg, toPixels.apply(box)};
}

}  // namespace

Drawing drawingOf(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const Piece::Strokes& strokes,
                  const Affine& toPixels) {
    return finished(file, ancestors, strokes.svg, toPixels, strokes.box);
}

Drawing drawingOf(const SymbolFile& file, const std::vector<const Piece*>& ancestors, const Piece& piece,
                  const Affine& toPixels) {
    std::string content;
    const std::unique_ptr<Piece> alone = piece.copy();
    // The matrix is already part of `toPixels`, and the planned part carries the alpha; left in
    // the copy, both would take effect twice.
    alone->matrix = {};
    alone->alpha = 1;
    write(*alone, toPixels, content);
    return finished(file, ancestors, content, toPixels, piece.box());
}

}  // namespace tilvora
