#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/records/CommunityRequest.h"
#include "game/inbox/Answer.h"
#include "logic/interface/InboxEvents.h"
#include "logic/model/CampaignsDataManager.h"
#include "ui/popups/ListWindow.h"

namespace tilvora {

/// Missions, and below them gifts and wishes of friends. What the player takes is credited by the logic; here the
/// button waits for the service, and then the row goes, or has its button back.
class InboxWindow final : public ListWindow {
public:
    explicit InboxWindow(const GeneralModelEvent::InboxUpdate& inbox);

protected:
    void drawArt(ArtPiece& art) override;
    void build() override;
    std::vector<RowPtr> rows() override;
    void onClosed() override;

private:
    using Campaign = CampaignsDataManager::Campaign;

    RowPtr missionRow(const Campaign& campaign, bool isOdd);
    RowPtr letterRow(const CommunityUserRequest& request);
    RowPtr sendRow(double height);
    double freeAtEnd(const std::vector<RowPtr>& rows) const;
    void show();
    /// Below all missions.
    size_t firstGift() const;

    void onInbox(GeneralModelEvent::InboxUpdate& inbox);
    /// The latest lists, as soon as no row is on its way out.
    void takeNews();
    /// Analytics hear what is offered, once an opening.
    void report() const;
    static void report(const Campaign& campaign);

    void onLetter(uint32_t id);
    void onMission(int id);
    void onApproved(GeneralModelEvent::RequestApproved& answer);
    void onCollected(GeneralModelEvent::CampaignCollected& answer);
    void setAnswer(const std::string& row, Answer answer);
    void onGone(const std::string& row);

    void explain();
    void sendBooster();
    void sendLottery();

    std::vector<CommunityUserRequest> _news, _requests;
    std::vector<Campaign> _campaigns;
    std::map<std::string, Answer> _answers;  // by the names of the rows
    std::map<uint32_t, bool> _hasSentBack;   // a gift that is pressed again sends no second one
};

}  // namespace tilvora
