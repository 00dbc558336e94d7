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
#include "framework/resources/BasicResourceManager.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/AdvertsManager.h"
#include "logic/store/PurchasingManager.h"

namespace tilvora {

namespace {

constexpr const char* OPEN_PURCHASES = "openPurchases";
constexpr double PATIENCE = 10;   // seconds until the receipt is sent once more
constexpr double NEXT_TRY = 300;  // seconds after a refusal; the player may stay in the app for hours
constexpr const char* ALREADY_CREDITED = "Already credited for the transaction";

struct StoredField {
    const char* key;
    std::string StorePurchase::* member;
};
constexpr StoredField FIELDS[] = {{"productId", &StorePurchase::productId},
                                  {"transactionId", &StorePurchase::transactionId},
                                  {"transactionDate", &StorePurchase::transactionDate},
                                  {"signature", &StorePurchase::signature},
                                  {"receipt", &StorePurchase::receipt}};

const std::string& userID() {
    return CommunityManager::instance().userID;
}

/// As the service calls the store of this system.
std::string storeName() {
    return Build::isIos() ? "ios" : "Android";
}

/// Where the device keeps who was led to pay for a product, since some stores don't tell who has paid. It lists all
/// whose payment has not ended, the latest last: one can wait for its approval while others pay.
std::string buyersKey(const std::string& productId) {
    return "buyerOf_" + toLower(productId);
}

/// Answers whose payment ends now, and drops them from the list; "" when the device does not know.
std::string takeBuyer(const std::string& productId) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    const std::string key = buyersKey(productId);
    std::vector<std::string> buyers = split(cache.getStringValueByKey(key).value_or(""));
    if (buyers.empty()) return "";
    std::string last = std::move(buyers.back());
    buyers.pop_back();
    buyers.empty() ? cache.invalidate(key) : cache.setValue(join(buyers), key);
    return last;
}

std::string deletionKey(const std::string& userID) {
    return "isDeleted_" + userID;
}

bool isDeleted(const std::string& userID) {
    return GeneralCachManager::instance().getValueByKey(deletionKey(userID)).isTrue();
}

/// Where the device keeps that coins were credited and the player has yet to read of it. When a payment ends while
/// somebody else plays, or before anybody is logged in, they read of it after their next login.
std::string unseenKey(const std::string& userID) {
    return "unseenPurchase_" + userID;
}

bool isSuccessUnseen() {
    return GeneralCachManager::instance().getValueByKey(unseenKey(userID())).isTrue();
}

/// Whether the service has looked at the receipt and found it wrong. "Timeout" says nothing about it.
bool isReceiptWrong(const std::string& error) {
    const auto says = [text = toLower(error)](auto... words) { return (contains(text, words) || ...); };
    return says("invalid", "not valid", "not a valid") && says("receipt", "purchase", "transaction");
}

}  // namespace

StorePurchases::StorePurchases() {
    const Value& stored = GeneralCachManager::instance().getValueByKey(OPEN_PURCHASES);
    if (const auto* list = stored.get<Value::List>()) {
        for (const Value& record : *list) {
            Open& open = _open.emplace_back(Open{.userID = record["userID"].text(),
                                                 .isSettled = record["isSettled"].isTrue(),
                                                 .isReported = record["isReported"].isTrue(),
                                                 .sends = 1});
            for (const auto& [key, member] : FIELDS) open.purchase.*member = record[key].text();
        }
    }
    app().listen(ACTIVATED, this, &StorePurchases::onAppActivate);
}

void StorePurchases::write() const {
    Value::List list;
    for (const Open& open : _open) {
        Value::Record record{{"userID", open.userID}, {"isSettled", open.isSettled}, {"isReported", open.isReported}};
        for (const auto& [key, member] : FIELDS) record[key] = open.purchase.*member;
        list.push_back(std::move(record));
    }
    GeneralCachManager::instance().setValue(std::move(list), OPEN_PURCHASES);
}

std::vector<StorePurchases::Open>::iterator StorePurchases::find(const std::string& transaction) {
    return std::ranges::find(_open, transaction, [](const Open& open) { return open.purchase.transactionId; });
}

StorePurchases::Open* StorePurchases::awaited(const std::string& transaction) {
    const auto open = find(transaction);
    if (open == _open.end() || open->isSettled) return nullptr;
    // This product ends a campaign of the player who has paid, so it waits for that player.
    const bool needsPlayer = open->purchase.productId == AdvertsManager::NO_ADVERTS && !isDeleted(open->userID);
    return needsPlayer && open->userID != userID() ? nullptr : &*open;
}

bool StorePurchases::buy(const std::string& productId) {
    if (userID().empty()) return false;  // nobody could be credited
    confirmOpen();                       // what earlier players have paid for may be in the way
    GeneralCachManager& cache = GeneralCachManager::instance();
    std::vector<std::string> buyers = split(cache.getStringValueByKey(buyersKey(productId)).value_or(""));
    buyers.push_back(userID());
    cache.setValue(join(buyers), buyersKey(productId));
    const bool isLedToPay = services().purchases->buy(productId, userID());
    if (!isLedToPay) takeBuyer(productId);
    return isLedToPay;
}

void StorePurchases::onUnpaid(const std::string& productId) {
    takeBuyer(productId);
}

void StorePurchases::confirmMobilePurchase(const StorePurchase& purchase) {
    if (find(purchase.transactionId) != _open.end()) return;  // the store may tell of one twice
    const std::string buyer = takeBuyer(purchase.productId);
    const std::string& payer = !purchase.account.empty() ? purchase.account : !buyer.empty() ? buyer : userID();
    if (payer.empty()) return;  // before a login nobody may be known: the store is asked again after it
    _open.push_back({.userID = payer, .purchase = purchase});
    write();
    PurchasingManager::instance().offers.onPaid(payer);
    send(PAID, std::string(purchase.productId));
    begin(purchase.transactionId);
}

void StorePurchases::confirmOpen() {
    if (userID().empty()) return;
    for (const Open& open : std::vector(_open)) {
        if (open.isSettled) consume(open);
        begin(open.purchase.transactionId);
    }
    confirmPaid();
    if (isSuccessUnseen()) tellSuccess();
}

void StorePurchases::confirmPaid() {
    for (const StorePurchase& purchase : services().purchases->paid()) confirmMobilePurchase(purchase);
}

void StorePurchases::onAccountDeleted(const std::string& userID) {
    GeneralCachManager::instance().setValue(true, deletionKey(userID));
}

void StorePurchases::onAppActivate() {
    if (isSuccessUnseen()) track("confirmMobilePurchase_show");
    confirmOpen();
    constexpr double SCREEN_STANDS = 2.5;  // seconds
    time().restart(SCREEN_STANDS, this, &StorePurchases::showSuccess);
}

void StorePurchases::forgetPlayer() {
    time().cancel(this);
}

// The service.

void StorePurchases::begin(const std::string& transaction) {
    Open* open = awaited(transaction);
    if (!open) return;
    if (open->purchase.productId == AdvertsManager::NO_ADVERTS && open->userID == userID())
        AdvertsManager::instance().endInterCampaign();
    track("confirmMobilePurchase_send");
    sendReceipt(*open);
    time().after(PATIENCE, this, &StorePurchases::onConfirmNoResponse, transaction);
}

void StorePurchases::sendReceipt(Open& open) {
    ++open.sends;
    open.isRefused = false;
    const StorePurchase& purchase = open.purchase;
    const std::string& country = models().game.playerSettings.countryCode;
    rest().ask(RestCalls::CONFIRM_PURCHASE, {storeName() + "_BuyProduct"},
               {this, &StorePurchases::onConfirmed, purchase.transactionId, open.sends},
               bodyOf(storeName() + "_Product", {{"userID", open.userID},
                                                 {"productID", toLower(purchase.productId)},
                                                 {"countryCode", country.empty() ? "US" : country},
                                                 {"transactionId", purchase.transactionId},
                                                 {"transactionDate", purchase.transactionDate},
                                                 {"signature", purchase.signature},
                                                 {"transactionReceipt", purchase.receipt},
                                                 {"originalMessage", ""}}));
}

void StorePurchases::onConfirmNoResponse(const std::string& transaction) {
    Open* open = awaited(transaction);
    if (!open) return;
    track("confirmMobilePurchase2_send");
    if (!open->isRefused) {
        track("confirmMobilePurchase_noResponse_1_" + userID());
        if (open->userID == userID() && !std::exchange(open->isLateTold, true)) showText("UI_Purchase_Late");
    }
    sendReceipt(*open);
    time().after(PATIENCE, this, &StorePurchases::onNoResponseAgain, transaction);
}

void StorePurchases::onNoResponseAgain(const std::string& transaction) {
    const Open* open = awaited(transaction);
    if (!open) return;
    if (!open->isRefused) track("confirmMobilePurchase_noResponse_0_" + userID());
    time().restart(open->isRefused ? NEXT_TRY : _pause.next(), this, &StorePurchases::confirmOpen);
}

void StorePurchases::onConfirmed(const std::string& transaction, int send, RestReply& reply) {
    const auto open = find(transaction);
    const bool isAnswer = reply.document || !reply.error.empty();
    if (reply.isUnsent) rest().listen(REST_ANSWERED, this, &StorePurchases::onServiceBack);
    if (open == _open.end() || open->isSettled || !isAnswer) return;
    _pause.beginAnew();
    const bool isKnown = contains(reply.error, ALREADY_CREDITED);
    const bool wasAnswerLost = isKnown && open->sends > 1;
    const bool isCredited = reply.document || wasAnswerLost;
    const std::string result =
        reply.document ? toText(toReal(reply.document.child("Credits").text())) : "Err1__" + reply.error + "|";
    track("confirmMobilePurchase_recieve_" + result + (isCredited && ScreenState::isBG() ? "_BG" : ""));
    const bool isPayerGone = isDeleted(open->userID) && contains(reply.error, "User not exists");
    open->isSettled = isCredited || isKnown || isPayerGone || isReceiptWrong(reply.error);
    if (!open->isSettled && send < open->sends) return;  // it was sent again since: that answer counts
    open->isRefused = !isCredited;
    if (!isCredited) onRefused(*open, reply.error);
    write();
    const bool isTheirs = open->userID == userID();
    if (isCredited) GeneralCachManager::instance().setValue(true, unseenKey(open->userID));
    if (open->isSettled) consume(*open);  // may end the record
    if (!isTheirs) return;                // another player has logged in since
    if (isCredited) return tellSuccess();
    if (isKnown) CommunityManager::instance().self.activateSelfUserProcess(true);  // the coins may be missing here
}

/// The service has added the coins; the balance that is known here may lack them.
void StorePurchases::tellSuccess() {
    CommunityManager::instance().self.activateSelfUserProcess(true);
    time().restart(1, this, &StorePurchases::showSuccess);
}

void StorePurchases::onServiceBack() {
    rest().unlisten(REST_ANSWERED, this, &StorePurchases::onServiceBack);
    confirmOpen();
}

/// A first refusal may be a mere hiccup: the receipt is sent again before anybody is troubled.
void StorePurchases::onRefused(Open& open, const std::string& reason) {
    if (open.isReported || (!open.isSettled && open.sends == 1)) return;
    open.isReported = true;
    report(open, reason);
    if (open.userID != userID()) return;
    const bool isKnown = contains(reason, ALREADY_CREDITED);
    // Home's menu lets players write to the support where it has an address.
    const bool canWrite = !configuration().supportMail.empty();
    const char* news = isKnown ? "UI_Purchase_Known" : canWrite ? "UI_Purchase_Failed" : "UI_Purchase_Refund";
    time().after(4, this, &StorePurchases::showText, std::string(news));
}

// The platform's store.

void StorePurchases::consume(const Open& open) {
    const StorePurchase purchase = open.purchase;
    track("PurchasingManager_Consuming_" + purchase.productId);
    services().purchases->consume(purchase, {this, &StorePurchases::onConsumed, purchase.transactionId});
}

void StorePurchases::onConsumed(const std::string& transaction, bool& isNoted) {
    const auto open = find(transaction);
    if (open == _open.end()) return;
    track(isNoted ? "PurchasingManager_Consume_succ" : "PurchasingManager_Consume_err1");
    if (!isNoted) return;  // the store is asked again after the next login or return
    _open.erase(open);
    write();
}

// What people are told.

void StorePurchases::report(const Open& open, const std::string& reason) {
    const StorePurchase& purchase = open.purchase;
    const std::string device = tilvora::device().systemVersion + " - " + tilvora::device().model;
    const std::string text = reason + " UserID=" + open.userID + " AppVersion=" + Build::appVersion() +
                             " OS=" + std::string(Build::OPERATING_SYSTEM) + " Device:" + device +
                             " transactionId=" + purchase.transactionId + " productId=" + purchase.productId +
                             " transactionDate=" + purchase.transactionDate +
                             "  transactionReceipt=" + purchase.receipt;
    rest().tell(RestCalls::TEST_MESSAGE, {},
                bodyOf("TestMessage", {{"text", text}, {"source", storeName() + "_BuyProduct_MOBILE"}}));
}

void StorePurchases::showSuccess() {
    if (ScreenState::isBG() || !isSuccessUnseen()) return;
    GeneralCachManager::instance().invalidate(unseenKey(userID()));
    CommunityManager::instance().showBalance();
    CommunityManager::instance().inbox.reload();  // some packages leave a gift there
    showText("UI_logic_PurchaseSucc");
}

void StorePurchases::showText(const std::string& text) {
    GeneralModel::instance().tell(text);
}

}  // namespace tilvora
