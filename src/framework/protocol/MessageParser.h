#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "base/Single.h"
#include "framework/protocol/MethodObject.h"

namespace tilvora {

/// Writes and reads the XML of method messages, and numbers those that the client writes.
class MessageParser : public Single<MessageParser> {
public:
    MessageParser() : Single("MessageParser") {}

    /// The text of a message; it takes the next client number.
    std::string getMessage(const MethodObject& method);
    /// None when the text is no method message. NUL characters at its end, which the cipher leaves there, do not count.
    static std::optional<MethodObject> parseMessage(std::string_view text);
    /// A message as the server writes it: without a number.
    static std::string getReply(const MethodObject& method);

    void clientID(int number) { _clientID = number; }
    int gameType() const { return _gameType; }
    /// Every message tells the local time of day, for reading the server's logs.
    void setDebug(bool isOn) { _isDebug = isOn; }

private:
    int _clientID = -1000;
    int _gameType = 2;
    bool _isDebug = false;
};

}  // namespace tilvora
