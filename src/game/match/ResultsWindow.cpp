/*
 * Shows how a game ended: the ranked players, the progress towards the next level, a box for
 * sharing, and buttons to go on or leave. build fills the named parts of the art and starts
 * animations whose delays are tuned to each other. GameEnd sets the countdown through
 * setStartingGameCountdown, and between its calls the window counts down by itself through the
 * same method. At zero it closes unless the app is in the background, and onClosed shares the news
 * if the box is ticked.
 */
#include "game/match/ResultsWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Address.h"
#include "base/Loose.h"
#include "base/Time.h"
#include "device/Shapes.h"
#include "device/Tween.h"
#include "framework/Labels.h"
#include "framework/PictureAddress.h"
#include "framework/RoomTypesManager.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/layers/ScreenEffects.h"
#include "game/seats/SeatName.h"
#include "game/windows/GeneralView.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Avatar.h"
#include "ui/pieces/Motion.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double HEIGHT = 1195;  // of the art's design
// The art has panels player1 to player4, and results beyond the fourth are not shown.
constexpr int MOST_PLAYERS = 4;
constexpr int ANNOUNCED = 15;      // seconds before a game; its countdown begins there
constexpr int LAST_CALL = 10;      // seconds to answer; until then players read why the game is over
constexpr double BAR_WAITS = 4.5;  // seconds; first the players are looked at
constexpr double BAR = 2, BAR_OF_NEW_LEVEL = 3;

/// The ends of the growing bar, far enough apart to be seen.
struct Growth {
    double from, to;
};
// Works in parts of the bar from 0 to 1. From 40 to 42 percent the step is too small, so the bar
// runs from 0.40 to 0.49. From 0 to 100 both ends first move up by 0.05 and the upper one is cut
// back, giving 0.05 to 1.
Growth growthOf(int before, int after) {
    Growth bar{before / 100.0, after / 100.0};
    if (bar.from < 0.05) bar = {bar.from + 0.05, bar.to + 0.05};
    if (bar.to - bar.from < 0.07) bar.to += 0.07;
    return {bar.from, std::min(bar.to, 1.0)};
}

/// What friends may hear of.
struct News {
    // An empty name means that there is nothing to tell, and the share box stays hidden.
    std::string name, value;
};
News newsOf(const GameModelEvent::Ended& end) {
    // A new level goes before a win, so a winner who has also risen shares the level.
    if (end.skill_1 != end.skill_2) return {"NEW_SKILL", std::to_string(end.skill_2)};
    return {end.selfWin ? "WINNER" : "", ""};
}

}  // namespace

ResultsWindow::ResultsWindow(const GameModelEvent::Ended& end, const Wishes& wishes)
    : Popup("resultsWindow", {{"obj_Window_Game_Result", "window"}}, {.height = 0.83, .darkness = 0.73}),
      _end(end),
      _wishes(wishes) {}

// Puts a text over a named holder of the art and centres it, whatever the style says. Sizes are
// measured against the design height, so they stay in proportion to the art.
std::shared_ptr<Label> ResultsWindow::write(const NodePtr& part, const char* holder, const Label::Words& words,
                                            const TextStyle& style) {
    TextStyle centred = style;
    centred.align = Align::Centre;
    return Label::over(part->child(holder), words, centred, *art(), HEIGHT);
}

void ResultsWindow::build() {
    _title = write(art(), "titleLabelHolder", {"UI_Results_GameResults"}, {.font = Font::BUTTONS, .size = 90});
    // Kept as the resting place, since sayAbove moves the title and needs somewhere to return to.
    _titleAt = _title->y();
    // Made empty; the countdown fills it later, and dropIn uses the place noted here.
    _nextGame = write(art(), "startingGameLabelHolder", {""}, {.font = Font::REGULAR, .size = 44});
    _nextGameAt = _nextGame->y();
    const bool isNewLevel = _end.skill_1 != _end.skill_2;
    const char* feedback = isNewLevel     ? "UI_Results_GoodFeedback1"
                           : _end.selfWin ? "UI_Results_GoodFeedback2"
                                          : "UI_Results_GoodFeedback3";
    _feedback = write(art(), "goodJobGameLabelHolder", {feedback}, {.font = Font::FIGURES, .size = 72});
    track(isNewLevel     ? "Result_build_skill"
          : _end.selfWin ? "Result_build_winner"
                         : "Result_build_nothinbg",
          LabelFrom::Ui);
    buildShare();
    buildPlayers();
    buildSkill();
    writeAlike({buildButton("btn_ok", "UI_Continue", &ResultsWindow::onContinue),
                buildButton("btn_cancel", "UI_LeaveRoom", &ResultsWindow::onLeave)});
    // Comes last, because it writes to the title and the line made above. Seconds that were set
    // before the window was built take effect here.
    setStartingGameCountdown(_seconds);
}

/// A win or a new level can be told to the friends of the social network.
void ResultsWindow::buildShare() {
    const NodePtr box = art()->child("shareCheckboxMC");
    const bool isConnected = generalView().isFacebookSession(), hasNews = !newsOf(_end).name.empty();
    track("Result_build_isFB_" + toText(isConnected) + "_isShare_" + toText(hasNews), LabelFrom::Ui);
    // _share is set only if the box is shown. Elsewhere a null _share therefore means that nothing
    // can be shared.
    box->setVisible(isConnected && hasNews);
    if (!box->isVisible()) return;
    _share = box->child("v_holder")->child("v_mc");
    write(box, "shareLabelHolder", {"UI_Bonus_Share"}, {.font = Font::REGULAR, .size = 60});
    const Rect place = box->ownBounds();
    // An invisible area over the whole box, so that a touch beside the tick or on the words
    // counts, too.
    const auto area = std::make_shared<ColourBox>(Size{place.width, place.height}, Colour{0, 0});
    area->setPosition({place.x, place.y});
    box->add(area);  // words let touches pass
    makeButton(box, {this, &ResultsWindow::onShare});
}

void ResultsWindow::onShare() {
    // The visible tick is the choice itself; no other flag is kept, and onClosed reads it from
    // here.
    _share->setVisible(!_share->isVisible());
    track("Result_onShareChecked_" + toText(_share->isVisible()), LabelFrom::Ui);
}

void ResultsWindow::buildPlayers() {
    const int count = std::min(static_cast<int>(_end.resultsArray.size()), MOST_PLAYERS);
    // Centres the row when panels are missing. With panels 200 apart, four players shift by 0,
    // three by 100 and two by 200. It is worked out before the loop, which moves the very panels
    // it measures.
    const double shift = (MOST_PLAYERS - count) * (art()->child("player3")->x() - art()->child("player2")->x()) / 2;
    for (int place = 1; place <= MOST_PLAYERS; ++place) {
        const NodePtr panel = art()->child("player" + std::to_string(place));
        panel->setVisible(place <= count);
        if (place > count) continue;
        panel->setX(std::round(panel->x() + shift));
        // The results are expected in order of place: the winner is at index 0.
        buildPlayer(panel, _end.resultsArray[static_cast<size_t>(place - 1)], place);
    }
    rankPlayers(count);
}

/// From the last to the winner, who is crowned.
void ResultsWindow::rankPlayers(int count) {
    constexpr double NEXT = 0.12, FALL = 0.25;  // seconds
    double after = NEXT;
    // Each panel starts when the one before it has faded in. With four players the last comes at
    // 0.12 seconds, the winner at 0.48 and the crown at 0.60.
    for (int place = count; place >= 1; --place, after += NEXT) {
        const NodePtr panel = art()->child("player" + std::to_string(place));
        appear(panel).delay(after);
        // Made transparent at once, or the panel would be seen before its turn.
        panel->setAlpha(0);
        tween(panel, NEXT).delay(after).to({.alpha = 1});
    }
    const NodePtr crown = art()->child("player1")->child("crown_mc");
    const double y = crown->y();
    // Lifted by a tenth of the art's height, from where it falls to the place noted before.
    crown->setY(y - 0.1 * art()->height());
    crown->setAlpha(0);
    tween(crown, FALL).delay(after).to({.y = y, .alpha = 1}).ease(Ease::QuadIn);
}

void ResultsWindow::buildPlayer(const NodePtr& panel, const Standing& player, int place) {
    // The winner's panel is skipped, since it is marked by the crown; on the others just the badge
    // of their own place is shown.
    for (int badge = 2; place > 1 && badge <= MOST_PLAYERS; ++badge)
        panel->child("place_" + std::to_string(badge))->setVisible(badge == place);
    constexpr uint32_t WINNER = 0xFFEB00, SELF = 0xFFB24A, OTHERS = 0xFFFFFF;
    // The first place is asked about first, so a player who has won sees their name in the
    // winner's colour and not in their own.
    const uint32_t colour = place == 1 ? WINNER : place == _end.selfPlace ? SELF : OTHERS;
    // Made without text, because its style is needed to fit the name before it is written.
    const auto name =
        TextField::over(panel->child("displayNameLabelHolder"), "",
                        {.font = Font::FIGURES, .size = 60, .colour = colour, .align = Align::Centre}, *art(), HEIGHT);
    TextStyle plain = name->style();
    // The name is measured as one plain line, with nothing wrapped, shrunk or read as markup. It
    // may take 90 percent of the width: 180 of 200.
    plain.wraps = plain.shrinks = plain.readsMarkup = false;
    const SeatName fitted = fitName(player.displayName, plain, 0.9 * plain.width);
    name->setStyle(fitted.style);
    name->setText(fitted.text);
    TextField::over(panel->child("skillLabelHolder"), std::to_string(player.skill),
                    {.font = Font::FIGURES, .size = 44, .colour = 0x9E0B0F, .align = Align::Centre}, *art(), HEIGHT);
    const NodePtr area = panel->child("avatar_area_mc");
    area->setVisible(!player.isRobot);
    panel->child("robot_mc")->setVisible(player.isRobot);
    // Robots keep the picture drawn in the art, and no photo is loaded for them.
    if (player.isRobot) return;
    const Rect box = area->boundsInParent();
    const auto photo = std::make_shared<Avatar>(
        Avatar::Look{.size = {box.width, box.height}, .corner = 0.17 * box.width, .secondsLimit = 5});
    photo->setPosition({box.x, box.y});
    // Right above the area it replaces, so that whatever the panel draws over that area stays on
    // top.
    panel->add(photo, area->index() + 1);
    // Set before the photo is asked for, so that one that settles at once is reported as well.
    photo->whenSettled({this, &ResultsWindow::onPhoto, player.avatarURL});
    photo->show(player.avatarURL);
}

void ResultsWindow::onPhoto(const std::string& address, bool hasCome) {
    // A photo that has come needs nothing more. For one that has not, the label names the host, or
    // says that the address could not be read.
    if (hasCome) return;
    const auto where = parseAddress(pictureAddress(address));
    track("Result_err1_" + (where ? "noPicture_" + where->host : "noAddress"), LabelFrom::Ui);
}

void ResultsWindow::buildSkill() {
    const NodePtr area = art()->child("skill_area_mc"), badge = art()->child("newSkillMC");
    const bool isNewLevel = _end.skill_1 != _end.skill_2;
    // 150 stands in while the room types give no highest level.
    const int most = RoomTypesManager::instance().mobile().maxSkill, highest = most > 0 ? most : 150;
    // The level to reach: staying at 12 aims at 13, staying at 150 of 150 remains at 150, and a
    // rise from 12 to 13 shows 13 itself.
    const int target = isNewLevel ? _end.skill_2 : std::min(_end.skill_2 + 1, highest);
    const TextStyle star{.font = Font::FIGURES, .size = 60, .colour = 0x9E0B0F};
    write(area, "skillLabelHolder1", {std::to_string(_end.skill_1)}, star);
    write(area, "skillLabelHolder2", {std::to_string(target)}, {.font = Font::FIGURES, .size = 60});
    write(area, "maxSkillLabelHolder", {std::to_string(target) + "/" + std::to_string(highest)},
          {.font = Font::FIGURES, .size = 54, .colour = 0xFFDCB5});
    const NodePtr marker = area->child("rankMC");
    _rank = write(marker, "rankLabelHolder", {""}, {.font = Font::FIGURES, .size = 46, .colour = 0x1746A2});

    // With a new level the ranks are left aside and the bar fills from 0 to 100.
    const int before = isNewLevel ? 0 : _end.rank_1, after = isNewLevel ? 100 : _end.rank_2;
    const Growth growth = growthOf(before, after);
    const NodePtr left = area->child("left_bar"), right = area->child("right_bar");
    // The clips use the bar's own coordinates, the marker those of the parent, hence two measures.
    // Both are taken while the bar is whole, since its ends are parts of the full length.
    const Rect bar = right->ownBounds();
    const double place = right->boundsInParent().x, length = right->boundsInParent().width;
    // The left bar keeps showing where the player stood while the right one grows past it. A new
    // level has no such earlier part.
    left->setVisible(!isNewLevel);
    left->setClip(Rect{bar.x, bar.y, growth.from * bar.width, bar.height});
    right->setClip(Rect{bar.x, bar.y, growth.from * bar.width, bar.height});
    marker->setX(place + growth.from * length);
    showRank(before);
    const double seconds = isNewLevel ? BAR_OF_NEW_LEVEL : BAR;
    // Bar, marker and number share delay and length and so move together. The number counts the
    // true percentages, while the bar runs between the widened ends: 40 to 42 in figures, 0.40 to
    // 0.49 in length.
    tween(right, seconds).delay(BAR_WAITS).to({.clipWidth = growth.to * bar.width});
    tween(marker, seconds).delay(BAR_WAITS).to({.x = place + growth.to * length});
    tween(this, &ResultsWindow::showRank, before, after, seconds).delay(BAR_WAITS);

    badge->setVisible(false);
    marker->setVisible(!isNewLevel);  // a percentage of what is reached says nothing
    if (!isNewLevel) return;
    TextStyle large = star;
    large.size = 128;
    write(badge, "newSkillLabelHolder", {std::to_string(_end.skill_2)}, large);
    // At 6.9 seconds, shortly before the bar is full; the badge lands 0.8 seconds later. GameEnd
    // shows the level at the seat by a timer of its own, so these times should be changed
    // together.
    time().after(BAR_WAITS + seconds - 0.6, this, &ResultsWindow::showNewLevel);
}

void ResultsWindow::showRank(double percent) {
    // The tween passes fractions, too, and these are shown as whole percents.
    _rank->setWords(percentWords(std::lround(percent)));
}

void ResultsWindow::showNewLevel() {
    _feedback->setWords({"UI_Results_ReachSkill"});
    const NodePtr area = art()->child("skill_area_mc"), badge = art()->child("newSkillMC");
    tween(area, 0.5).delay(0.1).to({.scale = 0, .alpha = 0}).ease(Ease::CubicOut);
    double size = 1;
    // The share box needs room below the badge, so it goes midway between the feedback and the box
    // and is drawn smaller. Between 600 and 800 it stands at 700.
    if (_share) {
        const double top = _feedback->boundsInParent().bottom();
        badge->setY(std::round((top + art()->child("shareCheckboxMC")->boundsInParent().y) / 2));
        size = 0.75;
    }
    badge->setVisible(true);
    // Starts huge and transparent, then shrinks into place as if it fell onto the window.
    badge->setScale(14);
    badge->setAlpha(0);
    tween(badge, 0.5)
        .delay(0.3)
        .to({.scale = size, .alpha = 1})
        .ease(Ease::Linear)
        .then(this, &ResultsWindow::onLevelLanded);
}

/// The window feels its weight.
void ResultsWindow::onLevelLanded() {
    const NodePtr badge = art()->child("newSkillMC");
    ScreenEffects::instance().play(ScreenEffects::Once::NewLevel, badge, {}, 0.2);
    playSound("MeldEffectBest");
    tween(badge->child("raysMC"), 6).to({.rotation = 90}).ease(Ease::SineOut);
    const double y = art()->y();
    // Pushed down at once and sprung back to the height read just before.
    art()->setY(y + 14 * SizeManager::i().design_appScale());
    tween(art(), 0.5).to({.y = y}).ease(Ease::ElasticOut);
}

std::shared_ptr<Label> ResultsWindow::buildButton(const char* name, const char* key, void (ResultsWindow::*onPress)()) {
    const NodePtr clip = art()->child(name);
    clip->child("button_icon")->setVisible(false);
    clip->child("btnLabelHolder_2")->setVisible(false);
    const auto label = write(clip, "btnLabelHolder_1", {key}, {.font = Font::BUTTONS, .size = 96});
    addShadow(*label);
    // The next game may cost coins, so this button acts when it is released, while leaving acts at
    // once.
    const bool costs = onPress == &ResultsWindow::onContinue;  // the next game
    makeButton(clip, {this, onPress},
               {.acts = costs ? ButtonOptions::OnRelease : ButtonOptions::AtOnce, .costs = costs});
    return label;
}

void ResultsWindow::setStartingGameCountdown(int seconds) {
    // GameEnd and the window's own tick both arrive here. The pending tick is cancelled first, or
    // two countdowns would run side by side.
    time().cancel(this, &ResultsWindow::countDown);
    // Compared before the old value is overwritten: 16 to 15 is the usual tick, 18 to 15 is a
    // countdown that has just begun.
    const bool isGoingOn = seconds == _seconds - 1;
    _seconds = seconds;
    // Before the build there are no labels yet; the seconds are kept and used at its end.
    if (!isBuilt()) return;
    if (seconds == 0 && !ScreenState::isBG()) return close();  // players who are away have yet to read them
    if (seconds > 0) time().after(1, this, &ResultsWindow::countDown);
    // If the pool is empty, that reason stands above until the last ten seconds: at 15 it is still
    // shown, at 10 the countdown takes its place. Otherwise the line is empty when no seconds are
    // left.
    if (seconds <= 0 || (_end.isPoolGotEmpty && seconds > LAST_CALL))
        return sayAbove({_end.isPoolGotEmpty ? "UI_Results_PoolEmpty" : ""});
    // The number is 1.15 times as large as the line around it, cut to a whole size: 44 gives 50.
    const std::string size = std::to_string(static_cast<int>(1.15 * _nextGame->style().size));
    const std::string look = std::string("FACE='") + Font::BOLD + "' SIZE='" + size + "' COLOR='#FFC800'";
    sayAbove({"UI_Results_StartingCoundown", {{"{*sec*}", std::to_string(seconds), look}}});
    if (seconds == ANNOUNCED && !isGoingOn) dropIn();
}

/// The title makes room for the line, as long as there is one.
void ResultsWindow::sayAbove(const Label::Words& words) {
    const double y = _titleAt + (words.key.empty() ? 0 : std::round(20 * SizeManager::i().design_appScale()));
    // This runs with every tick, so a title already in place is left alone.
    if (_title->y() != y) tween(_title, 0.3).to({.y = y});
    _nextGame->setWords(words);
}

void ResultsWindow::dropIn() {
    // Measured from the noted place and not from the present one, so that repeated drops do not
    // add up.
    _nextGame->setY(_nextGameAt - 50 * SizeManager::i().design_appScale());
    tween(_nextGame, 0.5).to({.y = _nextGameAt}).ease(Ease::ElasticOut);
}

void ResultsWindow::onClosed() {
    if (isBuilt()) track("Result_closeWindow", LabelFrom::Ui);
    // Without a share box there is no tick to read. The choice counts whether a button or the
    // countdown has closed the window.
    if (!_share || !_share->isVisible()) return;
    const News news = newsOf(_end);
    track(std::string("Result_closeWindow_sharing_") + news.name, LabelFrom::Ui);
    generalView().shareFacebookEvent(news.name, news.value);
}

void ResultsWindow::countDown() {
    // Goes through the setter, which also arms the next tick.
    setStartingGameCountdown(_seconds - 1);
}

void ResultsWindow::onContinue() {
    // Copied first, because openPopups holds the window and closing may release it. After close()
    // no member is touched.
    const Callback<> goOn = _wishes.goOn;
    close();
    track("Result_onContinue", LabelFrom::Ui);
    goOn();
}

void ResultsWindow::onLeave() {
    // Copied for the same reason as in onContinue; the wish runs when the window is already
    // closed.
    const Callback<> leave = _wishes.leave;
    close();
    track("Result_onLeave", LabelFrom::Ui);
    leave();
}

}  // namespace tilvora
