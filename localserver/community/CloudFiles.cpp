#include "localserver/community/CloudFiles.h"

#include "localserver/RoomTypes.h"

namespace tilvora::localserver {

namespace {

std::string websiteOf(const Places& places) {
    return "http://" + places.host + ":" + toText(places.communityPort);
}

std::string roomCatalogue(const Places& places) {
    Xml content("content");
    Xml items = content.add("items");
    for (const RoomType& type : roomTypes()) writeFields(items.add("item"), type, ROOM_TYPE_FIELDS);
    content.add("general").addText("activeCampaigns", "all");
    Xml mobile = content.add("mobile");
    mobile.addText("checkOpenSessionInLast", "600").addText("groupSmartMoveActive", "true").addText("maxSkill", "150");
    mobile.add("check_internet").addText("checkURL", websiteOf(places) + "/here").addText("noResponseAfter", "8");
    mobile.add("pwf").addText("isActive", "true").addText("bonus", "19");
    return content.write();
}

std::string serverDirectory(const Places& places) {
    Xml directory("x");
    Xml environment = directory.add("Env");
    environment.set("id", places.environment).set("name", "production").set("active", "true").set("vip", "false");
    Xml servers = environment.add("Servers");
    servers.add("Server").set("name", "Router").set("address", places.host).set("port", toText(places.gamePort));
    servers.add("Server").set("name", "WebSite").set("address", websiteOf(places));
    return directory.write();
}

}  // namespace

std::vector<CallKind> cloudFiles(const Places& places) {
    return {
        {"GET", "here", Headers::None, [](const Call&) { return ""; }},
        {"GET", "mobile/config/roomTypes_AndNew.xml", Headers::None,
         [=](const Call&) { return roomCatalogue(places); }},
        {"GET", "uddi/UDDI.xml", Headers::None, [=](const Call&) { return serverDirectory(places); }},
    };
}

}  // namespace tilvora::localserver
