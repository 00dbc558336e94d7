#include "logic/store/StorePurchases.h"

#include <algorithm>

#include "base/App.h"
#include "base/Device.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "framework/Build.h"
#include "framework/GeneralCachManager.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/records/Conventions.h"
#include "logic/community/CommunityManager.h"
#include "logic/general/GeneralModel.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

constexpr const char* OPEN_PURCHASES = "openPurchases";
constexpr double PATIENCE = 10;  // seconds until the receipt is sent once more

struct StoredField {
    const char* key;
    std::string StorePurchase::*member;
};
constexpr StoredField FIELDS[] = {{"productId", &StorePurchase::productId},
                                  {"transactionId", &StorePurchase::transactionId},
                                  {"transactionDate", &StorePurchase::transactionDate},
                                  {"signature", &StorePurchase::signature},
                                  {"receipt", &StorePurchase::receipt}};

std::string textOf(const Value& value) {
    const auto* text = value.get<std::string>();
    return text ? *text : "";
}

const std::string& userID() {
    return CommunityManager::instance().userID;
}

}  // namespace

StorePurchases::StorePurchases() {
    const Value& stored = GeneralCachManager::instance().getValueByKey(OPEN_PURCHASES);
    if (const auto* list = stored.get<Value::List>()) {
        for (const Value& record : *list) {
            Open& open = _open.emplace_back(Open{.userID = textOf(record["userID"]), .sends = 1});
            for (const auto& [key, member] : FIELDS) open.purchase.*member = textOf(record[key]);
        }
    }
    app().listen(ACTIVATED, this, &StorePurchases::onAppActivate);
}

void StorePurchases::write() const {
    Value::List list;
    for (const Open& open : _open) {
        Value::Record record{{"userID", open.userID}};
        for (const auto& [key, member] : FIELDS) record[key] = open.purchase.*member;
        list.push_back(std::move(record));
    }
    GeneralCachManager::instance().setValue(std::move(list), OPEN_PURCHASES);
}

std::vector<StorePurchases::Open>::iterator StorePurchases::find(const std::string& transaction) {
    return std::ranges::find(_open, transaction, [](const Open& open) { return open.purchase.transactionId; });
}

void StorePurchases::confirmMobilePurchase(const StorePurchase& purchase) {
    const std::string& transaction = purchase.transactionId;
    // Before a login nobody can be credited: the store is asked again after it. And it may tell of one twice.
    if (userID().empty() || find(transaction) != _open.end()) return;
    // Somebody else may have logged in since it was paid.
    _open.push_back({purchase.account.empty() ? userID() : purchase.account, purchase});
    write();
    sendReceipt(transaction);
    time().after(PATIENCE, this, &StorePurchases::onConfirmNoResponse, transaction);
}

void StorePurchases::confirmOpen() {
    if (userID().empty()) return;
    for (const Open& open : _open) sendReceipt(open.purchase.transactionId);
    for (const StorePurchase& purchase : services().purchases->paid()) confirmMobilePurchase(purchase);
}

void StorePurchases::onAppActivate() {
    confirmOpen();
    constexpr double SCREEN_STANDS = 2.5;  // seconds
    if (std::exchange(_isSuccessUnseen, false)) time().after(SCREEN_STANDS, this, &StorePurchases::showSuccess);
}

void StorePurchases::sendReceipt(const std::string& transaction) {
    const auto open = find(transaction);
    if (open == _open.end()) return;
    ++open->sends;
    track("confirmMobilePurchase_send");
    const StorePurchase& purchase = open->purchase;
    const std::string& country = models().game.playerSettings.countryCode;
    rest().ask(
        RestCalls::CONFIRM_PURCHASE, {}, {this, &StorePurchases::onConfirmed, transaction},
        bodyOf(Build::IS_IOS ? "ios_Product" : "Android_Product", {{"userID", open->userID},
                                                                   {"productID", toLower(purchase.productId)},
                                                                   {"countryCode", country.empty() ? "US" : country},
                                                                   {"transactionId", purchase.transactionId},
                                                                   {"transactionDate", purchase.transactionDate},
                                                                   {"signature", purchase.signature},
                                                                   {"transactionReceipt", purchase.receipt},
                                                                   {"originalMessage", ""}}));
}

void StorePurchases::onConfirmNoResponse(const std::string& transaction) {
    if (find(transaction) == _open.end()) return;
    track("confirmMobilePurchase_noResponse_1_" + userID());
    sendReceipt(transaction);
}

void StorePurchases::onConfirmed(const std::string& transaction, RestReply& reply) {
    const auto found = find(transaction);
    const bool isAnswer = reply.document || !reply.error.empty();
    if (found == _open.end() || !isAnswer) return;
    const Open open = std::move(*found);
    _open.erase(found);
    write();
    services().purchases->consume(open.purchase);

    const bool isKnown = contains(reply.error, "Already credited for the transaction");
    const bool wasAnswerLost = isKnown && open.sends > 1;  // the coins are with the service, not yet here
    const bool isCredited = reply.document || wasAnswerLost;
    const std::string credits = reply.document.child("Credits").text();
    track("confirmMobilePurchase_recieve_" + (reply.document ? credits : "Err1__" + reply.error));
    if (!isCredited) report(open, reply.error);
    if (open.userID != userID()) return;  // somebody else plays now
    if (reply.document) CommunityManager::instance().receive({.credits = toInt(credits)}, 1.5);
    // The service's balance may hold these coins already.
    if (isCredited || isKnown) CommunityManager::instance().self.activateSelfUserProcess(true);
    if (!isCredited) {
        time().after(
            4, this, &StorePurchases::showText,
            std::string(isKnown ? "You have already credited for this transaction."
                                : "Purchase failed. Please contact our support using the 'feedback' menu item."));
    } else if (ScreenState::isBG()) {
        _isSuccessUnseen = true;
    } else {
        time().after(1, this, &StorePurchases::showSuccess);
    }
}

void StorePurchases::report(const Open& open, const std::string& reason) {
    const StorePurchase& purchase = open.purchase;
    const std::string device = tilvora::device().systemVersion + " - " + tilvora::device().model;
    const std::string text =
        reason + " UserID=" + open.userID + " AppVersion=" + Build::APP_VERSION + " OS=" + Build::OPERATING_SYSTEM +
        " Device:" + device + " transactionId=" + purchase.transactionId + " productId=" + purchase.productId +
        " transactionDate=" + purchase.transactionDate + "  transactionReceipt=" + purchase.receipt;
    constexpr const char* SOURCE = Build::IS_IOS ? "ios_BuyProduct_MOBILE" : "Android_BuyProduct_MOBILE";
    rest().tell(RestCalls::TEST_MESSAGE, {}, bodyOf("TestMessage", {{"text", text}, {"source", SOURCE}}));
}

void StorePurchases::showSuccess() {
    GeneralModel::instance().send(GeneralModelEvent::TYPE_CLOSE_PAYMENTS_WINDOW);
    CommunityManager::instance().showBalance();
    showText("UI_logic_PurchaseSucc");
}

void StorePurchases::showText(const std::string& text) {
    GeneralModel::instance().showWindow("tooltip", text);
}

}  // namespace tilvora
