#pragma once

#include "base/Events.h"
#include "base/Http.h"
#include "base/Single.h"
#include "logic/interface/WindowEvents.h"

namespace tilvora {

/// The one judge of whether there is an internet. It warns the player when it goes away, and when the community service
/// cannot be reached twice in a row.
class NetworkManager : public Owner, public EventSource, public Single<NetworkManager> {
public:
    /// Ends every check.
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
    void restHttpConnectionCounter();
    void onWindow(GeneralModelEvent::WindowUpdate& window);
    /// Asks the address that the room catalogue names; a connection that is up may still not answer.
    void askForAnswer();
    void onManualAnswer(HttpReply& reply);

    bool _wasInit = false, _isInternetAvailable = false, _isAutoCheck = false;
    int _failures = 0;   // calls to the community service in a row
    double _toldAt = 0;  // when the player last read of a problem that still lasts; 0: of none
};

}  // namespace tilvora
