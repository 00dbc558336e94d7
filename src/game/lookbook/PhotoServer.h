#pragma once

#include <memory>
#include <string>

#include "base/Network.h"

namespace tilvora {

/// Photos of four players at addresses of this machine, so that the lookbook needs no other server.
class PhotoServer {
public:
    PhotoServer();

    std::string address(int player) const;

private:
    std::unique_ptr<Network::Listening> _port;
};

}  // namespace tilvora
