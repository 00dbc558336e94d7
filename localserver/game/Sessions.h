#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "localserver/game/GameChannel.h"

namespace tilvora::localserver {

struct Account;

struct Session {
    std::string token, playerID, membership;
    GameChannel* channel = nullptr;  // none: the connection is lost, and the player may come back
    int roomID = 0;
    int lastRoomID = 0;      // that the player left for another one
    bool isLooking = false;  // has asked for a view of the room: from then on it hears what happens there
    double heardAt = 0;      // on the platform's clock
};

/// Who is logged in. A session outlives its connection, so a player who comes back finds the game where it is.
class Sessions {
public:
    static constexpr int MINUTES = 20;  // of silence, then a session ends; clients ask their players before

    Session& open(const Account& account, GameChannel& channel);
    /// The session of a message; the newest connection that speaks for it is where its player is. Null when there is
    /// none.
    Session* heard(const std::string& token, GameChannel& channel);
    /// Another device, or a newer connection, goes on with it.
    bool isElsewhere(const std::string& token, const GameChannel& channel) const;
    void onClosed(const GameChannel& channel);
    bool isAnyOn(const GameChannel& channel) const;
    /// Or that player. Those who have closed the game keep their seats for minutes, but aren't there.
    bool isAnybodyIn(int roomID, std::string_view playerID = "") const;
    void close(const std::string& token) { _sessions.erase(token); }

    /// Where the player is now: of the sessions in rooms the one that spoke last. Null when there is none.
    const Session* newestOf(std::string_view membership) const;

    std::map<std::string, Session>& all() { return _sessions; }
    const std::map<std::string, Session>& all() const { return _sessions; }
    /// The tokens of those that were silent for too long, or without a connection for some minutes.
    std::vector<std::string> ended() const;

private:
    std::map<std::string, Session> _sessions;  // by token
};

}  // namespace tilvora::localserver
