#include "logic/session/AccountDeletion.h"

#include "base/Time.h"
#include "framework/GeneralCachManager.h"
#include "framework/ScreenState.h"
#include "logic/community/CommunityManager.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"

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
        CommunityManager::instance().storePurchases.onAccountDeleted(userID);
    } else {
        tellFailure();
    }
    _done();
}

void AccountDeletion::tellFailure() {
    GeneralModel& general = GeneralModel::instance();
    if (ScreenState::isBG()) {
        general.listen(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &AccountDeletion::tellFailure);
    } else {
        general.unlisten(GeneralModelEvent::TYPE_ON_APP_ACTIVATE, this, &AccountDeletion::tellFailure);
        general.showWindow("tooltip", "UI_Settings_delete_account_failed");
    }
}

}  // namespace tilvora
