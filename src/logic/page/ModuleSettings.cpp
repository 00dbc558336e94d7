/*
 * Reads what the configuration says of modules, and finds the SHA-256 that a file from outside has
 * to have. Settings and digests are read anew at each call, so nothing is kept here in between. An
 * address is cut down to its path in the folder, which leads to the digest; bytes without an
 * address are looked up by their digest alone.
 */
#include "logic/page/ModuleSettings.h"

#include <algorithm>
#include <vector>

#include "base/Crypto.h"
#include "base/Fields.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

constexpr Field<ModuleSettings> FIELDS[] = {
    {"modules/modulesURL", &ModuleSettings::modulesURL},
    {"modules/coinPictureURL", &ModuleSettings::coinPictureURL},
    {"slot/videoSlotURL", &ModuleSettings::videoSlotURL},
    {"slot/videoSlotTestURL", &ModuleSettings::videoSlotTestURL},
    {"slot/activeOnEnvs", &ModuleSettings::slotActiveOnEnvs},
    {"slot/autoOpenSlotAfterTurn", &ModuleSettings::autoOpenSlotAfterTurn},
    {"slot/autoOpenSlotEveryDays", &ModuleSettings::autoOpenSlotEveryDays},
};

const Xml& configuration() {
    return BasicResourceManager::instance().configXML();
}

struct TrustedFile {
    std::string path, digest;
};

/// "swf/slot/slot.xml=75c5aee7...,banners/sale.xml=..."
std::vector<TrustedFile> trustedFiles() {
    std::vector<TrustedFile> files;
    for (const std::string& entry : split(configuration().child("modules/digests").text())) {
        const size_t equals = entry.find('=');
        if (equals == std::string::npos) continue;
        // Digests are lowered to match what sha256Hex gives; paths keep their case and have to
        // match exactly.
        files.push_back(
            {std::string(trimWhite(entry.substr(0, equals))), toLower(trimWhite(entry.substr(equals + 1)))});
    }
    return files;
}

}  // namespace

ModuleSettings moduleSettings() {
    // Starts from the defaults of the struct, such as -1 for the turn and 10 for the days.
    ModuleSettings settings;
    readGivenFields(configuration(), FIELDS, settings);
    return settings;
}

bool ModuleSettings::isSlotActive() const {
    const std::string environments = toLower(slotActiveOnEnvs), here = toLower(BasicResourceManager::instance().env());
    return environments == "all" || std::ranges::count(split(environments), here) > 0;
}

// Refers into this object: keep the settings alive as long as the result is used.
const std::string& ModuleSettings::slotServiceURL() const {
    constexpr const char* TEST = "5";
    return PARAMETERS::instance().environment() == TEST ? videoSlotTestURL : videoSlotURL;
}

std::optional<std::string> trustedDigest(const std::string& address) {
    std::string folder = moduleSettings().modulesURL;
    // Without the slash at its end a folder "mod" would also let "modern/x.xml" through.
    if (!folder.ends_with('/')) folder += '/';
    if (!folder.starts_with("https://") || !address.starts_with(folder)) return std::nullopt;
    // The query is left out: "swf/slot/slot.xml?v=2" is looked up as "swf/slot/slot.xml". Without
    // a "?" the length becomes huge, and substr stops at the end.
    const std::string path = address.substr(folder.size(), address.find('?') - folder.size());
    const std::vector<TrustedFile> files = trustedFiles();
    const auto found = std::ranges::find(files, path, &TrustedFile::path);
    return found == files.end() ? std::nullopt : std::optional(found->digest);
}

bool isTrustedFile(const std::string& bytes) {
    const std::vector<TrustedFile> files = trustedFiles();
    return std::ranges::find(files, sha256Hex(bytes), &TrustedFile::digest) != files.end();
}

}  // namespace tilvora
