#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Callback.h"
#include "base/Events.h"
#include "device/Bitmap.h"

namespace tilvora {

/// Where a picture comes from and how it is wanted.
struct PictureRequest {
    std::string name;
    std::string address;        // http, https, or a packaged file
    int width = 0, height = 0;  // fitted into, with its own proportions; 0 leaves its size
    bool fills = false;         // that size, cut where it is too long
    double corner = 0;          // its radius
    int priority = 0;           // higher ones first, equal ones in their order
};

struct LoadedPicture {
    enum Failure { None, NotFound, Refused, NotAPicture };
    std::string name;
    Failure failure = None;
    Bitmap bitmap;
};

/// All pictures of a queue have come or failed.
inline constexpr EventType<> PICTURES_SETTLED{"picturesSettled"};
/// One of an earlier day stands in for a picture that is still on its way, and takes its place if that fails.
inline constexpr EventType<LoadedPicture> OLDER_PICTURE{"olderPicture"};

/// Loads pictures side by side, decodes them on other threads and keeps them by name until it ends.
///
///     queue.load({.name = "photo1", .address = url, .width = n, .height = n}, this, &Seat::onPhoto);
///     // void onPhoto(const LoadedPicture&)
class PictureQueue : public EventSource, public Owner {
public:
    explicit PictureQueue(size_t mostUnderWay = 100);
    ~PictureQueue();

    /// Begins in a later turn, so that all that is asked for now is put in order first. An older one of that name goes.
    void load(PictureRequest request) { add(std::move(request), {}); }
    template <class Class, class Member>
    void load(PictureRequest request, Class* owner, Member operation) {
        add(std::move(request), {owner, operation});
    }

    /// Null until it has come.
    const Bitmap* find(std::string_view name) const;
    /// Gives up what is under way, silently, and frees what has come.
    void release();

private:
    class Item;

    void add(PictureRequest request, Callback<const LoadedPicture> done);
    void startNext();
    void onSettled(Item& item);

    size_t _most;
    std::vector<std::shared_ptr<Item>> _items;
};

}  // namespace tilvora
