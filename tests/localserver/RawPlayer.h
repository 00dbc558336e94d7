/*
 * Gives tests a client without a user interface. What a test says is turned into a message, framed
 * and written to the socket; what comes back is cut into frames, parsed and kept in order, so
 * tests can ask for it afterwards. Nothing arrives until the test lets the loop run, so time must
 * pass between saying something and looking for the reply.
 */
#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "base/Socket.h"
#include "framework/protocol/FrameReader.h"
#include "framework/protocol/MessageParser.h"
#include "framework/protocol/MethodName.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

/// A player who speaks to the server in the clear, and notes what it says.
class RawPlayer : public Owner {
public:
    explicit RawPlayer(const Account& account) : _account(account) { connect(); }

    void connect() { _socket.connect("localhost", 7700); }
    void disconnect() { _socket.close(); }
    bool isConnected() const { return _socket.isConnected(); }
    void say(std::string_view methodName, std::vector<MethodParam> params = {}) {
        // Goes along with every message, and is empty until the reply to the login has been read.
        params.push_back({"GLToken", token});
        _socket.write(frameOf("02" + MessageParser::getReply({std::string(methodName), std::move(params)})));
    }
    void login() { say("Login", {{"MembershipID", _account.membershipID}, {"MembershipIDMD5", _account.hash}}); }

    /// The newest message of that name; an empty one when there was none.
    MethodObject last(std::string_view methodName) const {
        // Searched from the back, since messages are kept in the order they came.
        for (auto message = heard.rbegin(); message != heard.rend(); ++message) {
            if (message->methodName == methodName) return *message;
        }
        return {};
    }
    int count(std::string_view methodName) const {
        return static_cast<int>(std::ranges::count(heard, methodName, &MethodObject::methodName));
    }
    /// Of the newest message that names one.
    std::string turn() const {
        for (auto message = heard.rbegin(); message != heard.rend(); ++message) {
            if (message->has("NextTurnPlayerID")) return message->getStringParam("NextTurnPlayerID");
        }
        return "";
    }

    std::vector<MethodObject> heard;
    std::string token, id;

private:
    void onData(std::string_view bytes) {
        _frames.add(bytes);
        // Bytes need not arrive frame by frame: one call may complete several frames or none, and
        // the reader keeps the rest for the next call.
        while (const auto frame = _frames.next()) {
            heard.push_back(*MessageParser::parseMessage(*frame));
            if (heard.back().methodName != MethodName::LOGIN) continue;
            // Later messages need this token, so a test must let the login reply arrive before it
            // says more.
            token = heard.back().getStringParam("GLToken");
            id = heard.back().getStringParam("PlayerID");
        }
    }

    Account _account;
    FrameReader _frames;
    // Declared last, so that it goes first on destruction, while all that its handler writes to is
    // still there.
    Socket _socket{this, {.data = &RawPlayer::onData}};
};

}  // namespace tilvora::localserver
