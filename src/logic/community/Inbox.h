#pragma once

#include <string>
#include <vector>

#include "base/Owner.h"
#include "framework/records/CommunityCampaigns.h"
#include "framework/records/CommunityRequest.h"
#include "logic/interface/WaitSign.h"

namespace tilvora {

struct RestReply;

/// Gifts and requests of others, and the missions beside them. The inbox of the home screen opens when both are here,
/// or when what is missing will not come.
class Inbox : public Owner {
public:
    enum class AskedBy { Player, HomeScreen };
    /// The player sees it when it is loaded; for the home screen it waits until `show`.
    void loadUserRequestList(AskedBy who);
    /// Loads it before it is to be shown, unless it is here or on its way.
    void prepare();
    /// Opens it at once, or as soon as it is loaded, unless it was open in this visit.
    void show();
    /// The player has pressed it, and it is on its way.
    bool isAwaited() const { return _isWanted && _isByUser; }

    void onCampaigns(const CommunityUserCampaigns& campaigns);
    /// What is missing will not come: an inbox that the player wants opens without missions, or says that it can't.
    void stopWaiting();

    /// The missions have changed: tells the badges and an open inbox.
    void tellNews();
    /// Loads it anew, for example after a gift that could not be collected: it may be gone.
    void reload();

    void updateUserRequest(const CommunityUserRequest& request, const std::string& newStatus);
    /// Sends a gift or a wish to friends of the social network, by their ids there, separated by commas.
    void createUserRequest(const CommunityUserRequest& request, const std::string& friendIds);
    /// Coins for the friend whose link brought a new player.
    void createUserRequest_pwf(const std::string& friendUserId);

    /// Nothing opens any more, and the next time all is loaded anew.
    void stop();
    /// The visit is over: in the next one it may open by itself again.
    void leaveHome();
    void forgetPlayer();

private:
    void onRequests(RestReply& reply);
    /// As many are listed as the inbox shows: when one has gone, the next takes its place.
    void list();
    void onUpdated(const CommunityUserRequest& request, RestReply& reply);
    /// The service has said what is still there: tells the player of gifts that they could not collect.
    void settleDoubts();
    void openInboxUI();
    void giveUp(const char* reason);

    enum class State { Empty, AwaitsRequests, AwaitsCampaigns, Ready };
    State _state = State::Empty;
    bool _isByUser = false, _isWanted = false;
    bool _wasTold = false;  // the inbox has opened in this visit; what comes later is news
    std::vector<CommunityUserRequest> _requests, _unlisted;
    std::vector<CommunityUserRequest> _doubtful;  // pressed, and refused or not answered
    WaitSign _sign;
};

}  // namespace tilvora
