/*
 * Decides which offer a visit brings and remembers broken payments. hearTrigger notes a better
 * package on the account, and the next call to offer shows it and clears the note; without one,
 * the occasion or the public field offered picks the popup.
 */
#include "localserver/community/OfferCalls.h"

#include "base/Loose.h"
#include "base/TextTools.h"
#include "localserver/Accounts.h"
#include "localserver/community/Call.h"
#include "localserver/community/Packages.h"

namespace tilvora::localserver {

namespace {

constexpr int AFTER_A_BROKEN_PAYMENT = 50;

std::string write(int popup, const char* type, const char* minutes, const Package* package) {
    Xml reply("UserOfferPopup");
    reply.addText("PopupID", toText(popup))
        .addText("TemplateID", "1")
        .addText("Type", type)
        .addText("MinToExpired", minutes);
    // Popups that sell no package end here, without Offers.
    if (!package) return reply.write();
    reply.add("Offers")
        .add("PopupData")
        .addText("Amount", toText(package->coins))
        .addText("OldAmount", toText(package->before))
        .addText("Price", "4.99")
        .addText("CurrencyCode", "EUR")
        .addText("Symbole", "€")
        .addText("RawId", toText(package->id));
    return reply.write();
}

}  // namespace

std::vector<CallKind> OfferCalls::kinds() {
    const std::string members = "api/membership.ashx/";
    const auto answer = [this](const Call& call) { return offer(call); };
    return {{"GET", members + "popupuseroffer/@/mb/*/*/*", Headers::Player, answer},
            {"GET", members + "popupuseroffer/@/mb/*/*", Headers::Player, answer},  // for a banner of a web page
            {"POST", members + "MobileSaveTrigger/@/*", Headers::Player,
             [this](const Call& call) { return hearTrigger(call); }}};
}

std::string OfferCalls::offer(const Call& call) {
    if (const Package* better = packageWithID(call.player->betterPackage)) {
        Account account = *call.player;
        account.betterPackage = 0;
        // Saved before the reply is written, so the better package shows up once. The pointer
        // stays valid, as it leads into the package table and not into the account.
        _accounts.save(account);
        return write(AFTER_A_BROKEN_PAYMENT, "paymentcanceled", "2", better);
    }
    // "gameLost_20": the player has lost, and has no coins for another game.
    constexpr std::string_view LOST = "gameLost_";
    const std::string& occasion = call.parts[1];
    // "gameLost_20" gives 20, and so mobile_offer_20 with 150 coins. With offered at NONE the name
    // becomes mobile_offer_-1, which no package has.
    const int id = occasion.starts_with(LOST) ? toInt(occasion.substr(LOST.size())) : offered;
    return write(id, "", "30", packageNamed("mobile_offer_" + toText(id)));
}

/// "OS=android&country_service_id=3": the player has not paid for that package.
std::string OfferCalls::hearTrigger(const Call& call) {
    for (const std::string& fact : split(call.body.child("Trigger").text(), "&")) {
        // "country_service_id=3" gives package_003, whose better version is
        // package_003_paymentcanceled_1 with 1200 coins. Facts without a service id are skipped,
        // and so are packages that have no better version, among them the better ones themselves.
        const size_t at = fact.find("service_id=");
        const Package* package =
            at == std::string::npos ? nullptr : packageWithID(toInt(fact.substr(fact.find('=') + 1)));
        const Package* better = package ? packageNamed(package->name + "_paymentcanceled_1") : nullptr;
        if (!better) continue;
        Account account = *call.player;
        account.betterPackage = better->id;
        _accounts.save(account);
    }
    return "";
}

}  // namespace tilvora::localserver
