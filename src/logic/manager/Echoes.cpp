#include "logic/manager/Echoes.h"

#include "base/Coding.h"
#include "base/TextTools.h"
#include "framework/protocol/ParamName.h"
#include "logic/channel/LogicProtocol.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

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

void Echoes::publishChatMessage(const std::string& text, const std::string& sender, const std::string& receiver) {
    if (!isInRoom()) return;
    std::vector<MethodParam> pairs = {{ParamName::ECHO_METHOD, EchoName::CHAT_MESSAGE.data()},
                                      {ParamName::MEMBERSHIP_ID, sender},
                                      {ParamName::MESSAGE, toNumbers(text)}};
    if (!receiver.empty()) pairs.emplace_back(ParamName::SEND_TO, receiver);
    _logic.protocol().publishToClientsMessage(models().game.token, pairs);
}

void Echoes::handleEchoMessage(const ServerMessage& message) {
    if (_logic.nonReadyState() || message.echo.kind != EchoName::CHAT_MESSAGE) return;
    const std::string text = fromNumbers(message.echo.text);
    PlayerModel* sender = models().table.getPlayerByMemID(message.echo.senderMembershipID);
    if (sender && !text.empty() && models().table.isSelfPlayer()) sender->updateChatMessage(text);
}

void Echoes::sendAGift(int product, const std::string& receivers) {
    _logic.protocol().sendAGift(models().game.token, product, receivers);
}

bool Echoes::isInRoom() const {
    return !_logic.nonReadyState() && !_logic.entry.isFirstViewAwaited() && !models().game.token.empty();
}

void Echoes::activateRobot(const std::string& membership, int seat) {
    if (!isInRoom() || models().game.isGameProgressStatus()) return;
    _logic.protocol().seatDownRobot(models().game.token, membership, models().game.room.roomID, std::to_string(seat));
}

void Echoes::changeRoomAccessPerm(int permission) {
    if (isInRoom() && models().game.isOwner())
        _logic.protocol().changeRoomAccessPermission(models().game.token, permission);
}

void Echoes::keepAlive() {
    if (isInRoom()) _logic.protocol().keepAlive(models().game.token);
}

}  // namespace tilvora
