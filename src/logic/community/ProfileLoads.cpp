/*
 * Asks for a profile by membership and gives the answer to the player at the table who has it, if
 * there is one, and to the player's own account when it is theirs.
 */
#include "logic/community/ProfileLoads.h"

#include "base/Loose.h"
#include "logic/community/CommunityManager.h"
#include "logic/community/RESTProtocol.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

void ProfileLoads::load(const std::string& membershipID) {
    rest().ask(RestCalls::USER_DATA, {membershipID}, this, &ProfileLoads::onProfile);
}

void ProfileLoads::onProfile(RestReply& reply) {
    if (!reply.document) return;
    const CommunityUser user = parseUserData(reply.document);
    if (PlayerModel* player = models().table.getPlayerByMemID(user.memID)) player->updateCommunity(user);
    UserAccount& account = models().game.account;
    const bool isSelf = toText(user.id) == CommunityManager::instance().userID;
    // The own account is filled here just while it has not been loaded, and not by a profile
    // without a room.
    if (isSelf && user.roomId != 0 && !account.wasSelfUserLoaded()) account.updateSelfUser(user);
}

}  // namespace tilvora
