#pragma once

#include <string>

#include "base/Events.h"

namespace tilvora {

/// News of the game channel's connection.
struct TCPEvent {
    std::string message;

    static constexpr EventType<TCPEvent> MESSAGE_RECIEVED{"tcpMessageReceived"};              // one whole text arrived
    static constexpr EventType<TCPEvent> CONNECTION_ESTABLISHED{"tcpConnectionEstablished"};  // the first of the run
    static constexpr EventType<TCPEvent> RECONNECTED{"tcpReconnected"};                       // every later one
    static constexpr EventType<TCPEvent> CONNECTION_CLOSED{"tcpConnectionClosed"};
    static constexpr EventType<TCPEvent> CONNECTION_FAILED{"tcpConnectionFailed"};  // the attempts are used up
    static constexpr EventType<TCPEvent> SESSION_TIMEOUT{"tcpSessionTimeout"};      // nothing sent for too long
};

}  // namespace tilvora
