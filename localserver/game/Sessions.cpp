/*
 * Keeps the logged-in sessions by token. open makes one, heard renews its time and connection with
 * each message, and onClosed takes the connection away but leaves the session. ended names those
 * whose time is up, and close removes them. Channels are plain pointers that nobody owns here, so
 * onClosed has to be called before one is destroyed.
 */
#include "localserver/game/Sessions.h"

#include <algorithm>

#include "base/Coding.h"
#include "base/Crypto.h"
#include "base/Loose.h"
#include "base/Time.h"
#include "framework/protocol/Messages.h"
#include "framework/protocol/MethodName.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

// The token is 16 random bytes as 32 hex digits. Older sessions of the same account stay, which is
// why newestOf has to choose. The reference holds until the session is erased, as the map doesn't
// move its entries.
Session& Sessions::open(const Account& account, GameChannel& channel) {
    const std::string token = toHex(randomBytes(16));
    return _sessions[token] = {.token = token,
                               .playerID = toText(account.id),
                               .membership = account.membershipID,
                               .channel = &channel,
                               .heardAt = time().now()};
}

Session* Sessions::heard(const std::string& token, GameChannel& channel) {
    const auto found = _sessions.find(token);
    if (found == _sessions.end()) return nullptr;
    Session& session = found->second;
    // The old channel is told once: the new one takes its place right after.
    if (session.channel && session.channel != &channel) {
        // Another device goes on with this session: the one before it has nothing more to do here.
        ServerMessage goodbye = {.methodName = std::string(MethodName::LOGOUT)};
        goodbye.session.token = token;
        session.channel->send(writeServerMessage(goodbye));
    }
    session.channel = &channel;
    session.heardAt = time().now();
    return &session;
}

// An unknown token or a lost connection gives false; only another channel that is still there
// counts.
bool Sessions::isElsewhere(const std::string& token, const GameChannel& channel) const {
    const auto found = _sessions.find(token);
    return found != _sessions.end() && found->second.channel && found->second.channel != &channel;
}

// Goes through all sessions, since several may share a channel.
void Sessions::onClosed(const GameChannel& channel) {
    for (auto& [token, session] : _sessions) {
        if (session.channel != &channel) continue;
        session.channel = nullptr;
        // The time without a connection counts from here, not from the last message: after 15
        // quiet minutes a player still has the full three to come back.
        session.heardAt = time().now();
    }
}

bool Sessions::isAnyOn(const GameChannel& channel) const {
    return std::ranges::any_of(_sessions, [&](const auto& entry) { return entry.second.channel == &channel; });
}

bool Sessions::isAnybodyIn(int roomID, std::string_view playerID) const {
    return std::ranges::any_of(_sessions, [&](const auto& entry) {
        const Session& session = entry.second;
        return session.channel && session.roomID == roomID && (playerID.empty() || session.playerID == playerID);
    });
}

// Lost connections count too, so callers who need the player present must look at the channel.
const Session* Sessions::newestOf(std::string_view membership) const {
    const Session* newest = nullptr;
    for (const auto& [token, session] : _sessions) {
        if (session.membership != membership || session.roomID <= 0) continue;
        if (!newest || session.heardAt > newest->heardAt) newest = &session;
    }
    return newest;
}

std::vector<std::string> Sessions::ended() const {
    constexpr double MINUTE = 60, LOST = 3 * MINUTE;
    std::vector<std::string> tokens;
    for (const auto& [token, session] : _sessions) {
        const double silence = time().now() - session.heardAt;
        // The limit is 1200 seconds with a connection and 180 without. At exactly the limit a
        // session stays.
        if (silence > (session.channel ? MINUTES * MINUTE : LOST)) tokens.push_back(token);
    }
    return tokens;
}

}  // namespace tilvora::localserver
