#include "device/render/Pages.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"

namespace tilvora {

namespace {

constexpr int MOST_SPARE = 8;     // empty pages that are kept,
constexpr double SPARE_TIME = 5;  // and for how many seconds; by then the next screen is shown
constexpr int GAP = 1;            // a clear pixel beside each picture, or its neighbours would be seen at its edges
constexpr int WHITE_ROOM = Page::WHITE + GAP;

/// A part of a row.
struct Run {
    int left = 0, right = 0;
    int width() const { return right - left; }
    Run with(const Run& other) const { return {std::max(left, other.left), std::min(right, other.right)}; }
};

/// The opaque pixels around the row's middle; none outside the picture.
Run solidRun(const Bitmap& picture, int y) {
    if (y < 0 || y >= picture.height) return {};
    constexpr uint32_t SOLID = 0xFF000000;
    const uint32_t* row = &picture.pixels[static_cast<size_t>(y) * static_cast<size_t>(picture.width)];
    Run run{picture.width / 2, picture.width / 2};
    while (run.left > 0 && row[run.left - 1] >= SOLID) --run.left;
    while (run.right < picture.width && row[run.right] >= SOLID) ++run.right;
    return run;
}

/// A large opaque rectangle: it grows from the middle row, up or down, to where it stays wider. It ends a pixel earlier
/// than the opaque pixels, since edges may be drawn softly.
Rect solidPart(const Bitmap& picture) {
    constexpr int SMALLEST = 32;  // pixels each way; less hides too little
    if (picture.width < SMALLEST || picture.height < SMALLEST) return {};
    int top = picture.height / 2, bottom = top + 1;
    Run run = solidRun(picture, top), above = solidRun(picture, top - 1), below = solidRun(picture, bottom);
    Rect best;
    while (run.width() > SMALLEST) {
        if (run.width() * (bottom - top) > best.width * best.height)
            best = {double(run.left), double(top), double(run.width()), double(bottom - top)};
        if (run.with(above).width() >= run.with(below).width()) {
            run = run.with(above);
            above = solidRun(picture, --top - 1);
        } else {
            run = run.with(below);
            below = solidRun(picture, ++bottom);
        }
    }
    return best.isEmpty() ? best : Rect{best.x + 1, best.y + 1, best.width - 2, best.height - 2};
}

/// A new sheet may hold anything, and on an old one other pictures stood there before.
void clearGaps(const Slot& slot, int width, int height) {
    const int left = std::max(slot.x - GAP, 0), right = slot.x + width;
    const Bitmap row(right + GAP - left, GAP), column(GAP, height);
    const gl::Sheet& sheet = slot.page->sheet;
    if (slot.y > 0) gl::upload(sheet, left, slot.y - GAP, row);
    if (slot.x > 0) gl::upload(sheet, left, slot.y, column);
    gl::upload(sheet, left, slot.y + height, row);
    gl::upload(sheet, right, slot.y, column);
}

}  // namespace

Pages::~Pages() {
    for (const auto& page : _pages) {
        gl::freeSheet(page->sheet);
        page->isLost = true;  // textures may live on
    }
}

std::shared_ptr<Page> Pages::add(int width, int height) {
    auto page = std::make_shared<Page>(width, height);
    if (page->shelves.take(WHITE_ROOM, WHITE_ROOM)) {
        Bitmap white(Page::WHITE, Page::WHITE);
        std::ranges::fill(white.pixels, 0xFFFFFFFF);
        gl::upload(page->sheet, 0, 0, white);
    }
    // Smaller pages stand at the end: whoever looks for room or a white corner comes to one of the common size first.
    const auto place = std::ranges::find_if(
        _pages, [&](const std::shared_ptr<Page>& other) { return other->sheet.width < std::min(width, SIZE); });
    return *_pages.insert(place, std::move(page));
}

/// The places of textures that went can be taken again.
void Pages::takeBackPlaces() {
    for (const auto& page : _pages) {
        for (const auto& [place, width] : page->left) page->shelves.giveBack(place, width);
        page->left.clear();
    }
}

/// Frees all empty pages but `spare` of them.
void Pages::freeEmpty(int spare) {
    std::erase_if(_pages, [&](const std::shared_ptr<Page>& page) {
        const bool isLeft = page.use_count() == 1 && --spare < 0;
        if (isLeft) gl::freeSheet(page->sheet);
        return isLeft;
    });
}

/// A few empty pages stay for the next screen, since new ones cost time, but not for long: each takes 4 MB.
void Pages::tidyUp() {
    takeBackPlaces();
    freeEmpty(MOST_SPARE);
    const bool isSpare = std::ranges::any_of(_pages, [](const auto& page) { return page.use_count() == 1; });
    if (isSpare && !time().isArmed(this, &Pages::freeSpare)) time().after(SPARE_TIME, this, &Pages::freeSpare);
}

void Pages::freeSpare() {
    takeBackPlaces();
    freeEmpty(0);
}

void Pages::setDrawing(bool isDrawing) {
    if (isDrawing) tidyUp();
    _isDrawing = isDrawing;
}

std::unique_ptr<Slot> Pages::find(int width, int height) {
    if (!_isDrawing) tidyUp();
    const int w = width + GAP, h = height + GAP;
    for (const auto& page : _pages) {
        if (const auto place = page->shelves.take(w, h)) return std::make_unique<Slot>(page, *place, w);
    }
    // What would fill much of a common page gets its own, with room for the white corner below.
    const int common = _pages.empty() ? FIRST : SIZE, whole = h + WHITE_ROOM;
    const bool isLarge = std::max(w, whole) > common || w * h > SIZE * SIZE / 2;
    const auto page = isLarge ? add(std::max(w, WHITE_ROOM), whole) : add(common, common);
    const auto place = page->shelves.take(w, h);
    return place ? std::make_unique<Slot>(page, *place, w) : nullptr;
}

const Slot* Pages::slotOf(const Texture& texture) {
    const Texture::Region& region = *texture._region;
    if (!region.slot || region.slot->page->isLost) put(texture, region.pixels());
    return region.slot.get();
}

void Pages::put(const Texture& texture, const Bitmap& pixels) {
    const Texture::Region& region = *texture._region;
    if (pixels.width != region.width || pixels.height != region.height || pixels.isEmpty()) {
        region.slot.reset();
        return;
    }
    region.slot = find(region.width, region.height);
    if (!region.slot) return;
    region.slot->solid = solidPart(pixels);
    gl::upload(region.slot->page->sheet, region.slot->x, region.slot->y, pixels);
    clearGaps(*region.slot, region.width, region.height);
}

Texture Pages::keep(const gl::Target& drawn, int width, int height) {
    const auto region = std::make_shared<Texture::Region>();
    region->width = width;
    region->height = height;
    region->slot = find(width, height);
    if (const Slot* slot = region->slot.get()) {
        clearGaps(*slot, width, height);
        glBindFramebuffer(GL_FRAMEBUFFER, drawn.frame);
        glBindTexture(GL_TEXTURE_2D, slot->page->sheet.id);
        glCopyTexSubImage2D(GL_TEXTURE_2D, 0, slot->x, slot->y, 0, 0, width, height);
    }
    return Texture(region);
}

const Page& Pages::any() {
    return _pages.empty() ? *add(FIRST, FIRST) : *_pages.front();
}

}  // namespace tilvora
