/*
 * Shows a SeatLook as one panel: photo, name, balance, skill, tiles, flag, timer and talk. The
 * constructor makes its parts from the "player" symbol that drawArt adds to the art, and takes all
 * later measures from the size of that panel. show() keeps the new look in _look and runs the
 * smaller show methods, which read it from there together with _isBig, _colour and the state of
 * _talk. setTurn, makeTableBigger and onTalk change one of these states and run the same methods
 * again, so each of them can be repeated at any time.
 */
#include "game/seats/Player.h"

#include <algorithm>
#include <cmath>

#include "base/Services.h"
#include "device/Stage.h"
#include "device/Touches.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/PictureAddress.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/layers/GameManager.h"
#include "game/seats/SeatName.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Motion.h"

namespace tilvora {

namespace {

constexpr uint32_t NAME = 0x3E322B, OWN_NAME = 0xC4925D, OWN_BALANCE = 0xFFEB00, SKILL = 0x9E0B0F;
constexpr double BUBBLE_HEIGHT = 0.88;                      // of the panel's
constexpr double SKILL_WIDTH = 0.7;                         // of its box: three digits shall not hide the star
constexpr double TIMER_SHOWN = 0.60227, BAR_SHOWN = 0.775;  // of the seat's height: they come out below the panel

// A finger that slides off has still chosen the seat.
const ButtonOptions PRESS{.acts = ButtonOptions::OnReleaseAnywhere};

double k() {
    return SizeManager::i().design_appScale();
}

/// White reads better on it than the dark names.
bool isDark(uint32_t rgb) {
    // The weights add up to 1000, so the sum is compared with 1000 times the middle value and
    // nothing is divided. Pure red gives 299 * 255 = 76245, below 128000, and is dark; pure green
    // gives 149685 and is not.
    return 299 * (rgb >> 16 & 0xFF) + 587 * (rgb >> 8 & 0xFF) + 114 * (rgb & 0xFF) < 1000 * 0x80;
}

}  // namespace

void Player::drawArt(ArtPiece& art, Size panel) {
    const double scale = scaleToHeight("player_mc", panel.height);
    Symbol seat = art.add("player_mc", "player", scale);
    const struct {
        const char* part;
        double width;  // of the panel's
    } parts[] = {{"stop_raster_pannel", 1},
                 {"stop_raster_pannel_self", 1},
                 {"stop_raster_turn_frame", 1},
                 {"stop_raster_timer_container", 0.971},
                 {"stop_raster_bar_BG", 0.903},
                 {"stop_raster_bar_fill", 0.903},
                 {"stop_raster_thinTimer_container", 0.973},
                 {"stop_raster_thinBar_BG", 0.778},
                 {"stop_raster_thinBar_fill", 0.77}};
    // The symbol is drawn at this scale, so a width on the panel is divided by it. On a panel 300
    // wide, 0.971 gives 291; at a scale of 0.5 the part is set to 582. Rounding comes before the
    // division, to get whole units on the panel.
    for (const auto& each : parts) seat.child(each.part).setWidth(std::floor(each.width * panel.width) / scale);

    // It begins at the photo's middle and ends with the panel: there may be buttons beside that.
    Symbol bubble = art.add("chat_bubble", "bubble", scaleToHeight("chat_bubble", BUBBLE_HEIGHT * panel.height));
    // This box is in the symbol's own units; it needs the scale before it can be taken from the
    // panel's width. The bubble is only ever made narrower than its art, never wider.
    const Rect photo = seat.child("avatar_mc").box();
    bubble.setWidth(std::min(bubble.width(), std::floor(panel.width - scale * photo.centre().x)));
}

Player::Player(ArtPiece& art, EmojiPictures& emoji, const Calls& calls) : _calls(calls), _seat(art.make("player")) {
    const Rect box = part("stop_raster_pannel")->boundsInParent();
    _width = box.width;
    _height = box.height;
    // It shrinks towards its middle under a finger.
    _panel = std::make_shared<Button>(Callback<>(this, &Player::onPress), PRESS);
    _panel->setName("panel");
    // The button's origin lies in the panel's middle and the seat is moved back by the same half.
    // So the panel's top left corner stays at this node's 0, 0, from which the strip, the talk and
    // panelBox() are measured.
    _panel->setPosition({_width / 2, _height / 2});
    _seat->setPosition({-_width / 2, -_height / 2});
    _panel->add(_seat);
    add(_panel);

    buildFigures();
    _freeChair = std::make_unique<FreeChair>(_seat, Size{_width, _height});
    const NodePtr buy = part("stop_raster_btn_add_credits");
    // The place comes first, because keepStarFree measures the button where it stands.
    buy->setX(part("stop_raster_btn_invite")->x());
    keepStarFree(buy);
    makeButton(buy, _calls.buy, PRESS);
    buildPhoto();
    _flag = std::make_unique<SeatFlag>(*_seat);
    _timer = std::make_unique<SeatTimer>(part("stop_raster_bar_fill"));
    _strip = std::make_shared<SeatStrip>(*_seat);
    _strip->setY(_height);  // in sight when the panel is not
    add(_strip);
    _talk = std::make_shared<SeatTalk>(art, emoji, Callback<bool>(this, &Player::onTalk));
    const Rect photo = part("avatar_mc")->boundsInParent();
    _talk->setPosition({std::round(photo.centre().x), std::round(_height / 2 - 3 * k())});
    add(_talk);

    for (const char* name : {"stop_raster_chat_mc", "stop_raster_btn_gift", "turnTimerLabelHolder", "modeLabelHolder",
                             "stop_raster_turn_frame"})
        part(name)->setVisible(false);
    // This agrees with the mode of a new _look. A first show() of an equal look returns at once
    // and would not hide the seat.
    setVisible(false);
}

// The box decides the field's size: a width or height that the caller put into the style is
// overwritten.
std::shared_ptr<TextField> Player::write(const Rect& box, TextStyle style, const NodePtr& on) {
    style.width = box.width;
    style.height = box.height;
    auto field = TextField::make(style);
    field->setPosition({std::round(box.x), std::round(box.y)});
    on->add(field);
    return field;
}

void Player::buildFigures() {
    // The figures below were measured on a panel 176 high. On one of 88, v is 0.5 and the name's
    // size is 23, from 23.5.
    const double v = _height / 176, left = part("avatar_mc")->boundsInParent().right() + 8 * v;
    const double size = std::floor(47 * v), line = 0.411 * _height;  // the letters stand in its middle
    _name = write({left, -6 * k(), _width - left - 18 * k(), line},
                  {.font = Font::FIGURES, .size = size, .colour = NAME, .vertical = Vertical::Centre, .wraps = false},
                  _seat);
    // Kept because showName() gives the field a style that may be smaller or narrower. Each name
    // is fitted from this one again, so a long name leaves no trace on the next.
    _nameStyle = _name->style();
    _name->setClip(Rect{0, 0, _nameStyle.width, 0.411 * _height});  // of marks that are piled up
    _balance = Label::make({.width = _width - left,
                            .height = 0.364 * _height,
                            .font = Font::FIGURES,
                            .size = 48 * v,
                            .wraps = false,
                            .shrinks = true},
                           {});
    _balance->setPosition({std::round(left), std::round(45 * v)});
    _seat->add(_balance);

    const NodePtr star = part("star_mc");
    _skill = TextField::over(star->child("skillLabelHolder"), "",
                             {.font = Font::FIGURES, .size = 45, .colour = SKILL, .align = Align::Centre}, *star, 82);
    const double free = std::round(SKILL_WIDTH * _skill->width());
    // Half of what the field loses goes to its left, so the number stays centred on the star: 60
    // wide becomes 42 and moves by 9. The old width is needed here, so the new one is set
    // afterwards.
    _skill->setX(_skill->x() + std::round((_skill->width() - free) / 2));
    _skill->setWidth(free);

    const NodePtr amount = part("tiles_amount");
    const auto digit = [&](const char* name) {
        Rect box = amount->child(name)->boundsInParent();
        box.height *= 0.9;  // the rest is the lip
        return write(box, {.font = Font::BUTTONS, .size = 42 * v, .colour = NAME, .align = Align::Centre}, amount);
    };
    _tens = digit("tile_1");
    _ones = digit("tile_2");
}

void Player::buildPhoto() {
    const NodePtr avatar = part("avatar_mc");
    const Rect box = avatar->child("avatar_area_mc")->boundsInParent();
    _photo = std::make_shared<RemotePicture>(
        RemotePicture::Look{.size = {box.width, box.height}, .corner = 24 * _height / 176});
    _photo->setPosition({box.x, box.y});
    avatar->add(_photo);
    // The photo was added last and would cover the frame.
    avatar->raise(avatar->child("frame_mc"));
}

/// On a narrow seat the button would cover the star of the skill: it becomes smaller and stands above it.
void Player::keepStarFree(const NodePtr& button) {
    const Rect star = part("star_mc")->boundsInParent(), wide = button->boundsInParent();
    if (star.x + star.width <= wide.x) return;
    button->setScale(0.66 * button->scaleX());
    // Measured again after the scaling, since the edges move with it. The right edge then returns
    // to where it was, and the lower edge goes a tenth of the star's height below its top: to 24
    // for a star 40 high at 20.
    const Rect small = button->boundsInParent();
    button->setPosition({button->x() + wide.x + wide.width - small.x - small.width,
                         button->y() + star.y + 0.1 * star.height - small.y - small.height});
}

void Player::show(const SeatLook& look) {
    if (look == _look) return;
    // All that follows reads _look, so it is replaced first; what has changed can then only be
    // told from the old value.
    const SeatLook before = std::exchange(_look, look);
    setVisible(look.mode != SeatLook::Hidden);
    if (look.mode != before.mode) {
        touch().changed(*_panel);
        _panel->letGo();
    }
    showMode();
    showName();
    _flag->setCountry(look.mode == SeatLook::Player && !look.isRobot ? look.countryCode : "");
    // Free chairs all have an empty ID and count as the same. When another player comes, the lines
    // of the one before must not be told as theirs.
    const bool isSamePlayer = before.playerID == look.playerID;
    if (!isSamePlayer) forgetLines();
    showTiles();
    // From 7 to 8 is a drawn tile. From -1 to 0 a game begins, and a jump by more than one is no
    // draw either. The badge is already up to date when flyTile() aims at it.
    const bool hasDrawn = before.tilesAfterTurn > 0 && look.tilesAfterTurn == before.tilesAfterTurn + 1;
    if (isSamePlayer && hasDrawn && !look.isSelf) flyTile();
    if (before.avatarURL != look.avatarURL || before.isRobot != look.isRobot || before.mode != look.mode) showAvatar();
    showTimer();
    if (before.mode == SeatLook::Hidden) {
        setAlpha(0);
        // The fade works on the whole seat, while a joining player's panel appears by itself
        // inside it. shared_from_this() needs a seat that a shared_ptr already owns.
        tween(shared_from_this(), 0.2).to({.alpha = 1});
    }
    const auto isTaken = [](const SeatLook& one) { return one.mode == SeatLook::Player; };
    if (!isTaken(before) && isTaken(look)) {  // somebody has joined
        _panel->setScale(1);
        appear(_panel);
    }
    // During a bubble the name is transparent, and this fade would bring it out behind the bubble.
    if (before.name.empty() && !look.name.empty() && !_talk->isTalking()) {  // who it is comes a moment later
        for (const NodePtr& said : {NodePtr(_name), part("star_mc")}) {
            said->setAlpha(0);
            tween(said, 0.2).to({.alpha = 1});
        }
    }
}

// Both showMode() and showName() ask this: the balance has to end before the button exactly when
// the button is there.
bool Player::canBuy() const {
    return _look.mode == SeatLook::Player && _look.isSelf && services().purchases->isAvailable();
}

void Player::showMode() {
    const bool isPlayer = _look.mode == SeatLook::Player;
    _panel->setCosts(_look.mode == SeatLook::AddRobot || _look.mode == SeatLook::Sit);  // a robot, or a game
    part("stop_raster_pannel")->setVisible(!(isPlayer && _look.isSelf));
    part("stop_raster_pannel_self")->setVisible(isPlayer && _look.isSelf);
    part("stop_raster_btn_add_credits")->setVisible(canBuy());
    part("star_mc")->setVisible(isPlayer && _look.skill > 0 && !_talk->isTalking());
    part("avatar_mc")->setVisible(isPlayer);
    _freeChair->show(_look);
    // The name's colour depends on whose seat it is, so the kept theme is applied again.
    changeTheme(_colour);
}

void Player::showName() {
    const bool isPlayer = _look.mode == SeatLook::Player;
    _nameStyle.colour = nameColour();
    const SeatName name = fitName(_look.name, _nameStyle, _nameStyle.width);
    _name->setStyle(name.style);
    _name->setText(isPlayer ? name.text : "");
    _balance->setColour(_look.isSelf ? OWN_BALANCE : 0xFFFFFF);
    // With the button at 240, the balance at 110 and a panel 300 wide, 240 - 110 - 6 leaves 124
    // for the figures.
    const double end = canBuy() ? part("stop_raster_btn_add_credits")->boundsInParent().x : _width;
    _balance->setWidth(end - _balance->x() - 0.02 * _width);
    // A balance of 0 is written only on the player's own seat; with others the line stays empty.
    const bool hasBalance = isPlayer && !_look.isRobot && (_look.balance != 0 || _look.isSelf);
    _balance->setWords(hasBalance ? numberWords(_look.balance) : Label::Words{});
    _skill->setText(std::to_string(_look.skill));
}

Rect Player::panelBox() const {
    const Point corner = toStage({});
    return {corner.x, corner.y, _width, std::round(_height * 170 / 176)};
}

Rect Player::coinsGoal(int balance) const {
    const double size = 0.3 * _height;
    const Rect figures = _balance->textBounds();
    // The width is that of the balance to come, not of the one shown, so the coins land clear of
    // the longer number. On a seat 100 high a coin is 30 with 15 free around it; if the panel ends
    // at 400, it starts at 355 at the latest.
    const double width = measure(inFigures(balance), _balance->style()).width;
    const Point end = _balance->toStage({figures.x + width, figures.centre().y});
    const double light = size / 2;  // all round a coin; the figures and the next seat stay free of it
    return {std::min(end.x + light, panelBox().right() - size - light), end.y - size / 2, size, size};
}

void Player::showTiles() {
    const int tiles = _look.mode == SeatLook::Player ? _look.tiles : -1;
    part("tiles_amount")->setVisible(tiles > 0);
    _flag->setVisible(_look.mode == SeatLook::Player && !_look.isRobot && tiles <= 0);
    // 7 is shown as 0 and 7, 14 as 1 and 4. Without a game tiles is -1, and its minus sign must
    // not get into the digits. The badge and the flag are never seen together.
    const std::string digits = std::to_string(std::max(tiles, 0));
    _tens->setText(digits.size() > 1 ? digits.substr(0, 1) : "0");
    _ones->setText(digits.substr(digits.size() - 1));
    _strip->showTiles(tiles);
    part("star_mc")->setFilter(tiles > 0 ? Filter().saturation(-0.8).hue(-0.2) : Filter());
}

void Player::flyTile() {
    TileStock& stock = TilesContainer::i().stock;
    // Without the tiles' art or a stage there is nothing to fly; the new number is shown all the
    // same.
    if (!stock.art.isReady() || !isOnStage()) return;
    const auto tile = stock.makeTile({});
    tile->setTouchable(false);
    tile->setScale(0.5);
    tile->setAlpha(0.6);
    tile->setPosition({0.92 * stage().width(), 0.295 * stage().height()});
    GameManager::i().windowsHolder->add(tile, 0);
    const Rect badge = part("tiles_amount")->stageBounds();
    tween(tile, 0.4).to({.x = badge.x, .y = badge.y}).ease(Ease::Linear).then(tile.get(), &Node::destroy);
}

void Player::showAvatar() {
    const NodePtr avatar = part("avatar_mc");
    avatar->child("apple_1")->setVisible(false);
    avatar->child("robot_1")->setVisible(_look.isRobot);
    avatar->child("avatar_area_mc")->setVisible(!_look.isRobot);
    _photo->load(_look.mode == SeatLook::Player && !_look.isRobot ? pictureAddress(_look.avatarURL) : "");
}

// The frame marks the turn on every seat, but the timer and the strip run only for others. Who
// sits here is read from _look now, and show() does not start them again, so the look has to be
// set before the turn.
void Player::setTurn(int turnTime, int timeLeft) {
    if (turnTime > 0) _talk->hideChatBubble();
    part("stop_raster_turn_frame")->setVisible(turnTime > 0);
    const bool isShown = _look.mode == SeatLook::Player && !_look.isSelf;
    _timer->run(isShown ? turnTime : 0, timeLeft);
    _strip->setTurn(isShown ? turnTime : 0, timeLeft);
    showTimer();
}

void Player::showTimer() {
    const bool isOut = _timer->isRunning() && !_isBig;
    const NodePtr frame = part("stop_raster_timer_container"), ground = part("stop_raster_bar_BG"),
                  fill = part("stop_raster_bar_fill");
    const auto slide = [&](const NodePtr& node, double out, double in, double seconds, Ease ease) {
        // On a panel 176 high the frame comes out to 106 and the bars to 136. Otherwise they stand
        // wholly above the panel's lower edge, hidden by it.
        const double to = std::round(isOut ? out : _height - node->height() - in);
        if (node->y() == to) return;
        // They slide out, but go back at once. A part that is already in its place gets no new
        // tween, as this runs with every look.
        tween(node, isOut ? seconds : 0).to({.y = to}).ease(ease);
    };
    slide(frame, TIMER_SHOWN * _height, 30 * k(), 0.1, Ease::SineIn);
    slide(ground, BAR_SHOWN * _height, 10 * k(), 0.2, Ease::SineOut);
    slide(fill, BAR_SHOWN * _height, 10 * k(), 0.2, Ease::SineOut);

    const bool hasStrip = (_look.mode == SeatLook::Player && !_look.isSelf) || _look.mode == SeatLook::AddRobot;
    _strip->setVisible(_isBig && hasStrip);
}

void Player::makeTableBigger(bool isBig) {
    // showTimer() and say() depend on this, so it is set first. On the way back, lines kept
    // meanwhile are told and the strip's count of them is cleared.
    _isBig = isBig;
    showTimer();
    if (isBig) return;
    _talk->tellKept();
    _strip->forgetLines();
}

// --- What the player says

void Player::say(const std::string& line) {
    if (!_isBig) return _talk->showChatBubble(line);
    _strip->countLine();
    _talk->keep(line);
}

void Player::forgetLines() {
    _talk->reset();
    _strip->forgetLines();
}

void Player::onTalk(bool isTalking) {
    _panel->setFilter(isTalking ? Filter().saturation(-0.6) : Filter());
    // This hides the star during a bubble and brings it back after. It asks _talk, not the
    // argument. Only then is the star made transparent, to fade in once the bubble has gone.
    showMode();
    const NodePtr star = part("star_mc");
    star->setAlpha(isTalking ? 1 : 0);
    _name->setAlpha(isTalking ? 0 : 1);  // it is a little higher than the bubble
    if (!isTalking) tween(star, 0.4).delay(0.2).to({.alpha = 1}).ease(Ease::Linear);
    if (isTalking && parent()) parent()->raise(shared_from_this());  // the bubble covers its neighbour
    _calls.talks(isTalking);
}

/// Others' names stand on the panel's light strip, which is as dark as the colour that the player chose.
uint32_t Player::nameColour() const {
    // Under a theme of pure red others' names are white, under pure green or without a theme they
    // keep the dark colour. The player's own name ignores the theme.
    return _look.isSelf ? OWN_NAME : _colour && isDark(*_colour) ? 0xFFFFFF : NAME;
}

void Player::changeTheme(std::optional<uint32_t> colour) {
    _colour = colour;
    _name->setColour(nameColour());
    const Filter filter = colour ? Filter().tint(*colour) : Filter();
    part("stop_raster_pannel")->setFilter(filter);
    part("stop_raster_pannel_self")->setFilter(filter);
}

void Player::onPress() {
    // A chair that offers a robot is not one yet: its isRobot is false and the press goes through.
    if (_look.isRobot) return;
    _calls.press();
}

}  // namespace tilvora
