#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace tilvora {

/// What the configuration says of modules: parts of the interface that show what a file from outside brings. It names
/// the one place where such files lie, and what each of them is. Without that nothing is taken.
struct ModuleSettings {
    std::string modulesURL;      // https://..., the folder of all modules
    std::string coinPictureURL;  // goes with each order to the page's payment
    std::string videoSlotURL,
        videoSlotTestURL;                // who knows the players' free spins; the second one in test environments
    std::string slotActiveOnEnvs;        // "all", or the environments that have a slot machine
    int32_t autoOpenSlotAfterTurn = -1;  // the turn of a game in which it opens by itself; below 1: never
    int32_t autoOpenSlotEveryDays = 10;

    bool isSlotActive() const;
    const std::string& slotServiceURL() const;
};
ModuleSettings moduleSettings();

/// What the file at an address has to be, as SHA-256. None for an address that is not to be trusted: it stands outside
/// the configured folder, without https, or nobody has said what is to be found there.
std::optional<std::string> trustedDigest(const std::string& address);
/// The same for a file that came by another way.
bool isTrustedFile(const std::string& bytes);

}  // namespace tilvora
