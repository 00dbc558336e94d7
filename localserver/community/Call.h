#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/Xml.h"

namespace tilvora::localserver {

/// A client's call as the one who answers it sees it.
struct Call {
    std::vector<std::string> parts;  // what the "*" of its path stand for
    std::string player;              // the user name that it is made for, "" when for none
    Xml body;                        // its root
};

/// What a call must show: nothing, the service's account, or that and for whom it is made: a player or the service.
enum class Headers { None, Token, Player, Service };

/// One row of what can be asked.
struct CallKind {
    std::string method, path;  // "*" stands for one part of the path
    Headers headers;
    /// Gives the reply's document. "" is an answer too, for calls whose reply is not read.
    std::function<std::string(const Call&)> answer;
};

inline std::string errorReply(const std::string& message) {
    return Xml("Error").addText("Type", "service").addText("Message", message).write();
}

}  // namespace tilvora::localserver
