#pragma once

#include <optional>
#include <string>

namespace tilvora {

// Modules are files from outside that fill parts of the interface. The configuration names the one folder where they
// lie, and what each of them is. Without that nothing is taken.

/// "https://...", without a "/" at its end; "" when there is none.
std::string modulesURL();
/// What the file at an address has to be, as SHA-256. None for an address that is not to be trusted: it stands outside
/// the folder, without https, or nobody has said what is to be found there.
std::optional<std::string> trustedDigest(const std::string& address);
/// Whether one of the files that the configuration names has this content, wherever it came from.
bool isTrustedFile(const std::string& bytes);

}  // namespace tilvora
