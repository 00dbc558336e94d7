#pragma once

#include <functional>
#include <memory>

#include "device/Bitmap.h"

namespace tilvora {

/// A picture that the graphics device holds, shared by everyone who shows it and freed with its last copy.
/// Many stand on one page, so that they are drawn together. Without graphics it only has its size.
class Texture {
public:
    /// None: nothing is drawn.
    Texture() = default;
    /// Uploads the pixels and keeps them, to come back after a lost context; for small or few pictures.
    static Texture of(Bitmap bitmap);
    /// `paint` is asked again after a lost context, so nothing is kept twice.
    static Texture of(const Bitmap& bitmap, std::function<Bitmap()> paint);

    int width() const;
    int height() const;
    explicit operator bool() const { return _region != nullptr; }
    bool operator==(const Texture&) const = default;

    struct Region;

private:
    friend class Pages;
    friend class ColourFilters;
    explicit Texture(std::shared_ptr<const Region> region) : _region(std::move(region)) {}

    std::shared_ptr<const Region> _region;
};

}  // namespace tilvora
