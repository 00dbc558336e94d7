/*
 * Asks the service for the daily bonus, the one for joining the social network and the ladder of
 * play time gifts, and handles each answer in a method bound to the call. Daily coins and ladder
 * gifts go to CommunityManager::receive, which adds and shows them; the joining coins are left to
 * self.awaitCoins(). For the ladder, loadTimerBonus fetches the prizes, callTimerBonusData reports
 * the time played, and collectTimerBonusData claims a gift, after which the ladder is loaded
 * again.
 */
#include "logic/community/Bonuses.h"

#include "base/Services.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "base/Xml.h"
#include "framework/Labels.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"
#include "framework/records/Conventions.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/CoinEvents.h"
#include "logic/interface/GeneralModel.h"

namespace tilvora {

namespace {

constexpr const char* TAKEN = "UI_Bonus_Taken";  // on another device, perhaps

const std::string& userID() {
    return CommunityManager::instance().userID;
}

/// For the statistics.
const char* playerKind() {
    return services().socialNetwork->isLoggedIn() ? "fb" : "guest";
}

/// Whether there are gifts for playing at all.
bool admitLadder() {
    return CommunityManager::instance().features.admit(ActiveFeatures::TIMER_GIFT_FEATURE) &&
           RoomTypesManager::instance().mobile().timerBonusActive;
}

/// Why there is no gift: `refusal` when the service has said so in its own document.
const char* reasonOf(const RestReply& reply, const char* refusal) {
    // Three cases: a document means that the service decided, an answer without one is a server
    // problem, and no answer at all is put down to the connection.
    return reply.document ? refusal : reply.isAnswered ? "UI_ServerProblem" : "UI_CheckInternet";
}

Xml playTimeOf(int seconds) {
    return bodyOf("TimerGiftData", {{"UserID", userID()}, {"PlayTime", toText(seconds)}});
}

/// There are no gifts any more, also for a game that goes on.
void hideLadder() {
    RoomTypesManager::instance().updateRoomBonusCountdownFeature("");
    GeneralModel::instance().countPlayTime(false);
}

}  // namespace

// The daily bonus.

void Bonuses::checkDailybonus() {
    track("checkDailybonus");
    // The three seconds limit nothing: they only leave a mark in the statistics. An answer that
    // comes later is still handled in full.
    time().restart(3, this, &Bonuses::onDailyBonusNoResponse);
    rest().ask(RestCalls::DAILY_BONUS, {userID()}, this, &Bonuses::onDailyBonus);
}

void Bonuses::onDailyBonusNoResponse() {
    track("checkDailybonus_noResponse");
}

void Bonuses::onDailyBonus(RestReply& reply) {
    time().cancel(this, &Bonuses::onDailyBonusNoResponse);
    if (!reply.isAnswered) return send(DAILY_BONUS_LOST);
    if (!reply.document) return send(DAILY_BONUS, {});
    DailyBonusData bonus = parseDailyBonusData(reply.document);
    track("checkDailybonus_" + toText(bonus.hasBonus));
    send(DAILY_BONUS, bonus);
}

void Bonuses::collectDailybonus() {
    rest().ask(RestCalls::COLLECT_DAILY_BONUS, {userID()}, this, &Bonuses::onDailyBonusCollected);
}

void Bonuses::onDailyBonusCollected(RestReply& reply) {
    const std::optional<int> amount = parseDailyBonusCollect(reply.document);
    if (!amount) {
        // No amount can also mean that the coins were granted and the answer got lost, so the real
        // balance is fetched.
        CommunityManager::instance().checkBalance();
        GeneralModel::instance().showWindow("collectDailyBonusFail", reasonOf(reply, TAKEN));
        return send(DAILY_BONUS_REFUSED);
    }
    CommunityManager::instance().receive({.credits = *amount, .isDailyBonus = true});
    send(DAILY_BONUS_COLLECTED);
}

void Bonuses::collectFbConnectBonus() {
    rest().ask(RestCalls::CONNECT_BONUS, {userID()}, this, &Bonuses::onConnectBonus);
}

void Bonuses::onConnectBonus(RestReply& reply) {
    CommunityManager& community = CommunityManager::instance();
    if (toFlag(reply.document.child("result").text())) return community.self.awaitCoins();
    explain(reasonOf(reply, TAKEN));
    community.checkBalance();  // only the answer may have been lost
}

// The ladder.

void Bonuses::loadTimerBonus() {
    // Only a load from outside clears the count. The repeats go straight to askForLadder, so their
    // pauses keep growing.
    _ladderLosses = 0;
    askForLadder();
}

void Bonuses::askForLadder() {
    // A repeat may still be pending when a load comes from outside; without this, both would ask.
    time().cancel(this, &Bonuses::askForLadder);
    RoomTypesManager::instance().roomBonusInitiated = false;
    if (!admitLadder()) return hideLadder();
    // The present _given travels with the call and comes back as the first argument of onLadder.
    rest().ask(RestCalls::TIMER_BONUS_LADDER, {}, {this, &Bonuses::onLadder, _given}, playTimeOf(0));
}

void Bonuses::onLadder(int given, RestReply& reply) {
    constexpr double PAUSE = 10;    // seconds, and 10 more each time
    constexpr int MOST_LOSSES = 5;  // then the next visit home asks anew
    // Asked at _given 2 and answered after a gift has raised it to 3, the ladder would still show
    // the collected gift. It is dropped, as a collected gift starts a load of its own.
    if (given != _given) return;
    if (!reply.isAnswered) {
        // The pauses are 10, 20, 30, 40 and 50 seconds; the sixth loss in a row starts no further
        // try.
        if (++_ladderLosses <= MOST_LOSSES) time().restart(PAUSE * _ladderLosses, this, &Bonuses::askForLadder);
        return;
    }
    if (!reply.document) return;
    const TimerBonusData ladder = parseTimerBonusData(reply.document);
    if (!ladder.hasPrizes()) return endLadder("countdown_initResponse_noPrizes_");
    RoomTypesManager::instance().updateRoomBonusCountdownFeature(ladder.rooms);
    // The event points to a local record, so a listener that needs the ladder later has to copy
    // it.
    GeneralModel::instance().send(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE,
                                  {.action = GeneralModelEvent::BonusCountdown::Init, .data = &ladder});
}

void Bonuses::endLadder(const std::string& label) {
    track(label + playerKind());
    hideLadder();
}

void Bonuses::callTimerBonusData(int playTime) {
    if (!admitLadder()) return hideLadder();
    rest().ask(RestCalls::TIMER_BONUS, {}, {this, &Bonuses::onPlayTime, playTime}, playTimeOf(playTime));
}

void Bonuses::onPlayTime(int playTime, RestReply& reply) {
    if (!reply.document) return;
    const TimerBonusData ladder = parseTimerBonusData(reply.document);
    if (!ladder.hasPrizes()) {
        // Playing on can meet the end of the gifts too, so the countdown is taken away here as
        // well as after a load.
        endLadder("countdown_callResponse_noPrizes_");
    } else if (ladder.currentPlayTime != playTime) {
        track("countdown_callResponse_err1_" + toText(playTime) + "_" + toText(ladder.currentPlayTime));
    }
}

void Bonuses::collectTimerBonusData(int playTime, const TimerBonusPrize& prize, const std::string& description) {
    // Tests and sets the flag in one step: a second press does nothing until onPrize or
    // forgetPlayer clears it. The eight second timer below does not clear it.
    if (std::exchange(_isCollecting, true)) return;
    time().restart(8, this, &Bonuses::onPrizeNoResponse);
    rest().ask(RestCalls::COLLECT_TIMER_BONUS, {}, {this, &Bonuses::onPrize, prize, description}, playTimeOf(playTime));
}

void Bonuses::onPrizeNoResponse() {
    track("countdown_collect_err1_NoAnswr");
}

void Bonuses::onPrize(const TimerBonusPrize& prize, const std::string& description, RestReply& reply) {
    _isCollecting = false;
    time().cancel(this, &Bonuses::onPrizeNoResponse);
    using Countdown = GeneralModelEvent::BonusCountdown;
    const bool isPaid = reply.document.child("Result").text() == "true";
    if (isPaid) {
        // This has to come before the new load at the end, so that the new question carries the
        // new number and older ones are recognised as outdated.
        ++_given;
        // Of several things in one gift only the first counts.
        const bool hasCoins = prize.credits > 0, hasBoosters = !hasCoins && prize.booster > 0;
        // A prize with 500 credits and 2 boosters gives the 500 credits alone, shown after 1.5
        // seconds. One with 2 boosters and a lottery gives the boosters, shown without that pause.
        CommunityManager::instance().receive({.credits = hasCoins ? prize.credits : 0,
                                              .boosters = hasBoosters ? prize.booster : 0,
                                              .lottery = hasCoins || hasBoosters ? 0 : prize.lottery},
                                             hasCoins ? 1.5 : 0);
        time().after(0.5, this, &Bonuses::explain,
                     description.empty() ? "UI_PrizeCollected"
                                         : replaceFirst(text("UI_Countdown_YouCollected"), "[gift]", description));
    } else {
        const std::string message = reply.document.child("Message").text();
        track("countdown_collectResponse_err_" + (message.empty() ? "|" : message));
        explain(reasonOf(reply, "UI_Countdown_NotYet"));
        CommunityManager::instance().checkBalance();
    }
    GeneralModel::instance().send(GeneralModelEvent::TYPE_BONUS_COUNTDOWN_UPDATE,
                                  {.action = isPaid ? Countdown::Collect : Countdown::Error});
    // The ladder is loaded again after a refusal too, since the one on the screen evidently
    // differs from what the service knows.
    time().restart(0, this, &Bonuses::loadTimerBonus);
}

void Bonuses::explain(const std::string& text) {
    GeneralModel::instance().showWindow("tooltip", text);
}

void Bonuses::forgetPlayer() {
    endStarted();
    // Once the started calls are ended, onPrize can't be relied on to clear the flag; left set, it
    // would block the next player's gifts.
    _isCollecting = false;
}

}  // namespace tilvora
