#pragma once

#include "base/Events.h"
#include "base/Http.h"
#include "base/Single.h"
#include "logic/interface/WindowEvents.h"

namespace tilvora {

/// Decides for all others whether the internet can be reached. It warns the player when that ends, and when two calls
/// in a row don't reach the community service.
class NetworkManager : public Owner, public EventSource, public Single<NetworkManager> {
public:
    /// Sent at the end of every check.
    static constexpr EventType<> INTERNET_CHECKED{"internetStatusChecked"};

    NetworkManager() : Single("NetworkManager") {}

    /// The session starts: checks the internet, and notices changes from now on.
    void init();
    /// A forced check warns whenever it finds no internet, another one only when there was one before.
    void checkInternet(bool isForced = false);
    bool isNetworkReachable() const;

    /// The player has pressed "Reconnect".
    void checkConnectionManually();
    /// The player has asked for a reconnect: checks the internet and warns when there is none.
    void reconnect();

private:
    void onNetworkChanged();
    void onVerdict(HttpReply& reply);
    void finish();
    void onHttpConnectionError();
    /// The service answers again, or the player is back, whose return has closed the window: the next outage is told.
    void forgetWarnings();
    void restHttpConnectionCounter();
    /// Home has told players that their game runs on while no room could be opened. Now one can.
    void tellOfGame();
    void onWindow(GeneralModelEvent::WindowUpdate& window);
    /// Asks the address that the room catalogue names; a connection that is up may still not answer.
    void askForAnswer();
    void onManualAnswer(HttpReply& reply);

    bool _wasInit = false, _isInternetAvailable = false, _isAutoCheck = false;
    bool _wasWarned = false;  // that there is no internet
    int _failures = 0;        // failed calls to the community service in a row
    double _toldAt = 0;       // when the player last read of a problem that still lasts; 0: of none
};

}  // namespace tilvora
