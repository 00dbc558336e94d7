/*
 * Gets the pictures for a list of drawings, from a sheet on disk or by rasterising them, and makes
 * textures of them. Background work hands its results back step by step: reading leads either
 * straight to the textures or to drawing, and the last finished drawing starts the making of a
 * sheet. Numbers of drawings, rasters, entries and pictures are the same throughout, whatever
 * order the work is done in.
 */
#include "device/art/ArtSet.h"

#include <algorithm>
#include <map>
#include <numeric>

#include "base/Background.h"
#include "base/Crypto.h"
#include "base/Files.h"
#include "base/Loose.h"
#include "base/TextTools.h"
#include "device/art/ArtSheet.h"
#include "device/art/Measures.h"
#include "device/render/Pages.h"

namespace tilvora {

namespace {

constexpr const char* FORMAT = "2";  // to be raised when the same SVG gives other pixels

// The path is also the key for sharing, so whatever changes the pixels has to go into it. The font
// mark is added only where there is text, so other pictures outlive a change of fonts.
std::string pathFor(const std::vector<Drawing>& drawings) {
    std::string all = FORMAT;
    if (std::ranges::any_of(drawings, [](const Drawing& drawing) { return contains(drawing.svg, "<text"); }))
        all += fontMark();
    for (const Drawing& drawing : drawings) {
        all += drawing.svg;
        for (const double number : {drawing.box.x, drawing.box.y, drawing.box.width, drawing.box.height})
            all += toText(number) + ' ';
    }
    return files().cacheDirectory() + "/art/" + sha256Hex(all).substr(0, 32);
}

/// Numbers from 0 up, those with the largest measure first.
template <class Measure>
std::vector<size_t> largestFirst(size_t count, Measure measure) {
    // Measures 5, 9, 5 give 1, 0, 2: equals keep their order.
    std::vector<size_t> order(count);
    std::iota(order.begin(), order.end(), size_t{0});
    std::ranges::stable_sort(order, std::greater(), measure);
    return order;
}

}  // namespace

std::shared_ptr<ArtSet> ArtSet::of(std::vector<Drawing> drawings) {
    static std::map<std::string, std::weak_ptr<ArtSet>> inUse;
    std::erase_if(inUse, [](const auto& each) { return each.second.expired(); });
    const std::string path = pathFor(drawings);
    std::shared_ptr<ArtSet> set = inUse[path].lock();
    // A failed set is replaced, so asking again tries again.
    if (!set || set->hasFailed()) inUse[path] = set = std::make_shared<ArtSet>(path, std::move(drawings));
    return set;
}

ArtSet::ArtSet(std::string path, std::vector<Drawing> drawings)
    : _path(std::move(path)), _drawings(std::move(drawings)), _pictures(_drawings.size()) {
    if (_drawings.empty() || !Pages::exists()) {  // they will not be shown
        // No event is sent here, so callers have to ask `isSettled()` before they wait for one.
        _isSettled = true;
    } else {
        inBackground([path = _path] { return ArtSheet::read(path); }, this, &ArtSet::onRead);
    }
}

void ArtSet::onRead(std::shared_ptr<const ArtSheet>& sheet) {
    // A sheet with another count could not be matched to the drawings by number.
    _isCached = sheet && sheet->entries().size() == _drawings.size();
    _isCached ? onSheet(sheet) : drawAll();
}

void ArtSet::drawAll() {
    _waiting = _drawings.size();
    _rasters.resize(_drawings.size());
    // The order is complete before the loop starts, so moving drawings away inside it does no
    // harm.
    const auto size = [this](size_t i) { return _drawings[i].box.width * _drawings[i].box.height; };
    // So that no worker ends long after the others.
    for (const size_t i : largestFirst(_drawings.size(), size)) {
        inBackground(
            [i, drawing = std::move(_drawings[i])] { return Drawn{i, true, rasterise(drawing.svg, drawing.box)}; },
            this, &ArtSet::onDrawn);
    }
    _drawings.clear();
}

void ArtSet::onDrawn(Drawn& drawn) {
    _hasFailed |= !drawn.isFine;
    if (drawn.isFine) _rasters[drawn.number] = std::move(drawn.raster);
    // Even after a failure the others are awaited, and only the last one settles the set.
    if (--_waiting > 0) return;
    if (_hasFailed) return settle();
    inBackground([path = _path, rasters = std::move(_rasters)] { return ArtSheet::make(path, rasters); }, this,
                 &ArtSet::onSheet);
}

void ArtSet::onSheet(std::shared_ptr<const ArtSheet>& sheet) {
    Bitmap pixels;
    // Pictures of one height stand close together.
    const auto height = [&](size_t i) { return sheet->entries()[i].height; };
    for (const size_t i : largestFirst(_pictures.size(), height)) {
        const ArtSheet::Entry& entry = sheet->entries()[i];
        if (entry.width == 0) continue;
        sheet->copy(i, pixels);
        // The function can supply the same pixels again. It holds the sheet, so the mapping lives
        // as long as it does.
        _pictures[i] = {Texture::of(pixels, [sheet, i] { return sheet->bitmap(i); }),
                        {double(entry.x), double(entry.y)}};
    }
    sheet->rest();
    settle();
}

void ArtSet::settle() {
    _isSettled = true;
    _drawings.clear();
    _rasters.clear();
    // Sent last, so that listeners find the set settled and its pictures in place.
    send(ART_SETTLED);
}

}  // namespace tilvora
