/*
 * Ties the slot machine to the game. The constructor subscribes to the game, the rack, the
 * settings and the slot manager, and from then on the work is done in the handlers. Game events
 * flow towards the machine as statistics or as an automatic opening, while charges and balances
 * flow from the machine to `SlotAccount`. Two routes open it unasked, both from `onTurn`: the
 * service's wish, kept in `needToAutoOpenVideoSlot`, and the configured turn, limited by a date in
 * the cache.
 */
#include "game/page/SlotHost.h"

#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/PARAMETERS.h"
#include "framework/resources/BasicResourceManager.h"
#include "game/layers/GameManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/interface/SettingsEvents.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "logic/page/SlotAccount.h"
#include "logic/page/SlotSettings.h"
#include "logic/page/TrustedModules.h"

namespace tilvora {

namespace {

VideoSlotManager& slot() {
    return VideoSlotManager::instance();
}

/// The player's turns in the running game.
int gameRound() {
    return models().table.isSelfInGame() ? models().rack.myTurnsCounter : -1;
}

int playedGames() {
    return static_cast<int>(models().game.playedGamesCounter);
}

}  // namespace

SlotHost::SlotHost() : Single("SlotHost") {
    // The address has to be set before the first `showSlot`, which loads from it. The version in
    // the query gives new assets a new address.
    slot().init(modulesURL() + "/swf/slot/slot.xml?version=" + configuration().uiAssetsVersion);
    GameModel& game = models().game;
    game.listen(GameModelEvent::UPDATE_ALL, this, &SlotHost::onTable);
    game.listen(GameModelEvent::START_GAME, this, &SlotHost::onGameStart);
    game.listen(GameModelEvent::RESET_GAME, this, &SlotHost::endSlot);
    models().rack.listen(RackModelEvent::PASS_TURN, this, &SlotHost::onTurn);
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SETTINGS_UPDATE, this, &SlotHost::onSettings);
    slot().listen(VideoSlotManagerEvent::VIDEO_SLOT_OPEN, this, &SlotHost::onOpen);
    slot().listen(VideoSlotManagerEvent::VIDEO_SLOT_NO_CREDITS, this, &SlotHost::onNoCredits);
    slot().listen(VideoSlotManagerEvent::VIDEO_SLOT_ALIVE, this, &SlotHost::onAlive);
    slot().listen(VideoSlotManagerEvent::VIDEO_SLOT_CHARGE, this, &SlotHost::onCharge);
    slot().listen(VideoSlotManagerEvent::VIDEO_SLOT_UPDATE_BALANCE, this, &SlotHost::onBalance);
}

void SlotHost::loadSlot(const SlotRecord& record) {
    // A machine that is still loading does not count as a panel yet, so a second call gets through
    // and the manager takes the newer holder and record.
    if (slot().videoSlotPanel()) return;
    const auto holder = std::make_shared<Node>();
    GameManager::i().windowsHolder->add(holder);
    slot().showSlot(holder, record);
}

void SlotHost::endSlot() {
    // A delayed `tellRound` must not outlive the table that it reports on.
    time().cancel(this);
    slot().removeSlot();
}

void SlotHost::onTable() {
    const std::string& player = SlotAccount::membershipID();
    // Asks once per player: the exchange stores the new ID and returns the old one, so repeated
    // updates with the same ID stop here. Since `_askedFor` begins empty, an empty ID at the start
    // asks nothing either.
    if (std::exchange(_askedFor, player) == player) return;
    slot().needToAutoOpenVideoSlot = false;  // that was for another one
    slot().getVideoSlotData(player);
}

void SlotHost::onGameStart() {
    slot().updateSlotStatsData({.playedGames = playedGames()});
}

/// By itself the machine comes when the player's turn is over, never under a finger that moves tiles.
void SlotHost::onTurn(RackModelEvent::TurnPassed& turn) {
    // `tellRound` reads the turn counter when it fires, not now, so it reports the count as it
    // stands after the delay.
    if (models().game.isSelfTurn()) time().restart(1, this, &SlotHost::tellRound);
    if (!turn.currentSelfTurn || turn.isGameOver) return;  // then the results come
    // The service's wish goes first and skips the limits of `autoOpenSlotIfNeeded`, including its
    // date.
    if (slot().needToAutoOpenVideoSlot) return loadSlot({.isAutoOpen = true});
    // Equality, not "at least": with 5 configured, a count of 6 does not try again.
    if (models().rack.myTurnsCounter == slotSettings().autoOpenSlotAfterTurn) autoOpenSlotIfNeeded();
}

void SlotHost::tellRound() {
    slot().updateSlotStatsData({.gameRound = gameRound()});
}

// The checks that refuse come before anything is written, so a refusal uses up neither the date
// nor `_wasAutoOpened`.
void SlotHost::autoOpenSlotIfNeeded() {
    const auto& self = models().game.account.selfUser;
    if (_wasAutoOpened || !self || BasicResourceManager::instance().isNoBannersRoom(models().game.room.catID)) return;
    if (equalsAnyCase(self->gender, "female") && self->gameSkill <= 1) return;
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string key = GeneralCachManager::AUTO_OPEN_SLOT + ("_" + self->userName);
    const int days = slotSettings().autoOpenSlotEveryDays;
    // With 3 configured days, a difference of 2 stops here and a difference of 3 opens. A player
    // without a stored date passes at once.
    if (cache.valueExists(key) && GeneralCachManager::calcDayDiff(cache.getValueByKey(key)) < days) return;
    // The date is kept per user name and written before loading, so a machine that fails to load
    // has used up its chance as well.
    cache.setValue(GeneralCachManager::getNowDateObj(), key);
    _wasAutoOpened = true;
    loadSlot({.isAutoOpen = true});
}

void SlotHost::onOpen() {
    // Statistics sent while no panel existed were dropped, so the machine gets the full set once
    // it reports itself open. The location is missing here because the manager has already given
    // it.
    slot().updateSlotStatsData({.roomType = PARAMETERS::instance().getRoomNameByCatId(models().game.room.catID),
                                .gameRound = gameRound(),
                                .playedGames = playedGames()});
}

void SlotHost::onSettings() {
    slot().updateSlotSound(models().game.playerSettings.sound);
}

void SlotHost::onNoCredits() {
    SlotAccount::instance().onNoCredits();
}

void SlotHost::onAlive() {
    SlotAccount::instance().keepAlive();
}

void SlotHost::onCharge(VideoSlotEvent::Charge& charge) {
    SlotAccount::instance().charge(charge.chargeBy,
                                   {.show = {.forceFlicker = charge.forceFlicker}, .delayBy = charge.delayBy});
}

void SlotHost::onBalance(VideoSlotEvent::Balance& balance) {
    SlotAccount::instance().takeBalance({.userBalance = balance.userBalance,
                                         .boosters = balance.boosterAmountAdded,
                                         .lottery = balance.lotteryAmountAdded},
                                        {.show = {.forceFlicker = balance.forceFlicker}, .delayBy = balance.delayBy});
}

}  // namespace tilvora
