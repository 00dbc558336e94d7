/*
 * Builds the game server's requests as a method name with a list of parameters and passes them to
 * sendMessage, which may drop them while no key is agreed. Requests that begin with the session
 * token go through ask; login, joinRoom and sendAGift put their lists together themselves. Whether
 * an answer is awaited is not chosen here but in sendMessage, by the method name.
 */
#include "framework/protocol/MessageParser.h"
#include "framework/protocol/MethodName.h"
#include "framework/protocol/ParamName.h"
#include "logic/channel/BasicLogicProtocol.h"

// What the client asks of the game server; the parameters travel in the order written here.

namespace tilvora {

using namespace ParamName;

namespace {
constexpr int ONE_ON_ONE = 13;
constexpr int HIGHEST_FORCED_SKILL = 10;
}  // namespace

void BasicLogicProtocol::login(const std::string& membershipID, const std::string& userMD5) {
    // Carries no token, unlike the other requests here.
    sendMessage({std::string(MethodName::LOGIN), {{MEMBERSHIP_ID, membershipID}, {MD5, userMD5}, {USER_INFO_KEY, ""}}});
}

void BasicLogicProtocol::joinRoom(const std::string& token, const RoomWish& wish) {
    MethodObject method{std::string(MethodName::JOIN_ROOM), {{GAME_LOGIC_TOKEN, token}}};
    // Leaves out a parameter whose value is empty, so the server sees just the wishes that were
    // given.
    const auto addGiven = [&](std::string_view name, const std::string& value) {
        if (!value.empty()) method.methodParams.emplace_back(name, value);
    };
    addGiven(ROOM_ID, wish.roomID);
    addGiven(FOLLOW_MEM_ID, wish.followedMember);
    addGiven(CATEGORY_ID, wish.categoryID);
    // The time of the last update is sent only along with the room it belongs to.
    if (!wish.roomID.empty()) addGiven(ROOM_LAST_UPDATE, wish.roomLastUpdate);
    method.methodParams.emplace_back(GAME_TYPE_ID, MessageParser::instance().gameType());
    // Both skill limits are sent or neither. Category "13" with a lowest skill of 4 asks for 4 to
    // 10; with 0, or in another category, no range is sent.
    if (wish.categoryID == std::to_string(ONE_ON_ONE) && wish.forcedFromSkill > 0) {
        method.methodParams.emplace_back(FROM_SKILL, wish.forcedFromSkill);
        method.methodParams.emplace_back(TO_SKILL, HIGHEST_FORCED_SKILL);
    }
    sendMessage(method);
}

void BasicLogicProtocol::ask(std::string_view methodName, const std::string& token, std::vector<MethodParam> more) {
    // more is the method's own copy, so putting the token in front leaves the caller's list
    // unchanged.
    more.insert(more.begin(), {GAME_LOGIC_TOKEN, token});
    sendMessage({std::string(methodName), std::move(more)});
}

void BasicLogicProtocol::logout(const std::string& token) {
    ask(MethodName::LOGOUT, token);
}

void BasicLogicProtocol::getTableView(const std::string& token) {
    ask(MethodName::GET_TABLE_VIEW, token);
}

void BasicLogicProtocol::leaveRoom(const std::string& token) {
    ask(MethodName::LEAVE_ROOM, token);
}

void BasicLogicProtocol::joinGame(const std::string& token) {
    ask(MethodName::JOIN_GAME, token);
}

void BasicLogicProtocol::leaveGame(const std::string& token) {
    ask(MethodName::LEAVE_GAME, token);
}

void BasicLogicProtocol::joinTable(const std::string& token, const std::string& seat) {
    ask(MethodName::JOIN_TABLE, token, {{SEAT_NUMBER, seat}});
}

void BasicLogicProtocol::leaveTable(const std::string& token) {
    ask(MethodName::LEAVE_TABLE, token);
}

void BasicLogicProtocol::changeRoomAccessPermission(const std::string& token, int permission) {
    ask(MethodName::CHANGE_ROOM_ACCESS_PERMISSION, token, {{NEW_ACCESS_PERMISSION, permission}, {USE_ASYNC, true}});
}

void BasicLogicProtocol::findNextTurn(const std::string& token) {
    ask(MethodName::FIND_NEXT_TURN, token);
}

void BasicLogicProtocol::sendAGift(const std::string& token, int product, const std::string& receiver) {
    // Does not use ask, because here the token comes third, after the product and the receiver.
    sendMessage({std::string(MethodName::SEND_A_GIFT),
                 {{PRODUCT_ID, product}, {SEND_TO, receiver}, {GAME_LOGIC_TOKEN, token}, {USE_ASYNC, true}}});
}

void BasicLogicProtocol::publishToClientsMessage(const std::string& token, const std::vector<MethodParam>& pairs) {
    // sendMessage awaits no answer to this method, so a lost message of this kind starts no
    // reconnect.
    ask(MethodName::PUBLISH_TO_CLIENTS_MESSAGE, token, pairs);
}

void BasicLogicProtocol::keepAlive(const std::string& token) {
    ask(MethodName::KEEP_ALIVE, token);
}

void BasicLogicProtocol::seatDownRobot(const std::string& token, const std::string& member, const std::string& room,
                                       const std::string& seat, const std::string& level) {
    ask(MethodName::START_ROBOT, token,
        {{ROBOT_MEMBERSHIP, member}, {ROBOT_ROOM_ID, room}, {ROBOT_SEAT_NUMBER, seat}, {ROBOT_LEVEL, level}});
}

}  // namespace tilvora
