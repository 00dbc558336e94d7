/*
 * Decides by the configuration which files from outside may be taken. An address has to lie in the
 * https folder and its path has to be listed; the answer is the digest that the file must have.
 * Content without an address is compared with all listed digests. The list is read anew each time.
 */
#include "logic/page/TrustedModules.h"

#include <algorithm>
#include <vector>

#include "base/Crypto.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

struct TrustedFile {
    std::string path, digest;
};

/// "swf/slot/slot.xml=75c5aee7...,banners/sale.xml=..."
std::vector<TrustedFile> trustedFiles() {
    std::vector<TrustedFile> files;
    for (const std::string& entry :
         split(BasicResourceManager::instance().configXML().child("modules/digests").text())) {
        const size_t equals = entry.find('=');
        // An entry without "=" is skipped, and the others still count.
        if (equals == std::string::npos) continue;
        files.push_back(
            {std::string(trimWhite(entry.substr(0, equals))), toLower(trimWhite(entry.substr(equals + 1)))});
    }
    return files;
}

}  // namespace

std::string modulesURL() {
    std::string address = BasicResourceManager::instance().configXML().child("modules/modulesURL").text();
    while (address.ends_with('/')) address.pop_back();
    return address;
}

std::optional<std::string> trustedDigest(const std::string& address) {
    // modulesURL has no slash at its end, so exactly one is added. If nothing is configured, this
    // is "/", which fails the https test, and every address is refused.
    const std::string folder = modulesURL() + "/";
    if (!folder.starts_with("https://") || !address.starts_with(folder)) return std::nullopt;
    // From "swf/slot/slot.xml?v=2" the path is "swf/slot/slot.xml".
    const std::string path = address.substr(folder.size(), address.find('?') - folder.size());
    const std::vector<TrustedFile> files = trustedFiles();
    const auto found = std::ranges::find(files, path, &TrustedFile::path);
    return found == files.end() ? std::nullopt : std::optional(found->digest);
}

// Only the content counts here; the path that it is listed under is not compared.
bool isTrustedFile(const std::string& bytes) {
    const std::vector<TrustedFile> files = trustedFiles();
    return std::ranges::find(files, sha256Hex(bytes), &TrustedFile::digest) != files.end();
}

}  // namespace tilvora
