/*
 * Turns a community request or a campaign into a Letter, plain data for one row, and draws that
 * Letter. Each letterOf settles the sender, the words and the art of the button; a Letter whose
 * button is "" can only be read. LetterRow::init then places picture and button first, because the
 * words get whatever width lies between them. The name of the button's art also decides its size
 * and caption, so letterOf and init have to agree on "collect" as the narrow one.
 */
#include "game/inbox/LetterRow.h"

#include <cmath>

#include "base/TextTools.h"
#include "device/Shapes.h"
#include "framework/PARAMETERS.h"
#include "framework/PictureAddress.h"
#include "game/windows/GeneralView.h"
#include "ui/list/GenericRow.h"
#include "ui/pieces/Avatar.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/WordButton.h"

namespace tilvora {

namespace {

constexpr const char* GAME = "Velmora";
using enum CommunityUserRequest::Gift;

// Goes by the kind of gift alone, so a request can count as a friend's even if it carries no
// usable id; friendOf then still answers "".
bool isFromFriend(const CommunityUserRequest& request) {
    return request.rsvId == BOOSTER || request.rsvId == LOTTERY;
}

// Picks the text key for a gift that is not a friend's. A lottery win is told apart by its amount,
// other kinds except credits get the support text, and credits go by requestType: 14 gives
// "UI_Inbox_ValuableBonus", while 12 is not in the table and ends at "UI_Inbox_SpecialBonus".
std::string occasionOf(const CommunityUserRequest& request) {
    constexpr std::pair<uint32_t, const char*> OCCASIONS[] = {{10, "UI_Inbox_InviteBonus"},
                                                              {11, "UI_Inbox_Support"},
                                                              {14, "UI_Inbox_ValuableBonus"},
                                                              {19, "UI_Inbox_Consulation2"},
                                                              {20, "UI_Inbox_Consulation1"}};
    if (request.rsvId == LOTTERY_WIN) {
        const int consolation = PARAMETERS::instance().LOTTERY_CONSELATION_AMOUNT();
        const bool isConsolation = static_cast<int>(request.creditsAmount) == consolation;
        return isConsolation ? "UI_Inbox_Consulation1" : "UI_Inbox_Consulation2";
    }
    if (request.rsvId != CREDITS) return "UI_Inbox_Support";
    for (const auto& [type, key] : OCCASIONS) {
        if (type == request.requestType) return key;
    }
    return "UI_Inbox_SpecialBonus";
}

// Meant for friends' requests only: whatever is not a booster is worded as a lottery gift, and
// each status other than "askforhelp" reads as something sent.
std::string deedOf(const CommunityUserRequest& request) {
    const bool isBooster = request.rsvId == BOOSTER;
    if (equalsAnyCase(request.status, "askforhelp")) return isBooster ? "UI_Inbox_AskBooster" : "UI_Inbox_AskLottery";
    return isBooster ? "UI_Inbox_SentBooster" : "UI_Inbox_SentLottery";
}

// Without coins the second line is left out together with its placeholder. The "<br>" is also the
// mark at which addWords may join both lines.
Label::Words withCoins(const std::string& key, uint32_t coins) {
    if (coins == 0) return {key};
    return {key + "<br>UI_Inbox_CreditAmount", {{"[amount]", coins}}};
}

}  // namespace

// Case does not matter. "askforhelp" leads to "accepted", "given" and "accepted" lead to
// "activated", and any other status, "activated" included, gives "", which leaves the row without
// a button.
std::string nextStatus(const CommunityUserRequest& request) {
    if (equalsAnyCase(request.status, "askforhelp")) return "accepted";
    const bool isGift = equalsAnyCase(request.status, "given") || equalsAnyCase(request.status, "accepted");
    return isGift ? "activated" : "";
}

// Either field may be empty, "0" or the player's own id, so the first that is none of these wins.
// With friend "0", initiator "55" and the player being "77", the answer is "55"; if both fields
// hold "77" it is "".
std::string friendOf(const CommunityUserRequest& request) {
    if (!isFromFriend(request)) return "";
    const std::string self = generalView().userFacebookId();
    for (const std::string& id : {request.friendFBUserID, request.initiatorFBUserID}) {
        if (!id.empty() && id != "0" && id != self) return id;
    }
    return "";
}

bool sendsBack(const CommunityUserRequest& request) {
    return generalView().isFacebookSession() && !friendOf(request).empty();
}

Letter letterOf(const CommunityUserRequest& request) {
    Letter letter{.name = "gift_" + std::to_string(request.requestId), .from = {GAME}};
    if (!nextStatus(request).empty()) letter.button = "collect";
    if (isFromFriend(request)) {
        const std::string friendId = friendOf(request);
        // A name or a user id is enough for a portrait, even when no social id was found. If all
        // three are lacking, avatar stays unset and picture() draws the logo.
        const bool hasSender = request.friendUserId > 0 || !request.friendDisplayName.empty();
        if (hasSender || !friendId.empty()) letter.avatar = socialPicture(friendId, request.friendAvatarURL);
        // Only changes a button that is already there: a request without a next status must not
        // get one just because its friend is known.
        if (sendsBack(request) && !letter.button.empty())
            letter.button = request.rsvId == BOOSTER ? "collectBooster" : "collectLottery";
        if (!request.friendDisplayName.empty()) letter.from = quoted(request.friendDisplayName);
        letter.words = {deedOf(request)};
    } else {
        const std::string occasion = occasionOf(request);
        // Other kinds share the support text too, but only credits are signed by support; the rest
        // keep the game as sender.
        if (request.rsvId == CREDITS && occasion == "UI_Inbox_Support") letter.from = {"UI_Inbox_FromSupport"};
        letter.words = withCoins(occasion, request.creditsAmount);
    }
    return letter;
}

Letter letterOf(const CampaignsDataManager::Campaign& bundle) {
    // The prefix keeps campaign 7 ("mission_7") apart from request 7 ("gift_7"), as the window
    // files its answers under these names.
    const std::string name = "mission_" + std::to_string(bundle.campaignID);
    // Such a campaign is only read: no button, and the title stands in for an empty description.
    if (!CampaignsDataManager::isPurchaseGift(bundle))
        return {.name = name,
                .from = {GAME},
                .words = quoted(bundle.description.empty() ? bundle.title : bundle.description)};
    const struct {
        int amount;
        const char *words, *placeholder;
    } parts[] = {{bundle.giftCreditsAmount, "UI_Inbox_CreditAmount", "[amount]"},
                 {bundle.giftBoostersAmount, "UI_Inbox_BoosterAmount", "[boosters]"},
                 {bundle.giftLotteryAmount, "UI_Inbox_LotteryAmount", "[tickets]"}};
    Label::Words words{CampaignsDataManager::isForBuyers(bundle) ? "UI_Inbox_Bundle" : "UI_Inbox_SpecialBonus"};
    // Amounts of zero or less are skipped, and values still being empty marks the first part
    // shown. 500 credits, 0 boosters and 2 tickets append "<br>UI_Inbox_CreditAmount +
    // UI_Inbox_LotteryAmount", with 500 and 2 as values in that order.
    for (const auto& part : parts) {
        if (part.amount <= 0) continue;
        words.key += (words.values.empty() ? "<br>" : " + ") + std::string(part.words);
        words.values.push_back({part.placeholder, part.amount});
    }
    return {.name = name, .avatar = {}, .from = {GAME}, .words = std::move(words), .button = "collect"};
}

void LetterRow::init() {
    const double u = art()->unit(), width = rowWidth(), height = rowHeight();
    const double left = 61 * u, side = std::floor(0.75 * height);
    double right = width - 15 * u;
    add(std::make_shared<ColourBox>(Size{width, height}, Colour{0x193340}));
    // Drawn while right is still the row's margin, so the line runs on below the button.
    put(std::make_shared<ColourBox>(Size{right - left, std::round(3 * u)}, Colour{0x2D5B72}), *this,
        {.left = left, .bottom = height});
    put(picture(side), *this, {.left = left, .middle = height / 2});
    if (!data().button.empty()) {
        const bool isWide = data().button != "collect";
        const WordButton::Face face{
            .size = (isWide ? 60 : 72) * u, .align = Align::Left, .from = isWide ? 0.21 : 0.28, .to = 0.93};
        const auto button = std::make_shared<WordButton>(
            art()->piece(data().button), Label::Words{isWide ? "UI_CollectSend" : "UI_Collect"}, face, data().press);
        button->setName(data().name);
        place(button, {.right = right, .middle = height / 2});
        addButton(*this, *art(), button, data().answer);
        // The button must have its place before its bounds are read; from here on right is the
        // limit of the words, 20 units before the button.
        right = button->boundsInParent().x - 20 * u;
    }
    addWords(left + side + 40 * u, right);
}

/// The sender above, as one block in the row's middle.
void LetterRow::addWords(double left, double right) {
    const double u = art()->unit(), closer = -10 * u, line = 72 * u;  // three lines fill the row
    TextStyle style{.width = right - left,
                    .height = line,
                    .font = Font::FIGURES,
                    .size = 60 * u,
                    .colour = 0xFFA300,
                    .shrinks = true,
                    .readsMarkup = true,
                    .lineSpacing = closer};
    const auto from = Label::make(style, data().from);
    // Two lines overlap by the negative spacing: 2 * 72 - 10 = 134 units.
    style.height = 2 * line + closer;
    style.colour = 0xFFFFFF;
    auto words = Label::make(style, data().words);
    // A smaller shown size means that the label had to shrink. Then "A<br>B" is tried as "A (B)",
    // where 4 is the length of "<br>", and the larger of the two is kept. Without a break both
    // labels are alike and the first one stays.
    if (words->shownSize() < style.size) {  // what it brings may follow on the same line
        Label::Words joined = data().words;
        if (const size_t end = joined.key.find("<br>"); end != std::string::npos)
            joined.key = joined.key.substr(0, end) + " (" + joined.key.substr(end + 4) + ")";
        const auto other = Label::make(style, joined);
        if (other->shownSize() > words->shownSize()) words = other;
    }
    const double height = std::min(words->textBounds().height, style.height);
    words->setHeight(height);
    // The negative gap applies only if the words take more than one line. With two lines the block
    // is 72 - 10 + 134 = 196 units high, so a row of 236 units leaves 20 above and below.
    const double gap = height > line ? closer : 0, top = (rowHeight() - line - gap - height) / 2;
    put(from, *this, {.left = left, .top = top});
    put(words, *this, {.left = left, .top = top + line + gap});
}

// Both drawings are forced to the same square, so the words start at the same place with or
// without a sender. The corner grows with the side: 24 for a side of 140, 12 for 70.
NodePtr LetterRow::picture(double side) const {
    const NodePtr drawn = art()->piece(data().avatar ? "guest" : "logo");
    drawn->setWidth(side);
    drawn->setHeight(side);
    if (!data().avatar) return drawn;
    const auto avatar =
        std::make_shared<Avatar>(RemotePicture::Look{.size = {side, side}, .corner = 24.0 / 140 * side}, drawn);
    avatar->show(*data().avatar);
    return avatar;
}

}  // namespace tilvora
