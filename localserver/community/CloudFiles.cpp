/*
 * Answers the calls that need no headers: the room catalogue, the server directory, the faces of
 * guests and a few small pages. cloudFiles() gives one row for each path, and a row builds its
 * reply when asked, from the table of room types, a picture file or the given places. Catalogue
 * and directory form the website's address with the same helper, so they cannot name different
 * ones.
 */
#include "localserver/community/CloudFiles.h"

#include "base/Fields.h"
#include "base/Files.h"
#include "localserver/Prize.h"
#include "localserver/RoomTypes.h"
#include "localserver/community/Call.h"

namespace tilvora::localserver {

namespace {

// Pairs each name in the document with the member that it is written from. "param" carries the
// category, the same number by which the gift ladder lists its rooms.
constexpr Field<RoomType> ROOM_TYPE_FIELDS[] = {{"key", &RoomType::key},
                                                {"name", &RoomType::name},
                                                {"gamePrice", &RoomType::price},
                                                {"winCredits", &RoomType::prize},
                                                {"fromSkill", &RoomType::fromSkill},
                                                {"active", &RoomType::isActive},
                                                {"action", &RoomType::action},
                                                {"param", &RoomType::category},
                                                {"features", &RoomType::features},
                                                {"extraFeatures", &RoomType::extraFeatures}};

// There is no slash at the end: the catalogue appends paths that begin with one.
std::string websiteOf(const Places& places) {
    return "http://" + places.host + ":" + toText(places.communityPort);
}

/// The quick chat: what players can send each other. Pictures come first, words from 100 on.
void addEmojis(Xml mobile) {
    constexpr const char* PICTURES[] = {
        "hearts_smiley", "bored",  "cool", "satisfy", "shock",      "sleep", "anger",   "sweat_smiley",
        "tongue_smiley", "anger2", "wink", "cry",     "heart_eyes", "party", "problem", "tears_laugh"};
    constexpr const char* WORDS[] = {"good_luck", "thanks",    "great_move",  "well_played", "make_move",
                                     "wow",       "good_game", "best_game",   "love_it",     "not_fair",
                                     "thank_god", "wake_up",   "ha_ha",       "are_ready",   "well",
                                     "fun",       "holding",   "another_one", "this_is_it"};
    Xml list = mobile.add("emoji_list");
    // Key 0 holds "true" instead of an emoji. The 16 pictures follow as 1 to 16, since their key
    // is raised before use, and the 19 words get 100 to 118, since theirs is raised after it. A
    // key depends on the place in its array, so an entry put in the middle would shift all that
    // follow it.
    const auto add = [&list](int key, const char* text) { list.add("emoji").set("key", toText(key)).setText(text); };
    add(0, "true");
    int key = 0;
    for (const char* picture : PICTURES) add(++key, picture);
    key = 100;
    for (const char* word : WORDS) add(key++, word);
}

std::string roomCatalogue(const Places& places) {
    Xml content("content");
    Xml items = content.add("items");
    for (const RoomType& type : roomTypes()) writeFields(items.add("item"), type, ROOM_TYPE_FIELDS);
    content.add("general").addText("activeCampaigns", "all");
    Xml mobile = content.add("mobile");
    mobile.addText("checkOpenSessionInLast", "600").addText("groupSmartMoveActive", "true");
    mobile.addText("maxSkill", toText(HIGHEST_SKILL));
    mobile.addText("galleryImageActive", "true");
    mobile.addText("timerBonusActive", "true").addText("privacyURL", websiteOf(places) + "/privacy/");
    mobile.addText("showBeSocial", "true").addText("autoOpenGameLostBanner", "true");
    // Leads to the row "here", whose empty body is enough to show that the server can be reached.
    mobile.add("check_internet").addText("checkURL", websiteOf(places) + "/here").addText("noResponseAfter", "8");
    mobile.add("pwf")
        .addText("isActive", "true")
        .addText("bonus", toText(INVITATION_COINS))
        .addText("shareURL", websiteOf(places) + "/friend/");
    // Passed by value, yet the list must end up in `content`: all of this building counts on an
    // Xml being a handle to an element of the shared document, not a copy of it.
    addEmojis(mobile);
    return content.write();
}

std::string serverDirectory(const Places& places) {
    Xml directory("x");
    Xml environment = directory.add("Env");
    environment.set("id", places.environment).set("name", "production").set("active", "true").set("vip", "false");
    Xml servers = environment.add("Servers");
    // The game server is given as a host and a port apart, while the website below has its port
    // within the address.
    servers.add("Server").set("name", "Router").set("address", places.host).set("port", toText(places.gamePort));
    servers.add("Server").set("name", "WebSite").set("address", websiteOf(places));
    return directory.write();
}

// The file's name is made from an int, so text from the path never becomes part of it. A picture
// that is not there gives an empty reply.
std::string face(int number) {
    return files().readApp("faces/" + toText(number) + ".png").value_or("");
}

/// For a browser, which shows documents of this kind only.
std::string page(const std::string& content) {
    return R"(<html xmlns="http://www.w3.org/1999/xhtml">)" + content + "</html>";
}

/// Leads whoever opens a friend's link on into their game.
std::string pageOfFriend(int player) {
    // Written from an int, so the page needs no escaping for what somebody typed into the path.
    // The page moves on by itself at once, and its body holds the same link for browsers that do
    // not.
    const std::string link = "tilvora:" + toText(player);
    return page(R"(<head><meta http-equiv="refresh" content="0;url=)" + link + R"("/></head><body><a href=")" + link +
                R"(">Tilvora</a></body>)");
}

}  // namespace

// Expects a number from 0 up. The same guest gets the same face each time: 8 gives picture 1, and
// 13 gives picture 6.
std::string faceOf(int guest) {
    constexpr int FACES = 8;
    return "~/faces/" + toText(guest % FACES + 1);
}

// The rows copy `places`, because they are kept after the caller's reference may have ended.
// Reading parts[0] is right only in rows whose path has a "*", which fills it.
std::vector<CallKind> cloudFiles(const Places& places) {
    return {
        {"GET", "here", Headers::None, [](const Call&) { return ""; }},
        {"GET", "privacy/*", Headers::None,
         [](const Call&) { return page("<body>All that is known of you stays on this machine.</body>"); }},
        {"GET", "friend/*", Headers::None, [](const Call& call) { return pageOfFriend(toInt(call.parts[0])); }},
        {"GET", "faces/*", Headers::None, [](const Call& call) { return face(toInt(call.parts[0])); }},
        {"GET", "mobile/config/*", Headers::None, [=](const Call&) { return roomCatalogue(places); }},
        {"GET", "uddi/UDDI.xml", Headers::None, [=](const Call&) { return serverDirectory(places); }},
    };
}

}  // namespace tilvora::localserver
