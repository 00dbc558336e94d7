#pragma once

#include "base/Events.h"
#include "framework/protocol/MethodObject.h"

namespace tilvora {

/// News of the game channel for the logic manager: a message, or a milestone of the connection.
struct ProtocolEvent {
    MethodObject method;

    const std::string& methodName() const { return method.methodName; }

    static constexpr EventType<ProtocolEvent> HANDSHAKE_COMPLETE{"protocolHandshakeComplete"};
    static constexpr EventType<ProtocolEvent> RECONNECTED{"protocolReconnected"};       // a handshake after the first
    static constexpr EventType<ProtocolEvent> ANSWER_AWAITED{"protocolAnswerAwaited"};  // to a request, even a lost one
    static constexpr EventType<ProtocolEvent> MESSAGE_RECEIVED{"protocolMessageReceived"};
    static constexpr EventType<ProtocolEvent> SESSION_TIMEOUT{"protocolSessionTimeout"};
    static constexpr EventType<ProtocolEvent> CRITICAL_ERROR{"protocolCriticalError"};  // the channel cannot go on
};

}  // namespace tilvora
