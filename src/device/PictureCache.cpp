/*
 * Keeps pictures as files in the storage folder, each with the bytes of `since` in front of the
 * picture's own. find and keep both name the file by placeFor, so they agree on it; after a
 * successful store, keep calls limitFolder with MOST_BYTES.
 */
#include "device/PictureCache.h"

#include <cstring>

#include "base/Crypto.h"
#include "base/Files.h"
#include "base/TextTools.h"
#include "device/art/CacheFolder.h"

namespace tilvora {

namespace {

constexpr const char* FOLDER = "pictures";
constexpr uintmax_t MOST_BYTES = 64 << 20;

/// The file for an address, without the values of its query that are called a token.
std::string placeFor(const std::string& address) {
    // pic?size=2&token=abc gives the parts ?size=2 and &token=abc. The second is left out, so a
    // fresh token still finds the old file; accessToken would be left out as well.
    const size_t query = address.find('?');
    std::string key = address.substr(0, query);
    for (size_t at = query; at != std::string::npos && at < address.size();) {
        const size_t next = address.find('&', at + 1);
        const std::string part = address.substr(at, next - at);
        if (!contains(toLower(part.substr(0, part.find('='))), "token")) key += part;
        at = next;
    }
    return std::string(FOLDER) + "/" + sha256Hex(key).substr(0, 32);
}

}  // namespace

std::optional<PictureCache::Kept> PictureCache::find(const std::string& address) const {
    const std::string place = placeFor(address);
    std::optional<std::string> file = _files->readStored(place);
    Kept kept;
    // A file with nothing after the time counts as not found.
    if (!file || file->size() <= sizeof kept.since) return std::nullopt;
    std::memcpy(&kept.since, file->data(), sizeof kept.since);
    kept.bytes = file->substr(sizeof kept.since);
    markUsed(_files->storageDirectory() + "/" + place);
    return kept;
}

void PictureCache::keep(const std::string& address, const Kept& picture) const {
    std::string file(reinterpret_cast<const char*>(&picture.since), sizeof picture.since);
    file += picture.bytes;
    if (_files->store(placeFor(address), file)) limitFolder(_files->storageDirectory() + "/" + FOLDER, MOST_BYTES);
}

}  // namespace tilvora
