#pragma once

#include "base/Crypto.h"

namespace tilvora::localserver {

// The keys of the servers on the player's own machine. They protect nothing: everybody has them. The packaged
// configuration knows their public halves.

const RsaKeyPair& routerKey();
const RsaKeyPair& communityKey();

}  // namespace tilvora::localserver
