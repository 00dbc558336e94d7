/*
 * Loads named pictures, one Item for a request, and hands the outcome to its listener. `add` drops
 * an item of the same name and leaves the start to a later turn, when `startNext` begins waiting
 * items up to a limit. A web address is looked up in the cache, then fetched if that form is
 * missing or too old; an address without "://" is fetched as a file and bypasses the cache. The
 * paths meet in `settle`, and `onSettled` then tells the listener, fills the free place and
 * reports when nothing is left to wait for.
 */
#include "device/PictureQueue.h"

#include <algorithm>
#include <optional>

#include "base/Background.h"
#include "base/Calendar.h"
#include "base/Fetch.h"
#include "base/Files.h"
#include "base/Http.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Picture.h"
#include "device/PictureCache.h"

namespace tilvora {

namespace {

constexpr size_t LARGEST = 8 << 20;             // bytes; a full screen as PNG has 4 million
// The product is computed as an int before it is widened: 86,400,000 fits, but 25 days would be
// 2,160,000,000, beyond a 32-bit int.
constexpr int64_t FRESH = 24 * 60 * 60 * 1000;  // milliseconds; people change their photos, but not by the hour

Bitmap read(const std::string& bytes, const PictureRequest& request) {
    Bitmap bitmap = decode(bytes);
    // Both sides must be given: 300 by 0 leaves the picture as decoded. Corners come last, so
    // their radius is not scaled along with the picture.
    if (request.width > 0 && request.height > 0)
        bitmap = (request.fills ? filling : fitted)(bitmap, request.width, request.height);
    return request.corner > 0 ? rounded(std::move(bitmap), request.corner) : bitmap;
}

}  // namespace

/// One picture on its way: from the cache, the network, or the older form in the cache when the network has none.
class PictureQueue::Item : public Owner {
public:
    Item(PictureQueue* queue, PictureRequest request, Callback<const LoadedPicture> done)
        : request(std::move(request)), _queue(queue), _done(std::move(done)) {
        // The parameter has been moved from by now, so the name comes from the member.
        picture.name = this->request.name;
    }

    void start() {
        isStarted = true;
        if (!contains(request.address, "://")) return fetchIt();
        inBackground(
            [cache = PictureCache(files()), request = request] {
                const std::optional<PictureCache::Kept> kept = cache.find(request.address);
                return kept ? Cached{read(kept->bytes, request), kept->since} : Cached{};
            },
            this, &Item::onCached);
    }
    void tell() const { _done(picture); }

    const PictureRequest request;
    LoadedPicture picture;
    bool isStarted = false, isSettled = false;

private:
    struct Cached {
        Bitmap bitmap;
        int64_t since = 0;
    };

    void onCached(Cached& cached) {
        picture.bitmap = std::move(cached.bitmap);
        // A negative age means that the clock has been set back since; such a picture counts as
        // old, as does one of exactly 24 hours.
        const int64_t age = wallClock() - cached.since;
        if (!picture.bitmap.isEmpty() && age >= 0 && age < FRESH) return settle(LoadedPicture::None);
        fetchIt();
        if (!picture.bitmap.isEmpty()) _queue->send(OLDER_PICTURE, picture);  // the listener may release the queue
    }

    void fetchIt() {
        if (!contains(request.address, "://")) return fetch(request.address, this, &Item::onFile);
        http().send({.address = request.address, .isForeign = true, .isRepeatable = true, .sizeLimit = LARGEST}, this,
                    &Item::onReply);
    }

    void onFile(Fetched& file) {
        if (file.result != Fetched::Completed) return settle(LoadedPicture::NotFound);
        decodeIt(std::move(file.bytes));
    }

    void onReply(HttpReply& reply) {
        const bool isRefused = reply.failure == HttpFailure::BadRequest || reply.failure == HttpFailure::Redirected;
        if (!reply.isOk()) return settle(isRefused ? LoadedPicture::Refused : LoadedPicture::NotFound);
        decodeIt(std::move(reply.body));
    }

    void decodeIt(std::string octets) {
        inBackground(
            [cache = PictureCache(files()), request = request, bytes = std::move(octets), now = wallClock()] {
                Bitmap bitmap = read(bytes, request);
                // Bytes that don't decode are not kept, so a broken reply leaves an older form in
                // the cache.
                if (!bitmap.isEmpty() && contains(request.address, "://")) cache.keep(request.address, {bytes, now});
                return bitmap;
            },
            this, &Item::onDecoded);
    }

    void onDecoded(Bitmap& bitmap) {
        if (!bitmap.isEmpty()) picture.bitmap = std::move(bitmap);
        settle(LoadedPicture::NotAPicture);
    }

    void settle(LoadedPicture::Failure failure) {
        // A failure counts only without a bitmap: last week's photo whose address now answers
        // NotFound ends as None and keeps last week's bitmap.
        picture.failure = picture.bitmap.isEmpty() ? failure : LoadedPicture::None;
        isSettled = true;
        _queue->onSettled(*this);
    }

    PictureQueue* _queue;
    Callback<const LoadedPicture> _done;
};

PictureQueue::PictureQueue(size_t mostUnderWay) : _most(mostUnderWay) {}

PictureQueue::~PictureQueue() = default;

void PictureQueue::add(PictureRequest request, Callback<const LoadedPicture> done) {
    std::erase_if(_items, [&](const auto& item) { return item->request.name == request.name; });
    _items.push_back(std::make_shared<Item>(this, std::move(request), std::move(done)));
    time().restart(0, this, &PictureQueue::startNext);
}

void PictureQueue::startNext() {
    auto underWay = static_cast<size_t>(
        std::ranges::count_if(_items, [](const auto& item) { return item->isStarted && !item->isSettled; }));
    // These are pointers of its own, so the loop does not depend on `_items` staying as it is.
    // With a limit of 2, one item under way and three waiting, the first is started and the second
    // ends the loop.
    std::vector<std::shared_ptr<Item>> waiting;
    std::ranges::copy_if(_items, std::back_inserter(waiting), [](const auto& item) { return !item->isStarted; });
    std::ranges::stable_sort(waiting, std::greater(), [](const auto& item) { return item->request.priority; });
    for (const auto& item : waiting) {
        if (underWay++ >= _most) return;
        item->start();
    }
}

void PictureQueue::onSettled(Item& item) {
    const std::weak_ptr<const void> self = life();
    // The listener may release the queue, or end it.
    const auto kept = std::ranges::find(_items, &item, [](const auto& each) { return each.get(); });
    // Holds the item through its own callback, even if the listener clears the queue. Afterwards
    // `self` must be asked before any member is touched; an empty list means a release, which is
    // followed by no event.
    const std::shared_ptr<Item> told = *kept;
    told->tell();
    if (self.expired() || _items.empty()) return;
    startNext();
    if (std::ranges::all_of(_items, [](const auto& each) { return each->isSettled; })) send(PICTURES_SETTLED);
}

// Also finds an older picture while its successor is on the way. The pointer leads into the item,
// so it ends with `release` or a new load of that name.
const Bitmap* PictureQueue::find(std::string_view name) const {
    const auto found = std::ranges::find_if(
        _items, [&](const auto& item) { return item->request.name == name && !item->picture.bitmap.isEmpty(); });
    return found == _items.end() ? nullptr : &(*found)->picture.bitmap;
}

void PictureQueue::release() {
    time().cancel(this, &PictureQueue::startNext);
    _items.clear();
}

}  // namespace tilvora
