#pragma once

#include <string>

#include "base/Crypto.h"
#include "base/Xml.h"

namespace tilvora {

/// Who a guest is to the community service. Nothing of it is ever written to a log.
struct Guest {
    /// DEVICE@domain; "" on a device that cannot keep a name.
    static std::string name();
    /// Follows from the name, so that nothing has to be kept.
    static std::string passwordOf(const std::string& name);
};

/// What a login and a registration show, under the service's key.
Xml credentialsFor(const std::string& userName, const RsaPublicKey& key);
Xml registrationFor(const std::string& guest, const RsaPublicKey& key);

}  // namespace tilvora
