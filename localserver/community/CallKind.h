#pragma once

#include <functional>
#include <string>

namespace tilvora::localserver {

struct Call;

/// What a call must show: nothing, the service's account, or that and for whom it is made: a player or the service.
enum class Headers { None, Token, Player, Service };

/// One row of what can be asked.
struct CallKind {
    /// "*" stands for one part of the path, and "@" for the player whose record it is: nobody else gets an answer.
    std::string method, path;
    Headers headers;
    /// Gives the reply's document. "" is an answer too, for calls whose reply is not read.
    std::function<std::string(const Call&)> answer;
};

/// What players read who ask for another's record.
constexpr const char* FOREIGN = "Not your account";

std::string errorReply(const std::string& message);

}  // namespace tilvora::localserver
