/*
 * Hands what the player asks for on the game screen to the manager, model or controller that can
 * fulfil it; the class has no fields of its own. A view must go through setView before its events
 * reach the handlers. Leaving and staying end in the logic managers, while a gift, or a lock that
 * is not free, goes to the paid help. Changed settings are first written into the game's model,
 * then saved with the community service if the player owns the room, and shown last.
 */
#include "logic/controllers/GameController.h"

#include <algorithm>
#include <utility>

#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/controllers/ControllerContainer.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/UiRoot.h"
#include "logic/manager/LogicManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

/// The room with the rules that its owner wants. All else stays as the service knows it.
CommunityUserRoom changed(CommunityUserRoom room, const CommunityUserRoom& wished) {
    using Rules = CommunityUserRoom;
    // Pointers to members let one loop copy the seven int32_t rules, so another rule of that type
    // just needs its name in this list. `room` is a copy: the caller's object stays as it was, and
    // fields not named here or below keep their values.
    for (int32_t Rules::* rule : {&Rules::themeID, &Rules::minAge, &Rules::maxAge, &Rules::minNumOfPlayers,
                                  &Rules::minSkill, &Rules::maxSkill, &Rules::turnTimeOut})
        room.*rule = wished.*rule;
    room.useAudio = wished.useAudio;
    room.useVideo = wished.useVideo;
    return room;
}

}  // namespace

void GameController::setView(EventSource& view) {
    view.listen(GameViewEvent::BACK_TO_LOBBY_CLICKED, this, &GameController::backToLobbyClicked);
    view.listen(GameViewEvent::STAY_IN_ROOM, this, &GameController::stayInRoom);
    view.listen(GameViewEvent::PLAY_NOW, this, &GameController::playNow);
    view.listen(GameViewEvent::RELOAD_CLICKED, this, &GameController::reloadClicked);
    view.listen(GameViewEvent::SETTINGS_CLICKED, this, &GameController::settingsClicked);
    view.listen(GameViewEvent::STILL_IN_GAME_RESULT, this, &GameController::stillInGameResult);
    view.listen(GameViewEvent::JOIN_FRIEND_ROOM, this, &GameController::onJoinFriendRoomClicked);
    view.listen(GameViewEvent::GIFT_SELECTED, this, &GameController::onGiftSelected);
    view.listen(GameViewEvent::ROOM_ACCESS_PERMISSION_CHANGED, this, &GameController::roomAccessPermChanged);
    view.listen(GameViewEvent::SETTINGS_CHANGED, this, &GameController::settingsChanged);
}

// Leaving and staying.

void GameController::backToLobbyClicked() {
    logic().home.backToLobby();
}

void GameController::stayInRoom() {
    logic().echoes.keepAlive();
    logic().recovery.watchTable();
}

void GameController::playNow() {
    // The configuration is asked first, so with this switch on the player is asked about leaving
    // whether or not a game is running.
    if (configuration().playNowWithNavigate) return logic().home.askToLeave();
    // During the player's own game the room is not left here; the quit popup is brought up to date
    // instead.
    if (models().table.isSelfInGame()) return game().updateQuitPopup();
    logic().leaving.leaveRoom();
}

void GameController::reloadClicked() {
    GeneralModel::instance().showWindow("tooltip", "UI_Reloaded");
    logic().recovery.reload();
}

void GameController::settingsClicked() {
    if (!game().room.roomID.empty()) PurchasingManager::instance().products.loadUserProducts();
}

void GameController::onJoinFriendRoomClicked(GameViewEvent::Friend& wish) {
    // The friend is just noted for the next room; this handler does not leave the present one.
    game().nextRoom.followedMember = wish.friendFumid;
}

void GameController::stillInGameResult(GameViewEvent::Answer& answer) {
    // Both texts must match one row exactly. "IGNORE" with "LEAVE_TABLE" runs leaveTable, whereas
    // "YES" with "LEAVE_TABLE" has no row and does nothing.
    constexpr struct {
        std::string_view result, action;
        void (GameController::*operation)();
    } ANSWERS[] = {
        {"IGNORE", "BACK_TO_LOBBY", &GameController::leaveAsAway},
        {"IGNORE", "LEAVE_TABLE", &GameController::leaveTable},
        {"IGNORE", "LEAVE_GAME", &GameController::leaveGame},
        {"YES", "JOIN_GAME", &GameController::joinNextGame},
    };
    for (const auto& [result, action, operation] : ANSWERS) {
        if (answer.result == result && answer.action == action) return (this->*operation)();
    }
}

void GameController::leaveAsAway() {
    logic().home.backToLobby("informUserWithReasonMessage");
}

void GameController::leaveTable() {
    logic().leaving.leaveTable();
}

void GameController::leaveGame() {
    logic().leaving.leaveGame();
}

void GameController::joinNextGame() {
    game().isResultOpen = false;  // a wish that is lost on its way is made up for by the table's next state
    game().send(GameModelEvent::PLAYER_IS_THERE);
    // Who already has a seat joins the game directly; a viewer has to take a free seat first.
    if (models().table.isSelfPlayer()) return logic().seating.joinGame();
    logic().seating.joinTable(models().table.freeSeat());
}

// Gifts and the room.

void GameController::onGiftSelected(GameViewEvent::Gift& gift) {
    // The ids are separated by commas, so "12,15,20" has two commas and gives three receivers. The
    // paid help needs this number to tell whether enough paid uses are left.
    const auto receivers = static_cast<int>(std::ranges::count(gift.targetPlayerId, ',')) + 1;
    // A gift id that is not among the products is dropped without a message.
    if (!models().products.allProducts.getProductById(gift.giftId)) return;
    controllers().help.tryProduct(
        {.productId = gift.giftId, .count = receivers, .targetPlayerId = gift.targetPlayerId});
}

void GameController::roomAccessPermChanged(GameViewEvent::Access& access) {
    if (!game().isOwner()) return;
    const int permission = access.roomAccessPermission;
    // Free are opening the room, a premium player's change, and a lock product that the player
    // already owns. In the other cases the permission travels with the purchase, and PaidHelp
    // makes the same changeRoomAccessPerm call once it is paid.
    const bool isFree = permission == Room::ROOM_ACCESS_PUBLIC ||
                        BasicResourceManager::instance().flashvarsParams().isPremium() ||
                        models().products.userProducts.getProductById(ProductsModel::PRODUCT_ID_LOCK_ROOM);
    if (isFree) return logic().echoes.changeRoomAccessPerm(permission);
    controllers().help.tryProduct(
        {.productId = ProductsModel::PRODUCT_ID_LOCK_ROOM, .roomAccessPermission = permission});
}

void GameController::settingsChanged(GameViewEvent::RoomChange& change) {
    Room& room = game().room;
    // Emptied before the new values go in, so that a property missing from change.data is not
    // carried over from the earlier look.
    room.roomSettings.reset();
    for (const auto& [key, value] : change.data) room.roomSettings.changeProperty(key, value);
    game().playerSettings.updateSettings(change.playerSettings);
    const int theme = change.logic.themeID;
    // The exchange stores the new theme and returns the old one, so both are still at hand to
    // compare: with 3 stored and 5 wished for, 5 is kept and the result is true. Comparing after a
    // plain assignment would give false each time.
    const bool isNewTheme = std::exchange(game().tmpUserRoom.themeID, theme) != theme;
    if (game().isOwner() && room.catID == 1) {
        // Built on the stored room, so that what the dialog does not cover is saved unchanged. The
        // look is added as text, which is why the properties have to be set before this.
        CommunityUserRoom wished = changed(game().tmpUserRoom, change.logic);
        wished.extendedData = room.roomSettings.getStringSettings();
        CommunityManager::instance().rooms.saveUserRoom(wished);
    }
    // Either the theme is replaced or the settings are refreshed, not both. It comes last because
    // the models must hold the new values by then.
    isNewTheme ? ui().replaceTheme(theme) : GeneralModel::instance().updateSettings();
}

}  // namespace tilvora
