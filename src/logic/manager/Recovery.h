#pragma once

#include <string>

#include "base/Owner.h"
#include "framework/protocol/ProtocolEvent.h"
#include "logic/channel/ChannelSupervisor.h"

namespace tilvora {

class LogicManager;

/// What goes wrong on the game channel, and how it goes on. Four reconnects in a row without a view of the table
/// between them are allowed: the current router again, then the others. After that the player is taken home.
class Recovery : public Owner, public ChannelSupervisor {
public:
    static constexpr int RECOVERY_RETRIES = 4;

    explicit Recovery(LogicManager& logic) : _logic(logic) {}

    void handleServerError(const MethodObject& reply);
    void protocolCriticalError(ProtocolEvent& event);
    void onCriticalIncident();
    void protocolHandshakeComplete(ProtocolEvent& event);
    void sessionTimeout(ProtocolEvent& event);
    void handleAdminReconnect(const MethodObject& message);
    void handleRoomAccess(const MethodObject& reply);

    void initiateReconnect() override;
    void leaveRouter() override;
    void switchToOtherRouter(bool toFirst = false) override;
    void switchToOtherEnv(const std::string& reason) override;
    bool mayEnterRoom() override;
    void resetTries() { _reconnectRetries = 0; }
    void cancelReconnects();

    /// A refused move asked for the next view of the table.
    bool isViewAfterMoveError = false;

private:
    bool isBudgetUsed();
    void handleJoinRoomError(const MethodObject& reply);
    void onReloadNotice();

    LogicManager& _logic;
    int _reconnectRetries = 0;
    bool _triedCurrRouterAlready = false;
};

}  // namespace tilvora
