/*
 * Takes requests for windows as text through one public call, showWindow, together with their
 * WindowInfo. The private methods form two groups: those with a WindowInfo as their parameter, and
 * those that get a membership ID or nothing.
 */
#pragma once

#include <string>

#include "base/Owner.h"
#include "logic/interface/GeneralModelEvent.h"

namespace tilvora {

/// The windows that the logic asks for by the name of their type. An unknown type shows nothing.
class WindowRequests : public Owner {
public:
    // The type is plain text, so the compiler can't catch a misspelt one.
    void showWindow(const std::string& windowType, const WindowInfo& info);

private:
    // From here to noConnection the signature is the same, even where the parameter has no name,
    // so one type of member pointer fits them all.
    void selfFollowMe(const WindowInfo&);
    void friendIsOnline(const WindowInfo& info);
    void winLastGame(const WindowInfo& info);
    void mobileInitText(const WindowInfo& info);
    void tooltip(const WindowInfo& info);
    void explainAway(const WindowInfo&);
    void explainThrownOut(const WindowInfo&);
    void error(const WindowInfo& info);
    void dailyBonus(const WindowInfo& info);
    void connectBonus(const WindowInfo&);
    void noCredits(const WindowInfo& info);
    void problemWithConnection(const WindowInfo&);
    void noConnection(const WindowInfo&);

    void onFollowFriend(const std::string& membershipID);
    void onFriendIsOnlineCancel();
    void checkMobileInit();
    void onReconnectClick();
    void showNoInternet();
    void uncoverNoConnection();
    void openStore();
    void openStoreAtTable();
    void leaveRoom();
};

}  // namespace tilvora
