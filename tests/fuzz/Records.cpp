/*
 * Parses arbitrary bytes as XML once and hands the same document to one record parser after
 * another, whatever its root element is. So a parser also meets documents that were meant for the
 * others. The user and the room are written back to XML from what was parsed. No result is
 * compared: the parsers only have to come to an end without a crash.
 */
#include "base/Clock.h"
#include "base/Xml.h"
#include "framework/records/CommunityBonuses.h"
#include "framework/records/CommunityCampaigns.h"
#include "framework/records/CommunityFriend.h"
#include "framework/records/CommunityOffer.h"
#include "framework/records/CommunityProduct.h"
#include "framework/records/CommunityRequest.h"
#include "framework/records/CommunityUser.h"
#include "framework/records/CommunityUserRoom.h"
#include "framework/records/MobileProduct.h"
#include "tests/fuzz/Fuzz.h"

// What the community service may answer, whatever was asked.

FUZZ(Records,
     "<PlayerInfo><UserID>7</UserID><DisplayName>Ann</DisplayName><UserBalance>500</UserBalance>"
     "<JoinDate>2024-10-31T09:00:00</JoinDate><Birthday>2000-10-10T00:00:00</Birthday></PlayerInfo>",
     "<UserCampaigns><Campaign><CampaignID>1</CampaignID><MinToExpire>60</MinToExpire>"
     "<Conditions>Room1=3;Room2=4</Conditions><PlayRoom>Room1=1</PlayRoom></Campaign></UserCampaigns>",
     "<Room><RoomID>5</RoomID><RoomName>Mine</RoomName><TurnTimeOut>60</TurnTimeOut>"
     "<RoomTheme><ID>1</ID><Theme>&lt;Layers/&gt;</Theme></RoomTheme></Room>",
     "<List><User><UserID>1</UserID></User><UserRequest><Created>2024-10-31T09:00:00</Created></UserRequest></List>") {
    using namespace tilvora;
    // Static, so that one clock serves all calls of the reader instead of a new one for each text.
    static TestClock clock;
    const auto xml = parseXml(bytes);
    // Without a document there is nothing to hand on.
    if (!xml) return;
    (void)parseDailyBonusData(*xml);
    (void)parseTimerBonusData(*xml);
    (void)parseUserCampaignsObject(*xml);
    (void)parseCampaignResult(*xml);
    (void)parseFriendsDataObject(*xml);
    (void)parseUserOfferPopupObject(*xml);
    (void)parseUserProductListObject(*xml);
    (void)parseUserRequestListObject(*xml);
    (void)parseUserToXML(parseUserData(*xml));
    (void)parsePlayersSkills(*xml);
    (void)parseRoomToXML(parseUserRoomSettingsObject(*xml));
    (void)parseMobileProductList(*xml);
}
