/*
 * Builds one popup for three kinds of bonus and leaves the collecting to a callback. After the
 * picture and the words, build picks what else stands in the lower part: a line of text, a share
 * box, a connect button or nothing, and this choice also decides where OK goes. The callback runs
 * from onOk alone. If it is still set when the window has closed, the bonus was left, and
 * HomePopups is told.
 */
#include "game/home/BonusWindow.h"

#include <cmath>
#include <utility>

#include "base/Services.h"
#include "device/Shapes.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/windows/GeneralView.h"
#include "logic/home/HomePopups.h"
#include "logic/model/ModelContainer.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {

constexpr double MARGIN = 27;        // between the frame and its content, in the art's design
constexpr double BUTTONS_AT = 486;   // from the window's middle down to that of the buttons
constexpr double SHARE_AT = 498;     // of a button beside the share box
constexpr double ALONE_AT = 448;     // of a button on an empty shelf
constexpr double RIGHT_AT = 652;     // beside other buttons
constexpr double TO_THE_LEFT = 206;  // of both buttons, where no mascot stands beside them
constexpr double EDGE_AT = 562;      // of a button below words

// A kind is used as the index into the table below, so its first three rows have to keep the order
// of Kind. The fourth is reached only through addWords, which takes its words and heights but not
// its picture.
struct Look {
    const char *picture, *title, *collect;
    double titleAt, collectAt, collectHeight;  // of the content's height
    Vertical vertical = Vertical::Centre;      // a single line stands at the top, near the title
};
/// By kind, and the daily bonus of a new player, which needs another line.
constexpr Look LOOKS[] = {{"bonus_stars", "UI_Bonus_Title1", "UI_Bonus_Collect1", 0.05, 0.17, 0.18, Vertical::Top},
                          {"bonus_welcome", "UI_Bonus_Title2", "UI_Bonus_Collect2", 0.05, 0.14, 0.15},
                          {"bonus_social", "UI_Bonus_Title3", "UI_Bonus_Collect3", 0.05, 0.14, 0.18},
                          {"bonus_stars", "UI_Bonus_Title1", "UI_Bonus_Collect1", 0.03, 0.1, 0.145}};
// Compared with ">", so 20 coins still get the usual words and 21 those of a new player.
constexpr int MOST_USUAL = 20;  // coins; only new players get more a day

std::string spoken(const char* key) {
    return Lang::getExpressionByKey(key, Lang::LineBreaks::FromText);
}

}  // namespace

// The picture is chosen by kind here and gets a fixed name, so build can make it without asking
// for the kind.
BonusWindow::BonusWindow(Kind kind, int amount, Callback<> collect, int connectAmount)
    : Popup("BonusWindow",
            {{"bonus_window_mc", "window"},
             {"obj_Daily_Bonus_Vector", "coins"},
             {LOOKS[kind].picture, "picture"},
             {"obj_Button_OK", "btnOK"},
             {"obj_Button_Connect_Huge", "btn_fb_connect"},
             {"obj_CheckBox_share", "btn_share"},
             {"obj_Send_Gift", "gift"}},
            {.height = 0.9305555, .darkness = 0.8, .unseen = kind == Welcome ? PopupLook::Wait : PopupLook::Leave}),
      _kind(kind),
      _amount(amount),
      _connectAmount(connectAmount),
      _collect(std::move(collect)) {}

void BonusWindow::build() {
    // Added before the picture, so that the coins lie beneath it.
    if (_kind == Daily) art()->add(make("coins"));
    const NodePtr picture = make("picture");
    art()->add(picture);
    centreIn(picture, {});
    if (_kind == Welcome) picture->setY(std::round(picture->y() - 0.1 * picture->height()));

    addWords();
    Point place{0, ALONE_AT};  // in the middle, unless there is something else to press
    // Asked first, because the thanks for connecting show neither a share box nor a connect
    // button, whether or not there is a session.
    if (_kind == Connect) {
        write({spoken("UI_Bonus_FB_Feature")}, {0.71, 0.17, {.font = Font::BOLD, .size = 60}});
        place.y = EDGE_AT;
    } else if (generalView().isFacebookSession()) {
        addShare();
        place = {RIGHT_AT, SHARE_AT};
    } else if (services().socialNetwork->isAvailable()) {
        // For the welcome the two buttons stand at -206 and 446, otherwise at 0 and 652; the
        // distance between them stays the same.
        const double away = _kind == Welcome ? TO_THE_LEFT : 0;
        addConnect(-away);
        place = {RIGHT_AT - away, BUTTONS_AT};
    }
    // The places above are in units of the design and become those of the screen here.
    const double k = SizeManager::i().design_appScale();
    const NodePtr ok = make("btnOK");
    put(ok, *art(), {.centre = place.x * k, .middle = place.y * k});
    makeButton(ok, {this, &BonusWindow::onOk});
}

/// As wide as the content unless the style says otherwise.
std::shared_ptr<Label> BonusWindow::write(const Label::Words& words, const Line& line) {
    const double k = SizeManager::i().design_appScale();
    const Rect frame = art()->ownBounds();
    // The content is the frame less a margin on each side. Heights, places and given widths of a
    // line are shares of it, while the size of the font is in units of the design.
    const double width = frame.width - 2 * MARGIN * k, height = frame.height - 2 * MARGIN * k;
    TextStyle style = line.style;
    style.width = std::round(style.width > 0 ? style.width * width : width);
    style.height = std::round(line.height * height);
    style.size *= k;
    style.align = Align::Centre;
    style.shrinks = style.readsMarkup = true;
    const auto label = Label::make(style, words);
    // The middle of the art is 0, so a line at 0.05 has its top 0.45 of the content's height above
    // it.
    put(label, *art(), {.centre = 0, .top = (line.y - 0.5) * height});
    return label;
}

void BonusWindow::addWords() {
    const bool isForNewPlayer = _kind == Daily && _amount > MOST_USUAL;
    const Look& look = isForNewPlayer ? LOOKS[3] : LOOKS[_kind];
    write({look.title}, {look.titleAt, 0.11, {.font = Font::BUTTONS, .size = 110}});
    // The markup brings its own size, which write does not scale as it does that of the style, so
    // it is scaled here.
    const int large = static_cast<int>(80 * SizeManager::i().design_appScale());
    write(
        {spoken(look.collect),
         {{"[bonus_amount]", _amount, "SIZE='" + std::to_string(large) + "' FACE='MyMyriadProBold' COLOR='#FFFF00'"}}},
        {look.collectAt, look.collectHeight, {.font = Font::REGULAR, .size = 60, .vertical = look.vertical}});
    if (!isForNewPlayer) return;
    const auto line =
        write({"UI_Bonus_NewUserBonus1"}, {0.2, 0.06, {.width = 0.64, .font = Font::REGULAR, .size = 56}});
    // One gift on each side of the line, tilted opposite ways.
    for (const int side : {-1, 1}) {
        const NodePtr gift = make("gift");
        art()->add(gift);
        gift->setScale(1.1 * line->height() / gift->height());
        gift->setRotation(side * 17);
        // Counts from the written text and not from the label's box, so the gifts stay close to
        // the words however long a translation is.
        const double away = line->textBounds().width / 2 + 0.7 * gift->width();
        // A rectangle without a size, which centres the gift on a point.
        centreIn(gift, {side * away, line->boundsInParent().centre().y, 0, 0});
    }
}

// `x` is the middle of the button in units of the design; write has centred the offer in the
// window, so it has to be moved along.
void BonusWindow::addConnect(double x) {
    const double k = SizeManager::i().design_appScale();
    const auto offer =
        write({spoken("UI_Bonus_FB_SignIn"), {{"[f_bonusAmount]", "+" + inFigures(_connectAmount), "COLOR='#FFF568'"}}},
              {0.729, 0.07, {.width = 0.75, .font = Font::BOLD, .size = 62}});
    // With x = -206 the offer stays in the middle of the window; with x = 0 it moves 206 units to
    // the right.
    offer->setX(offer->x() + std::round((TO_THE_LEFT + x) * k));  // over the middle of both buttons
    const NodePtr connect = make("btn_fb_connect");
    put(connect, *art(), {.centre = x * k, .middle = BUTTONS_AT * k});
    const auto words = Label::make({.width = std::round(0.66 * connect->width()),
                                    .height = std::round(0.7 * connect->height()),
                                    .font = Font::BUTTONS,
                                    .size = 80 * k,
                                    .shrinks = true},
                                   {"UI_F_Connect"});
    addShadow(*words);
    put(words, *connect, {.left = -0.21 * connect->width(), .middle = -6 * k});
    makeButton(connect, {this, &BonusWindow::onConnect});
}

void BonusWindow::addShare() {
    const double k = SizeManager::i().design_appScale();
    const NodePtr share = make("btn_share");
    _tick = share->child("v_mc");
    // Whether the tick is visible is the choice itself: it starts from the stored setting, onShare
    // turns it over and onOk reads it back.
    _tick->setVisible(models().game.playerSettings.share_daily);
    const auto words =
        Label::make({.height = share->height(), .font = Font::REGULAR, .size = 60 * k}, {"UI_Bonus_Share"});
    put(words, *share, {.left = share->width() / 2 + 12 * k, .middle = 0});
    // Measured after the words were added, so that the touch area covers them as well as the box.
    const Rect box = share->ownBounds();
    const auto area = std::make_shared<ColourBox>(Size{box.width, box.height}, Colour{0, 0});  // words let touches pass
    area->setPosition({box.x, box.y});
    share->add(area);
    put(share, *art(), {.centre = 0, .bottom = 0.42 * art()->ownBounds().height});
    makeButton(share, {this, &BonusWindow::onShare});
}

void BonusWindow::onOk() {
    // There is no tick where no share box was built. The choice is stored for the daily bonus
    // only.
    if (_tick && _kind == Daily) models().game.playerSettings.share_daily = _tick->isVisible();
    // Emptied before the closing, because onClosed takes a callback that is still there for a
    // bonus left behind. The local copy lets the call after close() do without the window's
    // members.
    const Callback<> collect = std::exchange(_collect, {});
    close();
    collect();
}

void BonusWindow::onClosed() {
    if (_collect) HomePopups::instance().onBonusLeft();
}

/// Home goes first: a welcome that nobody has read is not over.
void BonusWindow::onConnect() {
    // The callback stays set, so this closing counts as leaving the bonus and not as collecting
    // it.
    generalView().connectClicked();
    close();
}

void BonusWindow::onShare() {
    _tick->setVisible(!_tick->isVisible());
}

}  // namespace tilvora
