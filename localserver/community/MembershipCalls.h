#pragma once

#include <string>

#include "base/Crypto.h"
#include "localserver/community/CallKind.h"

namespace tilvora::localserver {

class Accounts;
class Rooms;
struct Account;

/// Who the players are: the key for their secrets, login, registration, profiles and presence.
class MembershipCalls {
public:
    MembershipCalls(Accounts& accounts, Rooms& rooms, RsaKeyPair key);
    std::vector<CallKind> kinds();

private:
    std::string publicKey() const;
    std::string login(const Call& call);
    std::string addUser(const Call& call);
    std::string player(const Call& call) const;
    std::string setPreferences(const Call& call);
    std::string remove(const Call& call);
    static std::string forecast(const Account& player);
    std::string ownRooms(const Call& call);

    /// The user name, from which a guest's password follows, and the hash that opens the game server stand in the
    /// answers to a login only.
    enum class Reader { Anybody, ThePlayer, WhoLogsIn };
    std::string describe(const Account& account, Reader reader) const;
    /// By number or by membership id.
    const Account* find(const std::string& id) const;
    /// "" when it was not made with our key, or can't be a name or a password.
    std::string secret(const std::string& text) const;

    Accounts& _accounts;
    Rooms& _rooms;
    RsaKeyPair _key;
};

}  // namespace tilvora::localserver
