#include "logic/session/AccountDeletion.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr const char* WISH = "accountToDelete";
constexpr double LONGEST_OUTAGE = 30;  // seconds

/// The account that is to go, or the name by which its player asks for that: the next start knows only the device's
/// guest.
std::string wished(const char* field = "userID") {
    return GeneralCachManager::instance().getValueByKey(WISH)[field].text();
}

}  // namespace

void AccountDeletion::start(const std::string& userID) {
    if (_isUnderWay || userID.empty()) return;
    begin();
    GeneralCachManager::instance().setValue(Value::Record{{"userID", userID}, {"userName", rest().authorName}}, WISH);
    time().after(1, this, &AccountDeletion::ask, userID);  // the game server first hears that the player leaves
}

void AccountDeletion::resume() {
    const std::string userID = wished();
    if (_isUnderWay || userID.empty()) return;
    begin();
    rest().authorName = wished("userName");  // the next login waits until this is over
    ask(userID);
}

void AccountDeletion::begin() {
    _isUnderWay = true;
    _pause.beginAnew();
}

void AccountDeletion::ask(const std::string& userID) {
    if (!time().isArmed(this, &AccountDeletion::onNoAnswer))
        time().after(LONGEST_OUTAGE, this, &AccountDeletion::onNoAnswer);
    rest().ask(RestCalls::DELETE_ACCOUNT, {userID}, this, &AccountDeletion::onReply);
}

void AccountDeletion::onReply(RestReply& reply) {
    if (!reply.isLost) return finish(reply.isAnswered && reply.error.empty());
    time().after(_pause.next(), this, &AccountDeletion::ask, wished());
}

void AccountDeletion::finish(bool isDeleted) {
    endStarted();
    _isUnderWay = false;
    const std::string userID = wished();
    GeneralCachManager::instance().invalidate(WISH);
    if (isDeleted) {
        PurchasingManager::instance().storePurchases.onAccountDeleted(userID);
    } else {
        GeneralModel::instance().tell("UI_Settings_delete_account_failed");
    }
    _done();
}

}  // namespace tilvora
