/*
 * Offers a player two adverts as campaigns and books what follows when one is collected. The
 * account's counter links the two steps: collecting the advert between games sets it, and the list
 * then leaves that campaign out.
 */
#include "localserver/community/AdvertCampaigns.h"

#include "base/Loose.h"
#include "localserver/Accounts.h"

namespace tilvora::localserver {

namespace {
constexpr int VIDEO = 8001, BETWEEN_GAMES = 8002, COINS = 3;
constexpr const char* ENDED = "NoAdverts";
}  // namespace

void addAdvertCampaigns(Xml& campaigns, const Account& account) {
    const struct {
        int id;
        const char *title, *places;
        int coins;
    } adverts[] = {{VIDEO, "Reward_video", "admob_and_video1,admob_ios_video2", COINS},
                   {BETWEEN_GAMES, "Interstitial", "admob_and_advert1,admob_ios_advert2", 0}};
    for (const auto& advert : adverts) {
        if (advert.id == BETWEEN_GAMES && account.counters.contains(ENDED)) continue;
        campaigns.add("Campaign")
            .set("CampaignID", toText(advert.id))
            .addText("Title", advert.title)
            .addText("Description", advert.places)
            .addText("CreditsAmount", toText(advert.coins))
            .addText("MinToExpire", "1440");
    }
}

// An id that is neither of the two leaves the account as it was. The change is made only to the
// object passed in; saving it is up to the caller.
bool collectAdvert(int campaign, Account& account) {
    if (campaign == VIDEO) account.balance += COINS;
    if (campaign == BETWEEN_GAMES) account.counters[ENDED] = 1;
    return campaign == VIDEO || campaign == BETWEEN_GAMES;
}

}  // namespace tilvora::localserver
