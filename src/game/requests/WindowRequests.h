#pragma once

#include <string>

#include "base/Single.h"
#include "logic/interface/WindowEvents.h"

namespace tilvora {

/// What only says or asks something, whatever screen is shown, and what its buttons do. The table of windows has the
/// names.
class WindowRequests : public Owner, public Single<WindowRequests> {
public:
    WindowRequests() : Single("WindowRequests") {}
    static WindowRequests& i() { return instance(); }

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

private:
    void onFollowFriend(const std::string& membershipID);
    void onFriendIsOnlineCancel();
    void showNotice();
    void checkMobileInit();
    void onReconnectClick();
    void showNoInternet();
    void uncoverNoConnection();
    void openStore();
    void openStoreAtTable();
    void onCoins();

    std::string _notice;  // why the service is closed; "" while it is open
    std::string _poorIn;  // the room whose next game the player could not pay
};

}  // namespace tilvora
