/*
 * Builds the XML body that asks for a friendship, with the paths in the table deciding where the
 * members go.
 */
#include "framework/records/CommunityFriendship.h"

#include "base/Fields.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

// The two ids become attributes of nested elements: a requestorID of 7 is written as the Id of
// "Requestor", not as its text.
constexpr Field<CommunityFriendship> BODY[] = {
    {"FriendshipState", &CommunityFriendship::friendshipState},
    {"Requestor/@Id", &CommunityFriendship::requestorID},
    {"Requestee/@Id", &CommunityFriendship::requesteeID},
    {"RequestMessage", &CommunityFriendship::requestMessage},
};

}  // namespace

Xml parseFriendshipToXML(const CommunityFriendship& friendship) {
    Xml xml("Friendship");
    writeFields(xml, friendship, BODY);
    return xml;
}

}  // namespace tilvora
