#pragma once

#include <string>

#include "framework/protocol/Messages.h"

namespace tilvora {

class LogicManager;

/// Small messages between the clients at a table, and the small requests that need no answer.
class Echoes {
public:
    explicit Echoes(LogicManager& logic) : _logic(logic) {}

    /// Says something to everybody at the table, or to one.
    void publishChatMessage(const std::string& text, const std::string& sender, const std::string& receiver = "");
    /// Free words, as other versions of the game let players write them.
    void publishPublicChatEcho(const std::string& text, const std::string& receiver = "");
    /// Tells friends that the player has followed them.
    void publishFriendsMeetingEcho(const std::string& receiver);
    void handleEchoMessage(const ServerMessage& message);

    /// Gives something to one player or more, separated by commas.
    void sendAGift(int product, const std::string& receivers);
    void activateRobot(const std::string& membership, int seat);
    /// Opens the room to others or closes it, which only its owner may.
    void changeRoomAccessPerm(int permission);
    void keepAlive();

    /// False between two rooms: the server would refuse such a message there, and want a new login.
    bool isInRoom() const;

private:
    void publish(std::string_view kind, const std::string& text, const std::string& sender,
                 const std::string& receiver);

    LogicManager& _logic;
};

/// A text travels as the numbers of its characters: "97,98,99,".
std::string toNumbers(const std::string& text);
std::string fromNumbers(const std::string& numbers);

}  // namespace tilvora
