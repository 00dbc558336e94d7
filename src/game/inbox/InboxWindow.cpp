/*
 * Shows missions and letters in one list, sends off what the player takes and follows the answers.
 * News is kept in _news first and reaches the shown lists only through takeNews, which waits while
 * a row still shows its tick. A tap marks a row as Awaited in _answers; the model's event then
 * makes it Given, or None so that it can be tapped again. A second after Given, onGone lets the
 * news in, and the row goes. The rows are made from this state, and may end with an offer to send
 * gifts or with free space.
 */
#include "game/inbox/InboxWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Loose.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Stage.h"
#include "framework/SizeManager.h"
#include "game/home/rooms/RoomDoor.h"
#include "game/inbox/LetterRow.h"
#include "game/inbox/MissionRow.h"
#include "game/inbox/SendRow.h"
#include "game/screens/ScreenManager.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/interface/GeneralModel.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

namespace {

using Where = WindowsManager::Where;

constexpr double HEIGHT = 1178, CLOSE = 2062, WIDTH = 2238, EDGE = 46;  // in the design
constexpr double ROW = 0.225;                                           // of the list's height

/// It covers a little of home's bars.
double partOfStage() {
    const SizeManager& sizes = SizeManager::i();
    // Bars of 0.12 and 0.13 of the stage would leave 0.75; with the 0.15 that may cover them the
    // window takes 0.9.
    return 1 - (sizes.TOP_MENU_SCALE() + sizes.BOTTOM_MENU_SCALE()) + 0.15;
}

double designWidth() {
    // The size of one design unit on the stage. On 1920 by 1080 with a part of 0.9 it is 972 /
    // 1178, rounded to 0.83; the width is then the smaller of 1728 and 1846.8, divided by 0.83,
    // about 2082 units.
    const double unit = roundToHundredths(partOfStage() * stage().height() / HEIGHT);
    return std::min(0.9 * stage().width(), 1.9 * partOfStage() * stage().height()) / unit;
}

ListWindow::Shape shape() {
    const double wide = designWidth();
    return {.row = ROW,
            .darkness = 0,  // home darkens itself, and its bars stay bright
            .height = partOfStage(),
            .frame = {.symbol = "obj_Inbox_Window",
                      .height = HEIGHT,
                      .title = {wide / 2, 117},
                      .close = {wide - WIDTH + CLOSE + 52, 110},
                      .list = {EDGE + 2, 190, wide - 2 * EDGE - 4, 918},
                      .isStretched = true}};
}

/// As high as the gifts that have gone; those that close up are seen through it.
class FreePlace final : public RowOf<double> {
public:
    using RowOf::RowOf;
    // The data is the height itself, counted in usual rows.
    double share() const override { return data(); }

protected:
    void init() override {}
};

// The prefix keeps a request and a campaign with the same number apart in _answers, and onGone
// tells prizes from gifts by it.
std::string nameOf(uint32_t request) {
    return "gift_" + std::to_string(request);
}

/// A mission without games to play is shown like a letter.
bool isLetter(const CampaignsDataManager::Campaign& campaign) {
    return campaign.rooms.empty();
}

std::string nameOf(const CampaignsDataManager::Campaign& campaign) {
    return "mission_" + std::to_string(campaign.campaignID);
}

}  // namespace

InboxWindow::InboxWindow(const GeneralModelEvent::InboxUpdate& inbox)
    : ListWindow("inbox", "UI_Menu_inbox",
                 {{"Velmora_Icon_Inbox", "logo"},
                  {"obj_Button_Collect", "collect"},
                  {"obj_Button_Collect_Send_Booster", "collectBooster"},
                  {"obj_Button_Collect_Send_Lottery", "collectLottery"},
                  {"temp_booster_gift_conatiner", "gift"},
                  {"v_mc", "done"},
                  {"mission_bgs", "missionGrounds"},
                  {"mission_buttons", "missionButtons"},
                  {"mission_icons", "missionSigns"}},
                 shape()) {
    if (inbox.isByUser) setAwaited();
    if (inbox.userReqArr) _news = *inbox.userReqArr;
    // Must come before the reports, which count and walk through the lists that it fills.
    takeNews();
    report();
    for (const Campaign& campaign : _campaigns) report(campaign);
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_USER_INBOX_UPDATE, this, &InboxWindow::onInbox);
    general.listen(GeneralModelEvent::TYPE_USER_REQUESTS_APPROVE, this, &InboxWindow::onApproved);
    general.listen(GeneralModelEvent::TYPE_USER_CAMPAIGN_COLLECT_RESULT, this, &InboxWindow::onCollected);
}

void InboxWindow::drawArt(ArtPiece& art) {
    ListWindow::drawArt(art);
    const double wide = designWidth();
    Symbol window = art.symbol("window");
    window.child("alert_back").setWidth(wide - 4);
    // Keeps the sign as far from the right edge as in a window of WIDTH: 2238 - 2062 = 176 units.
    // `shape` derives the place of `close` from the same sum, so the two have to change together.
    window.child("stop_raster_close").setX(wide - WIDTH + CLOSE);
}

void InboxWindow::build() {
    ListWindow::build();
    setY(std::round(y() + 0.015 * stage().height()));
    ScreenManager::i().darkenHome(true);
    // The claim is made first, even when there turns out to be no gift to scroll to.
    if (generalView().claimInboxStart() == GeneralView::InboxStart::Gifts && firstGift() < list()->rows().size())
        list()->scrollTo(firstGift());
}

size_t InboxWindow::firstGift() const {
    // Counts the campaigns up to the last one with games to play; what follows is letters. For
    // mission, letter, mission, letter the search from the back stops at the third, and the result
    // is 3. With letters alone it is 0, and with no letters among the campaigns it is the index of
    // the first request.
    return static_cast<size_t>(_campaigns.rend() - std::find_if_not(_campaigns.rbegin(), _campaigns.rend(), isLetter));
}

void InboxWindow::onClosed() {
    // Home was darkened in `build`, so a window that closes before it was built has nothing to
    // undo.
    if (isBuilt()) ScreenManager::i().darkenHome(false);
}

// --- What is shown

void InboxWindow::show() {
    const std::string count = "(" + std::to_string(_campaigns.size() + _requests.size()) + ")";
    setTitle({"UI_Menu_inbox [count]", {{"[count]", count, "COLOR='#8FC1FF'"}}});
    refresh();
}

std::vector<RowPtr> InboxWindow::rows() {
    std::vector<RowPtr> all;
    for (const Campaign& campaign : _campaigns) all.push_back(missionRow(campaign, all.size() % 2 == 1));
    for (const CommunityUserRequest& request : _requests) all.push_back(letterRow(request));
    constexpr double SENDING = 2.8;  // of a usual row; its pictures need as much
    const double free = freeAtEnd(all);
    // The sizes are equal only if no request is left and the last campaign has games to play, so
    // nothing stands below the missions any more.
    const bool wereGiftsTaken = all.size() == firstGift() && free > SENDING;
    if (all.size() < 2 || wereGiftsTaken) {
        all.push_back(sendRow(free));
    } else if (free > 0) {
        all.push_back(std::make_shared<FreePlace>(free));
    }
    return all;
}

/// Gifts that have gone leave their place free at the end: no mission comes down under a finger that takes one after
/// the other.
double InboxWindow::freeAtEnd(const std::vector<RowPtr>& rows) const {
    constexpr double VIEW = 1 / ROW + 0.1;  // rows have whole pixels: with less, all would come down a little each time
    constexpr double LOWER_END = 0.5;       // of a mission, without its button
    // At the top of the list nothing can slide down, so no place has to be kept.
    if (list()->scrolled() <= 0) return 0;
    // Starts below zero by what is scrolled away, so that adding the missions leaves the part
    // still in view. Scrolled by 4 rows, with missions of 4.8 and two gifts of 1, it ends at 0.8;
    // the free place is then about 4.54 - 2 - 0.8 = 1.74. Once the gifts fill the view the result
    // is negative, and `rows` adds nothing.
    double missions = -list()->scrolled() / usualRow(), gifts = 0;  // as much as is seen of them
    for (size_t i = 0; i < rows.size(); ++i) (i < firstGift() ? missions : gifts) += rows[i]->share();
    return VIEW - gifts - std::max(missions, LOWER_END);
}

RowPtr InboxWindow::missionRow(const Campaign& campaign, bool isOdd) {
    const std::string name = nameOf(campaign);
    // The press carries the id and not an index, as takeNews can change the list while the row is
    // on show.
    const Callback<> press(this, &InboxWindow::onMission, campaign.campaignID);
    if (isLetter(campaign)) {
        Letter letter = letterOf(campaign);
        // A row without an answer yet gets None here, the first value of the enum.
        letter.answer = _answers[name];
        letter.press = press;
        return std::make_shared<LetterRow>(std::move(letter));
    }
    Mission mission = missionOf(campaign);
    if (_answers[name] == Answer::Given) mission.finish();  // its counts went with the prize
    MissionLook look{.name = name,
                     .words = mission.words(),
                     .state = mission.state,
                     .percent = mission.percent(),
                     .end = CampaignsDataManager::instance().endOf(campaign),
                     .isOdd = isOdd,
                     .answer = _answers[name],
                     .press = press};
    for (const Mission::Room& room : mission.rooms) look.rooms.push_back(room.name);
    return std::make_shared<MissionRow>(std::move(look));
}

RowPtr InboxWindow::letterRow(const CommunityUserRequest& request) {
    Letter letter = letterOf(request);
    letter.answer = _answers[letter.name];
    letter.press = {this, &InboxWindow::onLetter, request.requestId};
    return std::make_shared<LetterRow>(std::move(letter));
}

/// The last row offers gifts for friends. It fills what the others leave of the list, or has at least this height.
RowPtr InboxWindow::sendRow(double height) {
    // What stands above the offer, in usual rows: 1 for a letter, 1.6 for a mission. The list
    // shows 1 / 0.225, about 4.44, so below one mission 2.84 is left, just over what SENDING asks
    // for. With more missions above, `height` decides.
    const double taken = !_requests.empty() ? 1 : _campaigns.empty() ? 0 : isLetter(_campaigns.front()) ? 1 : 1.6;
    return std::make_shared<SendRow>(SendOffer{.isEmpty = taken == 0,
                                               .height = std::max(1 / ROW - taken, height),
                                               .canSend = generalView().canReachFriends(),
                                               .explain = {this, &InboxWindow::explain},
                                               .sendBooster = {this, &InboxWindow::sendBooster},
                                               .sendLottery = {this, &InboxWindow::sendLottery}});
}

void InboxWindow::onInbox(GeneralModelEvent::InboxUpdate& inbox) {
    // An update without a list leaves the letters as they were; the missions are read anew in any
    // case.
    if (inbox.userReqArr) _news = *inbox.userReqArr;
    takeNews();
    if (!inbox.loadingOnlyForAdverts) report();
}

void InboxWindow::takeNews() {
    // While a tick is on show the lists stay as they are. Nothing is lost by that: _news already
    // has the latest letters, and onGone calls this again.
    if (time().isArmed(this, &InboxWindow::onGone)) return;
    // Awaited answers stay, so a button that was pressed remains dim when other news comes in
    // between.
    std::erase_if(_answers, [](const auto& row) { return row.second == Answer::Given; });  // these have gone
    _requests = _news;
    _campaigns = CampaignsDataManager::instance().userCampaigns();
    show();
}

void InboxWindow::report() const {
    generalView().sendAnalytics("Inbox_rows_reqs_" + std::to_string(_requests.size()) + "_camps_" +
                                std::to_string(_campaigns.size()));
}

// A campaign is counted as a bundle, a plain letter or a mission; for the last the names of its
// rooms are joined by two underscores.
void InboxWindow::report(const Campaign& campaign) {
    generalView().sendAnalytics("GenRow_Camp");
    if (CampaignsDataManager::isPurchaseGift(campaign)) return generalView().sendAnalytics("GenRow_isBundle");
    if (isLetter(campaign)) return;
    std::string rooms;
    for (const Mission::Room& room : missionOf(campaign).rooms) rooms += (rooms.empty() ? "" : "__") + room.name;
    generalView().sendAnalytics("GenRow_isMission");
    generalView().sendAnalytics("GenRow_Mis_" + rooms);
}

// --- What the player takes

void InboxWindow::onLetter(uint32_t id) {
    const auto found = std::ranges::find(_requests, id, &CommunityUserRequest::requestId);
    if (found == _requests.end()) return;
    // A copy, because the calls below may bring news, and takeNews replaces the list that `found`
    // points into.
    const CommunityUserRequest request = *found;
    // Marked before the request goes out: an answer that came at once would otherwise be
    // overwritten with Awaited.
    setAnswer(nameOf(id), Answer::Awaited);
    generalView().updateInboxRequest(request, nextStatus(request));
    generalView().sendAnalytics("Inbox_ReqClick_rsvId_" + std::to_string(request.rsvId));
    // The exchange sets the mark and tells whether it was there before. A letter that was refused
    // and is tapped again is thus not sent back to the friend twice.
    if (!sendsBack(request) || std::exchange(_hasSentBack[id], true)) return;
    generalView().createUserRequest({.rsvId = request.rsvId, .requestType = 2}, {friendOf(request)});
}

void InboxWindow::onMission(int id) {
    const auto found = std::ranges::find(_campaigns, id, &Campaign::campaignID);
    if (found == _campaigns.end()) return generalView().sendAnalytics("Inbox_CampClick_err4");
    const Campaign campaign = *found;
    const bool isGift = CampaignsDataManager::isPurchaseGift(campaign);
    // For a gift the empty mission is never read, as the next branch returns.
    const Mission mission = isGift ? Mission() : missionOf(campaign);
    if (isGift || mission.state == Mission::State::STATE_COLLECT) {
        generalView().sendAnalytics("Inbox_CampClick_NTC");
        setAnswer(nameOf(campaign), Answer::Awaited);
        return generalView().collectCampaignPrize(id);
    }
    generalView().sendAnalytics("Inbox_CampClick_st_" + std::to_string(mission.state));
    const Mission::Room& room = mission.next();
    constexpr int ORDINARY_ROOMS = 1;
    generalView().sendAnalytics("Inbox_navToRoom_" + std::to_string(room.category));
    // A mission for any room has no door of its own, so it leads to the ordinary ones. The report
    // above keeps the category as the mission gave it.
    const RoomWay way = wayInto(room.category == Campaign::ANY_ROOM ? ORDINARY_ROOMS : room.category);
    const RoomLock lock{.skill = models().game.account.level.skill, .fromSkill = room.fromSkill};
    // The inbox closes only once the player is in; after a refusal it stays open behind the
    // message.
    if (goIntoRoom(way, lock)) return close();
    // goIntoRoom gives the same false for both refusals. Skill 12 where 10 is asked cannot have
    // been the reason, so it was the coins.
    if (lock.skill >= lock.fromSkill)
        generalView().sendAnalytics("Inbox_navToRoom_" + std::to_string(room.category) + "_noCredits");
}

void InboxWindow::onApproved(GeneralModelEvent::RequestApproved& answer) {
    const CommunityUserRequest& gift = *answer.userReq;
    const bool isCoins = gift.rsvId == CommunityUserRequest::CREDITS || gift.rsvId == CommunityUserRequest::LOTTERY_WIN;
    // Of a friend's wish that is fulfilled the player gets nothing.
    if (answer.isApproved && (isCoins || equalsAnyCase(gift.status, "activated")))
        generalView().sendAnalytics("Inbox_ReqApproved_rsv_" + std::to_string(gift.rsvId));
    // A refusal sets None, which makes the button bright and ready for another tap.
    setAnswer(nameOf(gift.requestId), answer.isApproved ? Answer::Given : Answer::None);
}

void InboxWindow::onCollected(GeneralModelEvent::CampaignCollected& answer) {
    const auto found = std::ranges::find(_campaigns, answer.resultObj->campaignID, &Campaign::campaignID);
    if (found == _campaigns.end()) return generalView().sendAnalytics("Inbox_CampResult_err_-1");
    const bool isPaid = answer.resultObj->isWinner;
    generalView().sendAnalytics(isPaid ? "Inbox_CampResult_Collected" : "Inbox_CampResult_err2");
    setAnswer(nameOf(*found), isPaid ? Answer::Given : Answer::None);
    if (!isPaid) return;
    constexpr double ROW_HAS_GONE = 1.2;  // seconds; after the last one, so has the inbox
    const bool isBundle = CampaignsDataManager::isForBuyers(*found);
    // The timer belongs to the WindowsManager and not to this window, which onGone may have closed
    // by then: that runs after 1 second, the toast comes after 1.2.
    time().after(ROW_HAS_GONE, &WindowsManager::i(), &WindowsManager::showToast,
                 std::string(isBundle ? "bundle_bonus_collected" : "mission_bonus_collected"),
                 Label::Words{isBundle ? "UI_Inbox_BundleCollected" : "UI_Inbox_BonusCollected"}, Where::Screen,
                 Toast::SECONDS);
}

void InboxWindow::setAnswer(const std::string& row, Answer answer) {
    constexpr double TICK_WAS_SEEN = 1;  // seconds
    _answers[row] = answer;
    // This wait is also what holds takeNews back, so the row keeps its place until the tick has
    // been seen.
    if (answer == Answer::Given) time().after(TICK_WAS_SEEN, this, &InboxWindow::onGone, row);
    refresh();
}

/// The last prize closes the inbox; after the last gift it offers to send some.
void InboxWindow::onGone(const std::string& row) {
    const bool wasPrize = row.starts_with("mission_");
    // Asks _news and the manager, since _requests and _campaigns still hold the row that is about
    // to go.
    if (wasPrize && _news.empty() && CampaignsDataManager::instance().userCampaigns().empty()) return close();
    takeNews();
}

// --- Gifts for friends

void InboxWindow::explain() {
    WindowsManager::i().setupGeneralWindow({.name = "gifts_info",
                                            .words = {"UI_Inbox_whatIsBooster<br>UI_Inbox_whatIsLottery"},
                                            .ok = Message::Button{},
                                            .darkness = 0.8},
                                           Where::Screen);
}

void InboxWindow::sendBooster() {
    close();
    generalView().sendBoostersClick();
}

void InboxWindow::sendLottery() {
    close();
    generalView().sendLotteryClick();
}

}  // namespace tilvora
