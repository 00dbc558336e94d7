/*
 * Keeps letters between players as small XML texts in one store and answers the calls that list,
 * settle and send them. A new letter passes through add, which drops or converts what the receiver
 * can't use, counts what a player sends in a day, and gives out the id under which update later
 * finds it. The store also holds the next id and a mark for each player greeted, so letters are
 * told from other entries by an id above 0.
 */
#include "localserver/community/InboxCalls.h"

#include <algorithm>

#include "base/Calendar.h"
#include "base/Fields.h"
#include "localserver/Accounts.h"
#include "localserver/Prize.h"
#include "localserver/community/Call.h"

namespace tilvora::localserver {

namespace {

constexpr int BOOSTER = 98, LOTTERY = 152, COINS = 153;
constexpr const char *GIFT = "given", *WISH = "askforhelp", *GAME = "Velmora";
constexpr std::string_view NEXT_ID = "next";

constexpr Field<Letter> FIELDS[] = {{"RequestID", &Letter::id},        {"Status", &Letter::status},
                                    {"RSV_ID", &Letter::kind},         {"ReceiverID", &Letter::receiver},
                                    {"FriendUserID", &Letter::sender}, {"FriendDisplayName", &Letter::senderName},
                                    {"Created", &Letter::created},     {"InitiatorUserID", &Letter::sender},
                                    {"Amt", &Letter::amount},          {"RequestType", &Letter::type}};

// What isn't XML gives a Letter with id 0, which list and update take for no letter at all.
Letter read(const Value& stored) {
    const auto xml = parseXml(stored.text());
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
    return {
        {"GET", members + "userRequests/@", Headers::Player, [this](const Call& call) { return list(*call.player); }},
        {"GET", members + "userrequestupdate/@/*/*", Headers::Player,
         [this](const Call& call) { return update(call); }},
        {"POST", members + "userrequestscreate", Headers::Player, [this](const Call& call) { return create(call); }},
        {"POST", members + "userrequestscreatebyuserid", Headers::Player,
         [this](const Call& call) { return thankFriend(call); }},
    };
}

std::string InboxCalls::list(const Account& player) {
    const std::string greeted = "greeted_" + toText(player.id);
    // The mark is kept by player id and set before the greeting, so the gifts come with the first
    // listing only.
    if (!_store.find(greeted)) {
        _store.set(greeted, true);
        greet(player);
    }
    Xml list("UserRequestList");
    for (const auto& [key, stored] : _store.all()) {
        const Letter letter = read(stored);
        if (letter.id > 0 && letter.receiver == player.id) list.addCopy(write(letter));
    }
    return list.write();
}

void InboxCalls::greet(const Account& player) {
    add({.receiver = player.id, .kind = COINS, .amount = 15});
    Letter gift{.receiver = player.id, .kind = BOOSTER, .type = 2, .senderName = GAME};
    // Each match overwrites the one before, so the sender is the last account in the order of
    // all() that is neither this player nor a robot. With none, sender stays 0 and the gift comes
    // from the game.
    for (const auto& [id, account] : _accounts.all()) {
        if (id == player.id || account.userName.starts_with("robot-")) continue;
        gift.sender = id;
        gift.senderName = account.displayName;
    }
    add(gift);
    if (gift.sender == 0) return;
    gift.status = WISH;
    add(gift);
}

std::string InboxCalls::update(const Call& call) {
    const std::string& key = call.parts[0];
    const Value* stored = _store.find(key);
    Letter letter = stored ? read(*stored) : Letter();
    if (letter.id == 0 || letter.receiver != call.player->id) return errorReply("No such request");
    // Asked before the next line overwrites the status: a wish answered with "activated" must
    // bring the receiver nothing.
    const bool isGift = letter.status != WISH;
    letter.status = call.parts[1];
    if (isGift && letter.status == "activated") {
        Account account = *call.player;
        // The two comparisons become 0 or 1: a booster letter with amount 0 gives {0, 1, 0}, a
        // coin letter of 15 gives {15, 0, 0}.
        give(account, {letter.amount, letter.kind == BOOSTER, letter.kind == LOTTERY});
        _accounts.save(account);
    }
    // Erased whatever the new status is, so a second call with the same key finds nothing to
    // collect.
    _store.erase(key);
    return write(letter).write();
}

/// The friends are named by their numbers, whatever network they come from.
std::string InboxCalls::create(const Call& call) {
    constexpr size_t MOST_FRIENDS = 50;  // that the social network lets players choose at once
    const auto given = [&](const char* field) { return toInt(call.body.child(field).text()); };
    const int kind = given("RSV_ID"), type = given("RequestType");
    if (!call.player || given("UserID") != call.player->id) return errorReply(FOREIGN);
    if (kind != BOOSTER && kind != LOTTERY) return errorReply("Friends send no such gift");
    std::vector<std::string> friends = split(call.body.child("FBFriendsList").text());
    friends.resize(std::min(friends.size(), MOST_FRIENDS));
    for (const std::string& receiver : friends) {
        add({.receiver = toInt(receiver),
             .sender = call.player->id,
             .kind = kind,
             .type = type,
             .status = type == 1 ? WISH : GIFT,
             .senderName = call.player->displayName});
    }
    return "";
}

std::string InboxCalls::thankFriend(const Call& call) {
    constexpr const char* THANKED = "FriendThanked";
    if (!call.player || call.player->counters.contains(THANKED)) return errorReply("Not a new player");
    Account account = *call.player;
    const int thanked = toInt(call.body.child("FriendUserID").text());
    if (thanked == account.id) return errorReply("Not a friend");
    account.counters[THANKED] = 1;
    _accounts.save(account);
    // No sender number is given, so add skips the daily count: a friend whose link brings several
    // new players in one day gets coins for each.
    add({.receiver = thanked, .kind = COINS, .amount = INVITATION_COINS, .type = 10, .senderName = GAME});
    return "";
}

void InboxCalls::add(Letter letter) {
    const Account* receiver = _accounts.withID(letter.receiver);
    if (!receiver || letter.sender == letter.receiver) return;
    // Guests get no wishes, and a booster or lottery ticket reaches them as coins, in the amount
    // prizeFor works out. Changing the kind here also makes update pay out coins.
    if (letter.kind != COINS && receiver->isGuest()) {
        if (letter.status == WISH) return;
        letter.amount = prizeFor(*receiver, {0, letter.kind == BOOSTER, letter.kind == LOTTERY}).credits;
        letter.kind = COINS;
    }
    // Must be set before countToday, which takes the day from it.
    letter.created = isoText(wallClock());
    if (letter.sender > 0 && !countToday(letter)) return;
    const Value* next = _store.find(NEXT_ID);
    // Numbers start at 1, as 0 means no letter.
    letter.id = next && next->number() ? static_cast<int>(*next->number()) : 1;
    _store.set(NEXT_ID, letter.id + 1);
    _store.set(toText(letter.id), write(letter).write());
}

bool InboxCalls::countToday(const Letter& letter) {
    constexpr int MOST = 3;  // a gift, one in return, and a wish
    const std::string today = letter.created.substr(0, letter.created.find('T'));
    // exchange stores today and returns the day kept until then, so the first letter of a new day
    // clears the counts. Refused letters count too: the fourth from one sender to the same
    // receiver makes 4, which is above MOST. The counts live in memory, not in the store.
    if (std::exchange(_day, today) != today) _sentToday.clear();
    return ++_sentToday[{letter.sender, letter.receiver}] <= MOST;
}

}  // namespace tilvora::localserver
