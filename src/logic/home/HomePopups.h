#pragma once

#include <string>

#include "base/Events.h"
#include "base/GrowingPause.h"
#include "base/Owner.h"
#include "base/Single.h"
#include "framework/records/CommunityBonuses.h"
#include "framework/records/CommunityFriend.h"

namespace tilvora {

/// What opens by itself on the home screen, one after the other. Each waits until nothing else is open there. One that
/// is refused or gets no answer is passed over.
///
///     what opens                                    begins with
///
///     a friend whose link has brought the player    followFriend
///     the welcome of a new player, and the lesson   BEGINNING
///     an offer                                      askForOffer
///     the daily bonus                               checkDailyBonus while the offer is open, then showBonus
///     coins for joining the social network          showConnectBonus
///     a friend who waits at a table, or the inbox   showFriendsOrInbox
///
/// A visit begins when home is shown, and with each return to it, but not with the return from a purchase. Its steps
/// can begin anew, like after a lesson; what has opened in this visit then stays closed.
class HomePopups : public Owner, public EventSource, public Single<HomePopups> {
public:
    HomePopups();

    /// The player has pressed a notification that leads to the inbox: the next visit opens that and nothing else.
    bool isInboxWanted = false;

    /// A screen opens: home begins with the first step, any other screen ends them.
    void onScreen(const std::string& screen);
    /// Home can be seen: a first step that waits for that begins at once.
    void onHomeSeen();
    /// Sent once home is free, before the first step. A listener that calls `hold` now comes first.
    static constexpr EventType<> BEGINNING{"homePopupsBeginning"};
    /// Home is seen without a window over it, and neither a friend nor an inbox that was pressed comes first. A step
    /// that has to wait looks again after LOOK_AGAIN.
    bool isFree() const;
    static constexpr double LOOK_AGAIN = 0.2;  // seconds
    /// A friend's link has come while home is shown.
    void followFriend();

    /// Something needs home for itself, like the tutorial: no step comes until `letGo`, and then they begin anew.
    void hold();
    void letGo();
    /// The player is on the way into a room: nothing opens by itself any more. If no room opens, the steps begin anew.
    void giveWay();

    // The offer, or a window that came in its place.
    void onOfferReady();
    void onOfferClosed();
    /// There is no offer: the daily bonus is next.
    void goOn() { checkDailyBonus(); }

    /// The player does not want to join the friend who waits: the next one is announced. After the last friend the
    /// steps begin anew and end with the inbox.
    void onFriendCanceled();

    // The daily bonus.
    void checkDailyBonus();
    /// Like checkDailyBonus, but at the player's wish: they read when there is no answer.
    void askForDailyBonus();
    /// The window of a bonus has closed, and nobody has collected it.
    void onBonusLeft();
    /// The window of the bonus for joining the social network has closed; its coins come by themselves.
    void afterConnectBonus() { showFriendsOrInbox(); }

private:
    void beginVisit();
    void begin();
    void beginOthers();
    void end();
    void endAll();
    void askToJoin(const CommunityFriend& one);
    void onNobodyWaits();
    bool areOthersFirst() const { return _isHeld || _steps.isInboxDue; }
    void askForOffer();
    void afterOffer();
    void onAdvertEnd();
    void onAppActivate();
    void dropInbox(const char* label);
    void onHomeKept();
    void onNetworkChanged();
    void hideOverlay();
    void onDailyBonusCheck(const DailyBonusData& bonus);
    /// Asks again until the service answers, so that this visit still brings offer, bonus and inbox.
    void onDailyBonusLost();
    void onServiceThere() { _steps.isServiceThere = true; }
    void onDailyBonusCollected();
    void afterDailyBonusCollected();
    void onDailyBonusRefused() { showConnectBonus(0); }
    void showBonus();
    void showConnectBonus(double pause);
    void showWindow(const std::string& windowType, int amount);
    void updateCountdown(double minutes);
    void afterFriend();
    void showFriendsOrInbox();

    /// New each time that the steps begin, and empty when they end.
    struct Steps {
        double begun = 0;  // on the clock
        bool areFriendsDue = false;
        bool isInboxDue = false;      // it opens by itself once a visit
        int losses = 0;               // answers about the daily bonus that were lost in a row
        bool isServiceThere = false;  // the service has answered something since the last loss
        GrowingPause pause{};         // after a loss
    };
    Steps _steps;
    bool _isHeld = false;
    bool _hasGivenWay = false;       // to a room that has not opened yet
    double _friendIsFirstUntil = 0;  // on the clock; the answer may never come
    bool _isOfferOpen = false;
    bool _wasOfferOpen = false;  // in this visit
    bool _isChecking = false;    // the daily bonus
    bool _isAskedFor = false;    // ... because the player has asked for it
    DailyBonusData _bonus;       // the last answer
};

}  // namespace tilvora
