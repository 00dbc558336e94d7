#include "logic/session/AccountDeletion.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/session/Credentials.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {
constexpr const char* WISH = "accountToDelete";
}

void AccountDeletion::start(const std::string& userID) {
    if (_isUnderWay || userID.empty()) return;
    _isUnderWay = true;
    GeneralCachManager::instance().setValue(userID, WISH);
    time().after(1, this, &AccountDeletion::ask, userID);  // the game hears the player's goodbye first
}

void AccountDeletion::resume() {
    const std::string userID = GeneralCachManager::instance().getStringValueByKey(WISH).value_or("");
    if (_isUnderWay || userID.empty()) return;
    _isUnderWay = true;
    rest().authorName = Identity::ofPlayer().userName;  // the next login waits until this is over
    ask(userID);
}

void AccountDeletion::ask(const std::string& userID) {
    rest().ask(RestCalls::DELETE_ACCOUNT, {userID}, this, &AccountDeletion::onReply);
}

void AccountDeletion::onReply(RestReply& reply) {
    _isUnderWay = false;
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string userID = cache.getStringValueByKey(WISH).value_or("");
    cache.setValue("", WISH);
    if (reply.isAnswered && reply.error.empty()) {
        PurchasingManager::instance().storePurchases.onAccountDeleted(userID);
    } else {
        GeneralModel::instance().tell("UI_Settings_delete_account_failed");
    }
    _done();
}

}  // namespace tilvora
