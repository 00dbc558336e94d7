/*
 * Hands out symbols that can be changed freely while their files are read once and shared. A
 * Symbol holds the file, a copied tree of pieces and a pointer to one piece in that tree. Parts
 * from `child` share the tree with the symbol they come from, so a change through one shows in the
 * other, and the tree lives as long as one of them does. Where no piece was found, the setters do
 * nothing.
 */
#include "device/Symbols.h"

#include <cmath>
#include <map>
#include <mutex>

#include "base/Files.h"
#include "device/art/SymbolFile.h"

namespace tilvora {

Symbol symbol(const std::string& name) {
    // Files are read once for each application's folder.
    static std::map<std::string, std::shared_ptr<const SymbolFile>> known;
    // Guards `known` and is held while a file is read, so two threads cannot read the same one
    // twice.
    static std::mutex lock;
    const std::lock_guard guard(lock);
    const std::string path = files().appDirectory() + "/" + name;
    auto found = known.find(path);
    // A null result is stored as well, so a missing file is not looked for again.
    if (found == known.end()) found = known.emplace(path, SymbolFile::read(name)).first;
    Symbol symbol;
    if (!found->second) return symbol;
    symbol._file = found->second;
    symbol._root = symbol._file->root->copy();
    symbol._piece = symbol._root.get();
    return symbol;
}

namespace {

/// Where a piece stands in a copy of what it stands in.
Piece* twinOf(const Piece* piece, const Piece& original, Piece& copy) {
    // Walks both trees in step, which relies on the copy having the same items in the same order.
    if (piece == &original) return &copy;
    for (size_t i = 0; i < original.items.size(); ++i) {
        if (!original.items[i].piece) continue;
        if (Piece* found = twinOf(piece, *original.items[i].piece, *copy.items[i].piece)) return found;
    }
    return nullptr;
}

}  // namespace

Symbol Symbol::copy() const {
    Symbol copy = *this;
    if (!_piece) return copy;
    copy._root = _root->copy();
    // The copied pointer still leads into the old tree, so it is moved to the same piece in the
    // new one.
    copy._piece = twinOf(_piece, *_root, *copy._root);
    return copy;
}

Symbol Symbol::child(std::string_view name) const {
    Symbol child = *this;
    child._piece = _piece ? _piece->child(name) : nullptr;
    return child;
}

std::vector<std::string> Symbol::childNames() const {
    std::vector<std::string> names;
    if (!_piece) return names;
    for (const Piece::Item& item : _piece->items) {
        if (item.piece) names.push_back(item.piece->name);
    }
    return names;
}

Point Symbol::place() const {
    return _piece ? Point{_piece->matrix.tx, _piece->matrix.ty} : Point{};
}

Rect Symbol::box() const {
    if (!_piece) return {};
    // A whole symbol takes its box from the file, a part from its own piece; the matrix then
    // carries it into the surroundings.
    return _piece->matrix.apply(_piece == _root.get() ? _file->boxOf(*_piece) : _piece->box());
}

Symbol& Symbol::setPlace(Point place) {
    if (!_piece) return *this;
    _piece->matrix.tx = place.x;
    _piece->matrix.ty = place.y;
    return *this;
}

Symbol& Symbol::scale(double factor) {
    // Scaling to a height or width divides by the present one; for a size of 0 the factor is
    // infinite or not a number, and the symbol stays as it was.
    if (!_piece || !std::isfinite(factor)) return *this;
    Affine& matrix = _piece->matrix;
    matrix = {matrix.a * factor, matrix.b * factor, matrix.c * factor, matrix.d * factor, matrix.tx, matrix.ty};
    return *this;
}

bool Symbol::canStretch() const {
    return _piece && _piece->slices;
}

Symbol& Symbol::setWidth(double width) {
    if (!_piece || this->width() <= 0) return *this;
    if (_piece->slices) {
        // The stretched size is in the piece's own units, before its matrix: 386 wide at a scale
        // of 2 is stored as 193.
        _piece->stretched.width = width / std::abs(_piece->matrix.a);
    } else {
        const double factor = width / this->width();
        // Both `a` and `c` feed into x, so a turned piece gets the right width too, and its origin
        // stays in place.
        _piece->matrix.a *= factor;
        _piece->matrix.c *= factor;
    }
    return *this;
}

Symbol& Symbol::setHeight(double height) {
    if (!_piece || this->height() <= 0) return *this;
    if (_piece->slices) {
        _piece->stretched.height = height / std::abs(_piece->matrix.d);
    } else {
        const double factor = height / this->height();
        _piece->matrix.b *= factor;
        _piece->matrix.d *= factor;
    }
    return *this;
}

Symbol& Symbol::hide() {
    if (_piece) _piece->isVisible = false;
    return *this;
}

}  // namespace tilvora
