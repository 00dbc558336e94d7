#include "localserver/community/InboxCalls.h"

#include "base/Calendar.h"
#include "base/Fields.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

namespace {

constexpr int BOOSTER = 98, LOTTERY = 152, COINS = 153, LOTTERY_WIN = 154;
constexpr std::string_view NEXT_ID = "next";

constexpr Field<Letter> FIELDS[] = {{"RequestID", &Letter::id},        {"Status", &Letter::status},
                                    {"RSV_ID", &Letter::kind},         {"ReceiverID", &Letter::receiver},
                                    {"FriendUserID", &Letter::sender}, {"FriendDisplayName", &Letter::senderName},
                                    {"Created", &Letter::created},     {"InitiatorUserID", &Letter::sender},
                                    {"Amt", &Letter::amount},          {"RequestType", &Letter::type}};

Letter read(const Value& stored) {
    const auto* text = stored.get<std::string>();
    const auto xml = text ? parseXml(*text) : std::nullopt;
    return xml ? readFields(*xml, FIELDS) : Letter();
}

Xml write(const Letter& letter) {
    Xml xml("UserRequest");
    writeFields(xml, letter, FIELDS);
    // Their numbers here are those of the social network too.
    const std::string sender = letter.sender > 0 ? toText(letter.sender) : "";
    xml.addText("FriendFBUserID", sender).addText("InitiatorFBUserID", sender);
    return xml;
}

}  // namespace

std::vector<CallKind> InboxCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    const auto create = [this](const Call& call) { return this->create(call); };
    return {
        {"GET", members + "userRequests/*", Headers::Player, [this](const Call& call) { return list(call); }},
        {"GET", members + "userrequestupdate/*/*/*", Headers::Player,
         [this](const Call& call) { return update(call); }},
        {"POST", members + "userrequestscreate", Headers::Player, create},
        {"POST", members + "userrequestscreatebyuserid", Headers::Player, create},
    };
}

std::string InboxCalls::list(const Call& call) {
    const int player = toInt(call.parts[0]);
    const std::string greeted = "greeted_" + toText(player);
    if (_accounts.withID(player) && !_store.find(greeted)) {
        _store.set(greeted, true);
        greet(player);
    }
    Xml list("UserRequestList");
    for (const auto& [key, stored] : _store.all()) {
        if (const Letter letter = read(stored); letter.id > 0 && letter.receiver == player) list.addCopy(write(letter));
    }
    return list.write();
}

void InboxCalls::greet(int player) {
    Letter booster{.receiver = player, .kind = BOOSTER, .type = 2, .senderName = "Velmora"}, ticket = booster;
    ticket.kind = LOTTERY;
    for (const auto& [id, account] : _accounts.all()) {
        if (id == player || account.userName.starts_with("robot-")) continue;
        booster.sender = ticket.sender = id;
        booster.senderName = ticket.senderName = account.displayName;
        ticket.status = "askforhelp";
    }
    add({.receiver = player, .kind = COINS, .amount = 15, .type = 14});
    add({.receiver = player, .kind = LOTTERY_WIN, .amount = 2});
    add(booster);
    add(ticket);
}

std::string InboxCalls::update(const Call& call) {
    const std::string& key = call.parts[1];
    const Value* stored = _store.find(key);
    Letter letter = stored ? read(*stored) : Letter();
    const Account* known = _accounts.withID(toInt(call.parts[0]));
    if (!known || letter.id == 0 || letter.receiver != known->id || known->userName != call.player)
        return errorReply("No such request");
    letter.status = call.parts[2];
    if (letter.status == "activated") {
        Account account = *known;
        account.balance += letter.amount;
        account.boosters += letter.kind == BOOSTER;
        account.lottery += letter.kind == LOTTERY;
        _accounts.save(account);
    }
    _store.erase(key);
    return write(letter).write();
}

/// The friends are named by their numbers, whatever network they come from.
std::string InboxCalls::create(const Call& call) {
    const auto given = [&](const char* field) { return call.body.child(field).text(); };
    const Account* sender = _accounts.withID(toInt(given("UserID")));
    if (sender && sender->userName != call.player) return errorReply("Not your account");
    for (const std::string& receiver : split(given("FBFriendsList") + given("FriendUserID"))) {
        if (!_accounts.withID(toInt(receiver)) || receiver == given("UserID")) continue;
        add({.receiver = toInt(receiver),
             .sender = toInt(given("UserID")),
             .kind = toInt(given("RSV_ID")),
             .amount = toInt(given("Amount")),
             .type = toInt(given("RequestType")),
             .status = given("Status") == "opened" ? "askforhelp" : given("Status"),
             .senderName = sender ? sender->displayName : "Velmora"});
    }
    return "";
}

void InboxCalls::add(Letter letter) {
    const Value* next = _store.find(NEXT_ID);
    letter.id = next && next->number() ? static_cast<int>(*next->number()) : 1;
    letter.created = isoText(wallClock());
    _store.set(NEXT_ID, letter.id + 1);
    _store.set(toText(letter.id), write(letter).write());
}

}  // namespace tilvora::localserver
