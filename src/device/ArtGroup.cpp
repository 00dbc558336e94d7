#include "device/ArtGroup.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/Background.h"
#include "base/Crypto.h"
#include "base/Files.h"
#include "base/Loose.h"
#include "base/Time.h"
#include "device/Image.h"
#include "device/art/ArtSheet.h"
#include "device/art/Piece.h"
#include "device/render/Pages.h"

namespace tilvora {

/// A named part as it will stand in the tree, in pixels.
struct ArtPart {
    std::string name;
    Point place;
    double alpha = 1;
    Rect box;                                        // of its own picture, painted or not
    int picture = -1;                                // its number among the group's
    std::optional<std::array<double, 4>> slices;     // of the picture
    std::vector<std::unique_ptr<ArtPart>> children;  // nameless ones are drawings between the named
};

struct ArtGroup::Picture {
    Drawing drawing;
    Raster raster;
    Texture texture;
    Point place;
    bool hasFailed = false;
};

namespace {

constexpr const char* FORMAT = "1";  // counts up when the same SVG gives other pixels

/// One picture of a symbol. Its box is that of its shapes, so that empty boxes for texts have one too.
class ArtPiece final : public Image {
public:
    ArtPiece(const Texture& texture, Point place, const Rect& box) : Image(texture, {-place.x, -place.y}), _box(box) {}

protected:
    Rect contentBox() const override { return _box; }

private:
    Rect _box;
};

Matrix linear(const Matrix& matrix) {
    return {matrix.a, matrix.b, matrix.c, matrix.d, 0, 0};
}

/// Turns a piece into parts and collects what has to be drawn.
class Planner {
public:
    Planner(const SymbolFile& file, std::vector<Drawing>& drawings) : _file(file), _drawings(drawings) {}

    std::unique_ptr<ArtPart> plan(const Piece& piece, const Matrix& outside) {
        auto part = std::make_unique<ArtPart>();
        part->name = piece.name;
        const Point origin = (outside * piece.matrix).apply(Point{});
        part->place = origin;
        part->alpha = piece.alpha;
        const Matrix toPixels = linear(outside * piece.matrix);
        if (piece.isFlat()) {
            part->box = toPixels.apply(piece.box());
            part->picture = add(drawingOf(_file, _ancestors, piece, toPixels));
            if (piece.slices) {
                part->slices = *piece.slices;
                for (size_t i = 0; i < 4; ++i) (*part->slices)[i] *= std::abs(i % 2 == 0 ? toPixels.a : toPixels.d);
            }
            return part;
        }
        _ancestors.push_back(&piece);
        for (const Piece::Item& item : piece.items) {
            if (item.strokes) {
                auto between = std::make_unique<ArtPart>();
                between->box = toPixels.apply(item.strokes->box);
                between->picture = add(drawingOf(_file, _ancestors, *item.strokes, toPixels));
                part->children.push_back(std::move(between));
            } else if (item.piece->isVisible) {
                part->children.push_back(plan(*item.piece, toPixels));
            }
        }
        _ancestors.pop_back();
        return part;
    }

private:
    int add(Drawing drawing) {
        _drawings.push_back(std::move(drawing));
        return static_cast<int>(_drawings.size()) - 1;
    }

    const SymbolFile& _file;
    std::vector<Drawing>& _drawings;
    std::vector<const Piece*> _ancestors;
};

}  // namespace

ArtGroup::ArtGroup(std::string label) : _label(std::move(label)) {}

ArtGroup::~ArtGroup() {
    for (const std::weak_ptr<Node>& made : _made) {
        if (const NodePtr node = made.lock()) node->destroy();
    }
}

void ArtGroup::add(const Symbol& symbol, const std::string& alias) {
    if (!symbol) return;
    std::vector<Drawing> drawings;
    std::unique_ptr<ArtPart> part = Planner(*symbol._file, drawings).plan(*symbol._piece, {});
    part->place = {};
    const int first = static_cast<int>(_pictures.size());
    const auto renumber = [first](auto&& self, ArtPart& each) -> void {
        if (each.picture >= 0) each.picture += first;
        for (const auto& child : each.children) self(self, *child);
    };
    renumber(renumber, *part);
    for (Drawing& drawing : drawings)
        _pictures.push_back(std::make_shared<Picture>(Picture{.drawing = std::move(drawing)}));
    _parts[alias] = std::move(part);
}

void ArtGroup::start(std::weak_ptr<const void> life, std::function<void(bool)> done) {
    _life = std::move(life);
    _done = std::move(done);
    if (_isReady || !Pages::exists()) {  // done before, or nobody will see it
        time().after(0, this, &ArtGroup::finish, true);
        return;
    }
    std::string all = FORMAT;
    for (const auto& picture : _pictures) {
        const Rect& box = picture->drawing.box;
        all += picture->drawing.svg + toText(box.x) + ',' + toText(box.y) + ',' + toText(box.width) + ',' +
               toText(box.height) + '\n';
    }
    _path = files().cacheDirectory() + "/art/" + sha256Hex(all).substr(0, 32);
    inBackground([path = _path] { return ArtSheet::read(path); }, this, &ArtGroup::onRead);
}

void ArtGroup::onRead(std::shared_ptr<const ArtSheet>& sheet) {
    _isCached = sheet && sheet->entries().size() == _pictures.size();
    _isCached ? onSheet(sheet) : drawAll();
}

void ArtGroup::drawAll() {
    _waiting = _pictures.size();
    std::vector<std::shared_ptr<Picture>> order = _pictures;
    // The large ones first, so that no worker ends long after the others.
    std::ranges::sort(order, std::greater(),
                      [](const auto& picture) { return picture->drawing.box.width * picture->drawing.box.height; });
    for (const std::shared_ptr<Picture>& picture : order) {
        inBackground(
            [picture] {
                try {
                    picture->raster = rasterise(picture->drawing.svg, picture->drawing.box);
                } catch (const std::runtime_error&) {
                    picture->hasFailed = true;
                }
                return picture;
            },
            this, &ArtGroup::onDrawn);
    }
    if (order.empty()) finish(true);
}

void ArtGroup::onDrawn(std::shared_ptr<Picture>& picture) {
    _hasFailed |= picture->hasFailed;
    if (--_waiting > 0) return;
    if (_hasFailed) return finish(false);
    inBackground(
        [path = _path, pictures = _pictures] {
            std::vector<Raster> rasters;
            for (const auto& each : pictures) rasters.push_back(std::move(each->raster));
            return ArtSheet::make(path, rasters);
        },
        this, &ArtGroup::onSheet);
}

void ArtGroup::onSheet(std::shared_ptr<const ArtSheet>& sheet) {
    // The tallest first: so they stand close together.
    std::vector<size_t> order(_pictures.size());
    std::iota(order.begin(), order.end(), size_t{0});
    std::ranges::sort(order, std::greater(), [&](size_t i) { return sheet->entries()[i].height; });
    Bitmap pixels;
    for (const size_t i : order) {
        const ArtSheet::Entry& entry = sheet->entries()[i];
        _pictures[i]->place = {double(entry.x), double(entry.y)};
        _pictures[i]->drawing = {};
        if (entry.width == 0) continue;
        sheet->copy(i, pixels);
        _pictures[i]->texture = Texture::of(pixels, [sheet, i] { return sheet->bitmap(i); });
    }
    sheet->rest();
    finish(true);
}

void ArtGroup::finish(bool isReady) {
    _isReady = isReady;
    if (const auto done = std::exchange(_done, nullptr); done && !_life.expired()) done(isReady);
}

NodePtr ArtGroup::make(const std::string& alias) {
    const auto found = _parts.find(alias);
    if (!_isReady || found == _parts.end()) return nullptr;
    NodePtr node = build(*found->second);
    node->setName(alias);
    std::erase_if(_made, [](const auto& made) { return made.expired(); });
    _made.push_back(node);
    return node;
}

NodePtr ArtGroup::build(const ArtPart& part) {
    NodePtr node;
    if (part.picture >= 0) {
        const Picture& picture = *_pictures[static_cast<size_t>(part.picture)];
        const auto piece = std::make_shared<ArtPiece>(picture.texture, picture.place, part.box);
        if (part.slices) piece->setSlices((*part.slices)[0], (*part.slices)[1], (*part.slices)[2], (*part.slices)[3]);
        node = piece;
    } else {
        node = std::make_shared<Node>();
    }
    node->setName(part.name);
    node->setPosition(part.place);
    node->setAlpha(part.alpha);
    for (const auto& child : part.children) node->add(build(*child));
    return node;
}

}  // namespace tilvora
