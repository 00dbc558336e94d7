/*
 * Answers the calls about a player's identity: it hands out a public key, decrypts names and
 * passwords that arrive in hex, and logs in, registers, describes, changes or deletes accounts.
 * Login and addUser turn site and name into one account name with nameAt, and profiles are written
 * by describe, which decides by its Reader how much is told. Methods that change an account work
 * on a copy and save it, so an error reply before the save leaves the stored one as it was.
 */
#include "localserver/community/MembershipCalls.h"

#include <algorithm>

#include "base/Coding.h"
#include "base/Device.h"
#include "localserver/AccountFields.h"
#include "localserver/Rooms.h"
#include "localserver/community/Call.h"
#include "localserver/community/CloudFiles.h"
#include "localserver/community/GuestNames.h"
#include "logic/rules/TurnTimes.h"

namespace tilvora::localserver {

namespace {

const std::string UNKNOWN = "User not exists", WRONG = "Invalid Credentials",
                  UNREADABLE = "not a valid encrypted credentials";

constexpr std::string_view SOCIAL = "fb";
constexpr size_t LONGEST = 1000;  // what a network tells of its players

// The ending keeps players of the social network apart from others of the same name: "Ann" at "fb"
// is looked up as "Ann" plus SOCIAL_ENDING, elsewhere as plain "Ann".
std::string nameAt(const std::string& site, const std::string& name) {
    return site == SOCIAL ? name + std::string(Account::SOCIAL_ENDING) : name;
}

}  // namespace

MembershipCalls::MembershipCalls(Accounts& accounts, Rooms& rooms, RsaKeyPair key)
    : _accounts(accounts), _rooms(rooms), _key(std::move(key)) {}

std::vector<CallKind> MembershipCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    return {
        {"GET", "api/site.ashx/serverpkey", Headers::Token, [this](const Call&) { return publicKey(); }},
        {"POST", members + "login/*", Headers::Token, [this](const Call& call) { return login(call); }},
        {"POST", members + "users/*", Headers::Service, [this](const Call& call) { return addUser(call); }},
        {"GET", members + "playerInfo/*", Headers::Token, [this](const Call& call) { return player(call); }},
        {"POST", members + "playerinfo/@", Headers::Service, [this](const Call& call) { return setPreferences(call); }},
        {"GET", members + "GetPlayerFutureSkill/@/*", Headers::Player,
         [](const Call& call) { return forecast(*call.player); }},
        {"GET", members + "KeepAlive/@/*/*/*", Headers::Token,
         [this](const Call& call) {
             _accounts.noteHere(call.player->id, toInt(call.parts[1]), call.parts[2]);
             return "";
         }},
        {"GET", members + "deleteuser/*", Headers::Token, [this](const Call& call) { return remove(call); }},
        {"GET", members + "CreateDefaultRoom/@/*", Headers::Player,
         [this](const Call& call) { return ownRooms(call); }},
    };
}

std::string MembershipCalls::publicKey() const {
    return Xml("PKey").addText("Mod", _key.modulus()).addText("Exp", _key.exponent()).write();
}

std::string MembershipCalls::login(const Call& call) {
    const std::string& site = call.parts[0];
    const std::string name = secret(call.body.child("Username").text()),
                      password = secret(call.body.child("Password").text());
    // An empty text also stands for a secret that could not be decrypted.
    if (name.empty() || password.empty()) return errorReply(UNREADABLE);
    const Account* account = _accounts.named(nameAt(site, name));
    if (!account) return errorReply(UNKNOWN);
    // A player who comes from the social network has logged in there.
    if (site != SOCIAL && !_accounts.isPassword(*account, password)) return errorReply(WRONG);
    return describe(*account, Reader::WhoLogsIn);
}

std::string MembershipCalls::addUser(const Call& call) {
    const std::string& site = call.parts[0];
    const std::string name = secret(call.body.child("Username").text());
    const std::string password = secret(call.body.child("Settings/Password").text());
    if (name.empty() || password.empty()) return errorReply(UNREADABLE);
    // A name that exists already turns the call into a login, provided the password fits. So a
    // repeated registration gets the same account back and opens no second one.
    if (const Account* known = _accounts.named(nameAt(site, name)))
        return _accounts.isPassword(*known, password) ? describe(*known, Reader::WhoLogsIn) : errorReply(WRONG);
    const auto given = [&](const char* field) { return shortLine(call.body.child(field).text(), LONGEST); };
    Account account =
        _accounts.open({.userName = nameAt(site, name),
                        .displayName = shortLine(percentDecode(call.body.child("DisplayName").text()), LONGEST),
                        .gender = given("Gender"),
                        .birthday = given("Birthday"),
                        .avatar = given("AvatarURL"),
                        .country = device().country},
                       password);
    // The name and the face both depend on the id, which the account has only after open.
    if (account.isGuest()) account.displayName = nameOf(account.id, _accounts);  // all of them call themselves the same
    if (account.avatar.empty()) account.avatar = faceOf(account.id);
    // openOwn fills in the room numbers of this account, so the save has to come after it.
    _rooms.openOwn(account);
    _accounts.save(account);
    return describe(account, Reader::WhoLogsIn);
}

std::string MembershipCalls::player(const Call& call) const {
    const Account* account = find(call.parts[0]);
    if (!account) return errorReply(UNKNOWN);
    // Comparing pointers is enough as long as find and call.player both lead to the record that
    // Accounts keeps.
    return describe(*account, account == call.player ? Reader::ThePlayer : Reader::Anybody);
}

std::string MembershipCalls::setPreferences(const Call& call) {
    Account account = *call.player;
    readFields(call.body, std::span<const Field<Account>>(WISH_FIELDS), account);
    // The new values are checked on the copy: if one of the turn times isn't offered, nothing is
    // saved, the other wishes in the same call included.
    if (!TurnTimes::isOffered(account.shortestTurn) || !TurnTimes::isOffered(account.longestTurn))
        return errorReply("No turn takes that long");
    _accounts.save(account);
    _rooms.setTurns(account);
    return describe(account, Reader::ThePlayer);
}

std::string MembershipCalls::remove(const Call& call) {
    const Account* account = find(call.parts[0]);
    if (!account) return "";  // the answer to an earlier call may have got lost
    if (account != call.player) return errorReply(FOREIGN);
    _accounts.remove(account->id);
    return "";
}

std::string MembershipCalls::forecast(const Account& player) {
    Xml list("ArrayOfPlayerSkillRank");
    for (const Standing& standing : Accounts::forecast(player)) {
        list.add("PlayerSkillRank")
            .addText("NewSkill", toText(standing.skill))
            .addText("NewRank", toText(standing.rankPercent));
    }
    return list.write();
}

std::string MembershipCalls::ownRooms(const Call& call) {
    Account account = *call.player;
    _rooms.openOwn(account);
    _accounts.save(account);
    // Both numbers go into one text: rooms 12 and 13 give "12,13".
    return Xml("RoomIDs").addText("Values", toText(account.roomID) + "," + toText(account.practiceRoomID)).write();
}

// Each Reader gets what the one before gets, and more: Anybody the account fields, ThePlayer the
// wishes too, WhoLogsIn also the user name, hash, birthday and gender. A new private field belongs
// behind one of the two checks.
std::string MembershipCalls::describe(const Account& account, Reader reader) const {
    Xml xml("PlayerInfo");
    writeFields(xml, account, ACCOUNT_FIELDS);
    if (reader != Reader::Anybody) writeFields(xml, account, WISH_FIELDS);
    if (reader == Reader::WhoLogsIn) {
        xml.addText("Username", account.userName).addText("MD5", account.hash);
        xml.addText("Birthday", account.birthday).addText("Gender", account.gender);
    }
    const Accounts::LastDay games = Accounts::lastDay(account);
    xml.addText("ListGamesPlayed", toText(games.played)).addText("ListGamesWon", toText(games.won));
    xml.addText("IsOnline", toText(_accounts.isOnline(account.id)));
    xml.addText("EnableUserAvatars", "true");
    return xml.write();
}

const Account* MembershipCalls::find(const std::string& id) const {
    // A text of digits alone is an account number, such as "1207"; one other character, as in
    // "12a7", makes it a membership id. An empty text passes all_of as well and goes to withID.
    const bool isNumber = std::ranges::all_of(id, [](char c) { return c >= '0' && c <= '9'; });
    return isNumber ? _accounts.withID(toInt(id)) : _accounts.member(id);
}

std::string MembershipCalls::secret(const std::string& text) const {
    // The length is checked before any decoding: at most 4 * 1000 = 4000 hex digits, which is 2000
    // bytes, reach the key. Longer text gives "", which login and addUser answer with UNREADABLE.
    return text.size() > 4 * LONGEST ? "" : _key.decrypt(fromHex(text));
}

}  // namespace tilvora::localserver
