/*
 * Turns a tree of pieces into a tree of parts, and the shapes it meets into a list of drawings
 * that the parts refer to by number. The search walks down from the root to the wanted piece,
 * multiplying matrices on its way, and planning then goes on below it. Both share one stack of
 * ancestors, which tells each drawing whose attributes it inherits, so a piece must be on it while
 * its items are planned.
 */
#include "device/art/ArtPlan.h"

#include <cmath>

#include "device/art/SymbolFile.h"

namespace tilvora {

namespace {

Affine placedAt(const Affine& matrix, Point place) {
    return {matrix.a, matrix.b, matrix.c, matrix.d, place.x, place.y};
}

class Planner {
public:
    Planner(const SymbolFile& file, double density, std::vector<Drawing>& drawings)
        : _file(file), _density(density), _drawings(drawings) {}

    /// Goes down to the wanted piece. Those on the way hand down their colours and places.
    std::optional<ArtPart> find(const Piece& from, const Piece& wanted, Flat flat, const Affine& outside) {
        // Compared by address: a copy of a piece would not be found.
        if (&from == &wanted) {
            // It will stand by itself, with its origin at a whole pixel.
            const Affine toStage = outside * from.matrix;
            // The shift cancels the piece's own place. With nothing outside and a piece at (30,
            // 40), `outside` gets (-30, -40) and the part's place becomes (0, 0).
            ArtPart part = plan(from, flat, placedAt(outside, {outside.tx - toStage.tx, outside.ty - toStage.ty}), {});
            // Nothing was passed on the way, so this is the root.
            if (_ancestors.empty()) part.box = placedAt(toStage, {}).apply(_file.boxOf(from));
            return part;
        }
        _ancestors.push_back(&from);
        for (const Piece::Item& item : from.items) {
            if (!item.piece) continue;
            if (auto found = find(*item.piece, wanted, flat, outside * from.matrix)) return found;
        }
        _ancestors.pop_back();
        return std::nullopt;
    }

private:
    /// `outside` leads to the parent's units on the stage, `onSymbol` is where the parent's origin lies on the whole
    /// symbol.
    ArtPart plan(const Piece& piece, Flat flat, const Affine& outside, Point onSymbol) {
        const Affine toParent = outside * piece.matrix;
        ArtPart part{.name = piece.name, .place = {toParent.tx, toParent.ty}, .alpha = piece.alpha};
        part.isVisible = piece.isVisible;
        onSymbol = {onSymbol.x + part.place.x, onSymbol.y + part.place.y};
        const Affine toStage = placedAt(toParent, {});
        if (flat == Flat::Yes || piece.isFlat()) {
            addPicture(part, piece, piece.box(), toStage, onSymbol);
            if (!piece.slices) return part;
            part.slices = *piece.slices;
            // The order is left, top, right, bottom, so even ones follow the width. A left edge of
            // 10 under a scale of -2 becomes 20.
            for (size_t i = 0; i < 4; ++i) (*part.slices)[i] *= std::abs(i % 2 == 0 ? toStage.a : toStage.d);
            return part;
        }
        // Loose strokes inherit this piece's attributes. A flat piece is not pushed, as its
        // drawing writes its own.
        _ancestors.push_back(&piece);
        for (const Piece::Item& item : piece.items) {
            if (item.piece) {
                part.children.push_back(plan(*item.piece, Flat::No, toStage, onSymbol));
            } else {
                addPicture(part.children.emplace_back(), *item.strokes, item.strokes->box, toStage, onSymbol);
            }
        }
        _ancestors.pop_back();
        return part;
    }

    template <class Drawn>
    void addPicture(ArtPart& part, const Drawn& drawn, const Rect& box, const Affine& toStage, Point onSymbol) {
        part.box = toStage.apply(box);
        part.picture = static_cast<int>(_drawings.size());
        // Pixels are those of the whole symbol, so that its parts stay sharp and fit together.
        const auto fraction = [this](double place) { return place * _density - std::floor(place * _density); };
        // At density 2 a place of 10.3 is pixel 20.6, which leaves 0.6.
        const Point origin{fraction(onSymbol.x), fraction(onSymbol.y)};
        const Affine toPixels = placedAt(Affine{_density, 0, 0, _density, 0, 0} * toStage, origin);
        _drawings.push_back(drawingOf(_file, _ancestors, drawn, toPixels));
        _drawings.back().origin = origin;
    }

    const SymbolFile& _file;
    double _density;
    std::vector<Drawing>& _drawings;
    std::vector<const Piece*> _ancestors;
};

}  // namespace

ArtPart plan(const SymbolFile& file, const Piece& root, const Piece& piece, Flat flat, double density,
             std::vector<Drawing>& drawings) {
    // If the piece is not below the root, the part is empty and `drawings` is unchanged.
    return Planner(file, density, drawings).find(root, piece, flat, {}).value_or(ArtPart{});
}

}  // namespace tilvora
