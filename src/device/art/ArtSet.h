#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Events.h"
#include "base/Owner.h"
#include "device/Texture.h"
#include "device/art/Drawing.h"
#include "device/art/Rasteriser.h"

namespace tilvora {

class ArtSheet;

/// All pictures are there, or one could not be drawn.
inline constexpr EventType<> ART_SETTLED{"artSettled"};

/// Pictures that are drawn together, on other threads, or come from the disk when that was done before. Those who
/// ask for the same ones while they are in use share them.
class ArtSet : public EventSource, public Owner {
public:
    struct Picture {
        Texture texture;  // none when nothing is to be seen
        Point place;      // of its first pixel
    };

    static std::shared_ptr<ArtSet> of(std::vector<Drawing> drawings);
    explicit ArtSet(std::string path, std::vector<Drawing> drawings);

    bool isSettled() const { return _isSettled; }
    bool hasFailed() const { return _hasFailed; }
    bool isCached() const { return _isCached; }
    const Picture& picture(size_t number) const { return _pictures[number]; }

private:
    struct Drawn {
        size_t number = 0;
        bool isFine = false;
        Raster raster;
    };

    void onRead(std::shared_ptr<const ArtSheet>& sheet);
    void drawAll();
    void onDrawn(Drawn& drawn);
    void onSheet(std::shared_ptr<const ArtSheet>& sheet);
    void settle();

    std::string _path;
    std::vector<Drawing> _drawings;
    std::vector<Raster> _rasters;
    size_t _waiting = 0;
    std::vector<Picture> _pictures;
    bool _isSettled = false, _hasFailed = false, _isCached = false;
};

}  // namespace tilvora
