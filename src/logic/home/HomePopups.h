#pragma once

#include <optional>
#include <string>

#include "base/Events.h"
#include "base/GrowingPause.h"
#include "base/Owner.h"
#include "base/Single.h"
#include "framework/records/CommunityBonuses.h"
#include "framework/records/CommunityFriend.h"

namespace tilvora {

/// What comes by itself on the home screen, one after the other: an offer, the daily bonus, then a friend who waits at
/// a table or the inbox. A step that is refused or gets no answer is passed over. A friend whose link has brought the
/// player comes before all of them. Each waits until home is free.
class HomePopups : public Owner, public EventSource, public Single<HomePopups> {
public:
    HomePopups();

    /// The player comes by a push that leads to the inbox: home opens it in place of all else.
    bool isInboxWanted = false;

    /// Home begins it anew, any other screen ends it.
    void onScreen(const std::string& screen);
    /// What has waited for home does not wait until it looks again.
    void onHomeSeen();
    /// Home is free for the first time: whoever holds it in this moment comes first.
    static constexpr EventType<> BEGINNING{"homePopupsBeginning"};
    /// Home is seen without a window over it, and no friend comes first. What must wait looks again after LOOK_AGAIN.
    bool isFree() const;
    static constexpr double LOOK_AGAIN = 0.2;  // seconds
    /// A friend's link has come while home is shown.
    void followFriend();

    /// Something has home for itself, like the tutorial: nothing comes until it lets go, and then all from the
    /// beginning.
    void hold();
    void letGo();
    /// The player is on the way into a room: nothing may open over it. When no room opens, home begins anew.
    void giveWay();

    // The offer, or a window that came in its place.
    void onOfferReady();
    void onOfferClosed();
    /// There is no offer: the daily bonus is next.
    void goOn() { checkDailyBonus(); }

    /// The player does not want to join the friend who waits: another one is announced. After the last, all others have
    /// their turn again, then the inbox.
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
    void askToJoin(const CommunityFriend& one);
    void onNobodyWaits();
    bool areOthersFirst() const { return _isHeld || _isInboxDue; }
    void askForOffer();
    void afterOffer();
    void onAdvertEnd();
    void onAppActivate();
    void onHomeKept();
    void onNetworkChanged();
    void hideOverlay();
    void onDailyBonusCheck(const DailyBonusData& bonus);
    /// Asks again until the service is there, so that the visit keeps offer, bonus and inbox.
    void onDailyBonusLost();
    void onServiceThere() { _isServiceThere = true; }
    void onDailyBonusCollected();
    void afterDailyBonusCollected();
    void onDailyBonusRefused() { showConnectBonus(0); }
    void showBonus();
    void showConnectBonus(double pause);
    void showWindow(const std::string& windowType, int amount);
    void updateCountdown(double minutes);
    void afterFriend();
    void showFriendsOrInbox();

    bool _isHeld = false;
    bool _hasGivenWay = false;       // to a room that has not opened yet
    double _friendIsFirstUntil = 0;  // on the clock; the answer may never come
    bool _isOfferOpen = false, _isChecking = false;
    bool _isAskedFor = false;  // the daily bonus, by the player
    bool _isInboxDue = false;  // it opens by itself once a visit
    bool _areFriendsDue = false;
    bool _wasOfferOpen = false;  // in this visit
    double _begun = 0;           // this visit, on the clock
    int _losses = 0;             // of the daily bonus in a row
    GrowingPause _pause;
    bool _isServiceThere = false;  // it has answered anything since the last loss
    DailyBonusData _bonus;         // the last answer
};

}  // namespace tilvora
