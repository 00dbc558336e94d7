#pragma once

#include <string>

#include "base/Callback.h"
#include "base/GrowingPause.h"
#include "base/Owner.h"

namespace tilvora {

struct RestReply;

/// Has the service delete an account, and asks again when the answer gets lost. The wish is kept on the device until
/// there is an answer, so that the end of the program does not end it; without one for half a minute the player reads
/// that the account is still there.
class AccountDeletion : public Owner {
public:
    /// `done` is called once it is over, whatever came of it.
    explicit AccountDeletion(Callback<> done) : _done(std::move(done)) {}

    void start(const std::string& userID);
    /// What an earlier run has begun.
    void resume();
    bool isUnderWay() const { return _isUnderWay; }

private:
    void begin();
    void ask(const std::string& userID);
    void onReply(RestReply& reply);
    void onNoAnswer() { finish(false); }
    void finish(bool isDeleted);

    Callback<> _done;
    bool _isUnderWay = false;
    GrowingPause _pause;
};

}  // namespace tilvora
