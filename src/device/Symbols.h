#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "device/Geometry.h"

namespace tilvora {

struct Bitmap;
struct Piece;
struct SymbolFile;

/// A symbol of assets/art/, or a named part of one, free to change before it is drawn. Copies of this object share the
/// changes; `symbol` gives a fresh one each time. A part that is not there is empty: changes do nothing.
///
///     Symbol rack = symbol("obj_Rack_4");
///     rack.scaleToHeight(442 * k);
///     rack.child("sort_panel").setWidth(386);
///     rack.child("txtTimer").hide();
class Symbol {
public:
    Symbol() = default;
    explicit operator bool() const { return _piece != nullptr; }

    /// A named part directly in it.
    Symbol child(std::string_view name) const;
    std::vector<std::string> childNames() const;

    // Places and sizes are those of the part in what it stands in; a whole symbol stands by itself. Its box is the one
    // that its maker gave it, and grows and shrinks with what is moved and stretched at its edges.
    Point place() const;
    Rect box() const;
    double width() const { return box().width; }
    double height() const { return box().height; }

    Symbol& setPlace(Point place);
    Symbol& setX(double x) { return setPlace({x, place().y}); }
    Symbol& setY(double y) { return setPlace({place().x, y}); }
    Symbol& scale(double factor);
    Symbol& scaleToHeight(double height) { return scale(height / this->height()); }
    Symbol& scaleToWidth(double width) { return scale(width / this->width()); }
    /// A part that can stretch keeps its corners and edges, any other is scaled.
    bool canStretch() const;
    Symbol& setWidth(double width);
    Symbol& setHeight(double height);
    Symbol& hide();

private:
    friend Symbol symbol(const std::string&);
    friend class ArtGroup;
    friend Bitmap bitmapOf(const Symbol&, const Rect&);

    /// A copy with changes of its own.
    Symbol copy() const;

    std::shared_ptr<const SymbolFile> _file;
    std::shared_ptr<Piece> _root;
    Piece* _piece = nullptr;
};

/// Fresh from its file; empty when there is none.
Symbol symbol(const std::string& name);

}  // namespace tilvora
