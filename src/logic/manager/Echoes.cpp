/*
 * Packs short messages between players into server broadcasts and sorts those that come in. The
 * public publish methods choose a kind and end in the private publish, which sends the text as
 * numbers and drops it without notice while isInRoom is false. On the way in, handleEchoMessage
 * decodes the text and passes it by kind to the sender's player model, the game model or the
 * logic's listeners.
 */
#include "logic/manager/Echoes.h"

#include "base/Coding.h"
#include "base/TextTools.h"
#include "framework/protocol/ParamName.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

// Works on UTF-16 units, so a character beyond 16 bits becomes two numbers: U+1F600 gives
// "55357,56832,". fromNumbers must go through the same units to join such a pair again.
std::string toNumbers(const std::string& text) {
    std::string numbers;
    for (const char16_t unit : toUtf16(text)) numbers += std::to_string(unit) + ",";
    return numbers;
}

std::string fromNumbers(const std::string& numbers) {
    std::u16string units;
    for (const std::string& number : split(numbers)) units += static_cast<char16_t>(toInt(number));
    return fromUtf16(units);
}

void Echoes::publish(std::string_view kind, const std::string& text, const std::string& sender,
                     const std::string& receiver) {
    if (!isInRoom()) return;
    std::vector<MethodParam> pairs = {{ParamName::ECHO_METHOD, std::string(kind)},
                                      {ParamName::MEMBERSHIP_ID, sender},
                                      {ParamName::MESSAGE, toNumbers(text)}};
    if (!receiver.empty()) pairs.emplace_back(ParamName::SEND_TO, receiver);
    _logic.protocol().publishToClientsMessage(game().token, pairs);
}

void Echoes::publishChatMessage(const std::string& text, const std::string& sender, const std::string& receiver) {
    publish(EchoName::CHAT_MESSAGE, text, sender, receiver);
}

void Echoes::publishPublicChatEcho(const std::string& text, const std::string& receiver) {
    publish(EchoName::PUBLIC_CHAT, text, _logic.membershipID, receiver);
}

void Echoes::publishFriendsMeetingEcho(const std::string& receiver) {
    const std::optional<CommunityUser>& self = game().account.selfUser;
    // An empty receiver is stopped here, since publish would leave out SEND_TO and tell the whole
    // table.
    if (self && !receiver.empty())
        publish(EchoName::FRIENDS_MEETING, self->displayName + "|" + self->avatarURL, _logic.membershipID, receiver);
}

void Echoes::handleEchoMessage(const ServerMessage& message) {
    const auto& [kind, sender, numbers] = message.echo;
    const std::string text = fromNumbers(numbers);
    if (_logic.nonReadyState() || text.empty()) return;
    if (kind == EchoName::CHAT_MESSAGE) {
        // A chat line belongs to a player at the table, so it is dropped when the lookup finds no
        // such sender.
        PlayerModel* player = models().table.getPlayerByMemID(sender);
        if (player && models().table.isSelfPlayer()) player->updateChatMessage(text);
    } else if (kind == EchoName::PUBLIC_CHAT) {
        if (!ScreenState::isBackground) game().send(GameModelEvent::UPDATE_PUBLIC_CHAT_MESSAGE, {text});
    } else if (kind == EchoName::FRIENDS_MEETING) {
        _logic.send(LogicManagerEvent::FRIENDS_MEETING, std::string(sender));
    }
}

void Echoes::sendAGift(int product, const std::string& receivers) {
    _logic.protocol().sendAGift(game().token, product, receivers);
}

bool Echoes::isInRoom() const {
    // The token alone is not enough: goOnWith sets a new one before that table's first view has
    // come.
    return !_logic.nonReadyState() && !_logic.entry.isFirstViewAwaited() && !game().token.empty();
}

void Echoes::activateRobot(const std::string& membership, int seat) {
    // A call during a running game sends nothing, so callers need not check for one.
    if (!isInRoom() || game().isGameProgressStatus()) return;
    _logic.protocol().seatDownRobot(game().token, membership, game().room.roomID, std::to_string(seat));
}

void Echoes::changeRoomAccessPerm(int permission) {
    if (isInRoom() && game().isOwner()) _logic.protocol().changeRoomAccessPermission(game().token, permission);
}

void Echoes::keepAlive() {
    if (isInRoom()) _logic.protocol().keepAlive(game().token);
}

}  // namespace tilvora
