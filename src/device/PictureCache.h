#pragma once

#include <optional>
#include <string>

namespace tilvora {

class Files;

/// Pictures from the network, kept by their address in the storage folder, so that later runs have them at once.
/// Access tokens in an address are no part of it. Any thread may use it.
class PictureCache {
public:
    explicit PictureCache(const Files& files) : _files(&files) {}

    struct Kept {
        std::string bytes;
        int64_t since = 0;  // milliseconds on the wall clock
    };
    std::optional<Kept> find(const std::string& address) const;
    void keep(const std::string& address, const Kept& picture) const;

private:
    const Files* _files;
};

}  // namespace tilvora
