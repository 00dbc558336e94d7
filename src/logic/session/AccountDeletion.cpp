#include "logic/session/AccountDeletion.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/session/Credentials.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr const char* WISH = "accountToDelete";
constexpr double LONGEST_OUTAGE = 30;  // seconds

/// The account that is to go.
std::string wished() {
    return GeneralCachManager::instance().getStringValueByKey(WISH).value_or("");
}

}  // namespace

void AccountDeletion::start(const std::string& userID) {
    if (_isUnderWay || userID.empty()) return;
    begin();
    GeneralCachManager::instance().setValue(userID, WISH);
    time().after(1, this, &AccountDeletion::ask, userID);  // the game hears the player's goodbye first
}

void AccountDeletion::resume() {
    const std::string userID = wished();
    if (_isUnderWay || userID.empty()) return;
    begin();
    rest().authorName = Identity::ofPlayer().userName;  // the next login waits until this is over
    ask(userID);
}

void AccountDeletion::begin() {
    _isUnderWay = true;
    _pause.beginAnew();
    time().restart(LONGEST_OUTAGE, this, &AccountDeletion::onNoAnswer);
}

void AccountDeletion::ask(const std::string& userID) {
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
    GeneralCachManager::instance().setValue("", WISH);
    if (isDeleted) {
        PurchasingManager::instance().storePurchases.onAccountDeleted(userID);
    } else {
        GeneralModel::instance().tell("UI_Settings_delete_account_failed");
    }
    _done();
}

}  // namespace tilvora
