/*
 * Celebrates a won game on a window that takes over the whole stage and closes at a touch or when
 * its time is up. The show is set up in one go: moving pieces get their first state and a delayed
 * tween or timer, so all delays count from the build. A bonus above zero brings a pile of coins
 * and an amount that counts up; otherwise words of praise take their place and the coin members
 * stay null. Closing looks at that null: with coins, pile and amount are moved out of the leaving
 * window and fly to the player's seat.
 */
#include "game/match/WinnerWindow.h"

#include <algorithm>
#include <cmath>

#include "base/Time.h"
#include "device/FlatPicture.h"
#include "device/Particles.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/layers/GameManager.h"
#include "game/seats/Seats.h"
#include "ui/pieces/CoinFlight.h"
#include "ui/pieces/Label.h"

namespace tilvora {

namespace {

constexpr double HEIGHT = 1094;  // of the art's design
constexpr double LANDING = 0.5;  // seconds; the words would stand on the jester before that

// Hides the node at once, not when the tween starts, so it stays unseen through the whole delay.
void comeIn(const NodePtr& node, double at, double seconds = 0.2) {
    node->setAlpha(0);
    tween(node, seconds).delay(at).to({.alpha = 1});
}

/// Petals in many colours, thrown up and falling.
ParticleLook confetti(double k) {
    ParticleLook look;
    look.most = 60;
    look.life = {1.5, 0.4};
    // Straight up, with 180 degrees to either side: petals leave in every direction before gravity
    // pulls them down.
    look.angle = {270, 180};
    look.speed = {500 * k, 150 * k};
    look.gravity = {0, 700 * k};
    look.startSize = {56 * k, 18 * k};
    look.endSize = {40 * k, 12 * k};
    look.startRotation = {0, 180};
    look.endRotation = {0, 360};
    look.startColour = {0.8, 0.8, 0.8, 1};
    // Around 0.8 each colour channel lies between 0.6 and 1. Only alpha runs to 0, which fades the
    // petal out over its life.
    look.startColourVariance = {0.2, 0.2, 0.2, 0};
    look.endColour = {0.8, 0.8, 0.8, 0};
    look.endColourVariance = {0.2, 0.2, 0.2, 0};
    return look;
}

constexpr uint32_t PETALS[] = {0xFF8A7A, 0x63DE7F, 0xAC88FF, 0x8FC1FF, 0xFFE873, 0xFFFFFF};

Texture petal() {
    return Texture::of(bitmapOf(symbol("petal").scale(SizeManager::i().design_appScale())));
}

/// Petals of one colour, from above the stage to below it.
ParticleLook rain(uint32_t rgb) {
    const double k = SizeManager::i().design_appScale();
    // Cuts one channel out of the colour as 0 to 1. For 0xFF8A7A, part(16) is 255 / 255 = 1,
    // part(8) is 138 / 255 = 0.54 and part(0) is 122 / 255 = 0.48.
    const auto part = [rgb](int shift) { return (rgb >> shift & 0xFF) / 255.0; };
    ParticleLook look;
    // For one emitter; the six colours of PETALS together give up to 84 petals.
    look.most = 14;
    look.x = {0, stage().width() / 2};
    look.y = {-stage().height() / 2 - 40 * k, 0};
    look.life = {5, 0.5};
    look.angle = {90, 16};
    look.speed = {310 * k, 50 * k};
    look.startSize = look.endSize = {60 * k, 22 * k};
    look.startRotation = {0, 180};
    look.endRotation = {0, 700};
    look.startColour = look.endColour = {part(16), part(8), part(0), 1};
    return look;
}

}  // namespace

WinnerWindow::WinnerWindow(const GameModelEvent::Ended& end)
    : Popup("WinnerWindow", {{"obj_Window_Winner", "window"}},
            {.height = 0.76, .darkness = 0.98, .unseen = PopupLook::Leave, .hasGlow = true}),
      _end(end) {}

void WinnerWindow::build() {
    // It hides the game: petals fall all over the stage, and all below them would be drawn anew with each step.
    // Larger than the stage, it shows no edge while the window leaves.
    constexpr double LARGER = 1.2;
    // At 1.2 times the stage the light starts at -0.1 of its width and height, so a tenth stands
    // out on each side. Index 0 puts it behind the rest of the art.
    const auto light = ScreenGrounds::spotlight();
    light->setScale(LARGER);
    light->setPosition(art()->fromStage({(1 - LARGER) / 2 * stage().width(), (1 - LARGER) / 2 * stage().height()}));
    art()->add(light, 0);
    buildStars();
    buildRain();
    // Just one of the two runs. After buildPraise() both _coins and _credits are null, so code
    // that runs later must check before it uses them.
    _end.totalBonus > 0 ? buildCoins() : buildPraise();
    buildWords();
    // The whole stage takes the touch that ends it.
    const auto anywhere = std::make_shared<Button>(
        Callback<>(this, &Popup::close), ButtonOptions{.acts = ButtonOptions::AtOnce, .pressed = {.scale = 1}});
    // Colour and alpha are 0: the box is not seen and only gives the button its area. It starts at
    // minus half the stage because the window's origin is the middle. Added last, the button lies
    // above the art and gets the touch first.
    const auto ground = std::make_shared<ColourBox>(Size{stage().width(), stage().height()}, Colour{0, 0});
    ground->setPosition({-stage().width() / 2, -stage().height() / 2});
    anywhere->add(ground);
    add(anywhere);
    time().after(SECONDS, this, &Popup::close);
}

void WinnerWindow::buildStars() {
    const NodePtr graphics = art()->child("graphicsMC");
    // Sets the first scale right away, so a star that starts from 0 is not seen before its turn.
    const auto grow = [](const NodePtr& node, double from, double to, double at, double seconds, Ease ease) {
        node->setScale(from);
        tween(node, seconds).delay(at).to({.scale = to}).ease(ease);
    };
    grow(graphics->child("victoryMC"), 3, 1, 0, LANDING, Ease::Linear);
    grow(art()->child("prizeMC"), 3, 1, 0, LANDING, Ease::Linear);
    grow(graphics->child("shinyStarsMC"), 0, 1, 0, 1, Ease::ElasticInOut);
    const NodePtr rays = graphics->child("raysMC");
    rays->setScale(0.65);
    // The second tween begins at 1 s, while the first still turns until 1.5 s, and brings the rays
    // back to rotation 0 and full size at 4 s.
    tween(rays, 1.5).to({.rotation = -172});
    tween(rays, 3).delay(1).to({.scale = 1, .rotation = 0}).ease(Ease::Linear);
    // Seconds from the build. The stars start 0.4 s apart, and each burst begins while its star is
    // still growing: star1 grows from 0.4 to 2.3 s and bursts at 0.75 s.
    constexpr struct {
        const char* name;
        double at, burstAt, burst;
    } STARS[] = {{"star1", 0.4, 0.75, 0.15}, {"star2", 0.8, 0.95, 0.2}, {"star3", 1.2, 1.25, 0.2}};
    for (const auto& star : STARS) {
        const NodePtr node = graphics->child(star.name);
        grow(node, 0, 1, star.at, 1.9, Ease::ElasticOut);
        burst(node, star.burstAt, star.burst);
    }
}

/// The air is full of petals from the beginning.
void WinnerWindow::buildRain() {
    // At 60 frames a second this is 5 s, the mean life of a petal in rain(), so the fall is
    // already spread over its whole way when it is first seen.
    constexpr int BEFORE = 300;  // frames
    const NodePtr graphics = art()->child("graphicsMC");
    const Texture picture = petal();
    for (const uint32_t colour : PETALS) {
        const auto emitter = std::make_shared<Emitter>(rain(colour), picture, colour);
        emitter->start();
        for (int frame = 0; frame < BEFORE; ++frame) emitter->onTick();
        // Takes the place of victoryMC and pushes it one up, so the petals fall behind it. The
        // index has to be read anew for each emitter, since it grows with every one added.
        graphics->add(emitter, graphics->child("victoryMC")->index());
        comeIn(emitter, LANDING, 0.5);
    }
}

void WinnerWindow::burst(const NodePtr& star, double at, double seconds) {
    auto emitter = std::make_shared<Emitter>(confetti(SizeManager::i().design_appScale()), petal(),
                                             static_cast<uint64_t>(1000 * at));
    const NodePtr graphics = art()->child("graphicsMC");
    // The star's scale is still 0 here, but its origin does not move with the scale, so the place
    // is right already.
    emitter->setPosition(convert({}, *star, *graphics));
    emitter->setTouchable(false);
    graphics->add(emitter, graphics->child("victoryMC")->index());  // in front they would look like dirt on the gold
    // The emitter is on the stage but idle until then. The timer holds it weakly and so does not
    // keep it alive once the window is gone.
    time().after(at, this, &WinnerWindow::startBurst, std::weak_ptr<Node>(emitter), seconds);
}

void WinnerWindow::startBurst(std::weak_ptr<Node> emitter, double seconds) {
    // Does nothing if the emitter no longer exists.
    if (const auto one = std::dynamic_pointer_cast<Emitter>(emitter.lock())) one->start(seconds);
}

void WinnerWindow::buildCoins() {
    const NodePtr anchor = art()->child("coinsAnchor");
    const Rect box = anchor->boundsInParent();
    _coins = imageOf(symbol("winnerCoins1").scaleToWidth(box.width));
    const Rect drawn = _coins->boundsInParent();
    // The symbol's origin need not be its middle, so the drawn centre is taken off: with the box
    // centred at 400 and the drawing at 150, x becomes 250.
    _coins->setPosition({std::round(box.centre().x - drawn.centre().x), std::round(box.centre().y - drawn.centre().y)});
    art()->add(_coins);
    anchor->setVisible(false);
    comeIn(_coins, 1.6, 0.5);

    // Begins with the full amount, so that its final width can be measured below. The text is
    // emptied again before the count starts.
    _credits = TextField::over(art()->child("creditsLabelHolder"), inFigures(_end.totalBonus),
                               {.font = Font::BUTTONS, .size = 150, .colour = 0xFFEB00, .align = Align::Right}, *art(),
                               HEIGHT);
    // With all its figures the amount stands in the middle together with the coins.
    const double left = _credits->boundsInParent().right() - _credits->textBounds().width;
    // Moves the middle of both pieces to x = 0. With the figures starting at -300 and the coins
    // ending at 500 the shift is 100, and they then reach from -400 to 400.
    const double shift = std::round((left + _coins->boundsInParent().right()) / 2);
    for (const NodePtr& piece : {NodePtr(_credits), _coins}) piece->setX(piece->x() - shift);
    _credits->setText("");
    constexpr double COUNTED = 1.7, LAND = 1.9;  // seconds; the first coin lands on a pile that can be seen
    // One credit a frame below 100, three from there on: 60 credits take 1 s, 300 take 1.67 s. The
    // cap of 5.5 s is reached at 990; larger amounts count faster, and the count still ends at 7.2
    // s, before the window closes.
    const double frames = _end.totalBonus / (_end.totalBonus < 100 ? 1.0 : 3.0);
    const double seconds = std::min(frames / 60, SECONDS - 2.5);
    tween(this, &WinnerWindow::showCredits, 0, _end.totalBonus, seconds).delay(COUNTED).ease(Ease::Linear);
    // The flight starts earlier by the time a coin needs to arrive. It lasts as long as the count,
    // so coins and figures run together.
    time().after(LAND - CoinFlight::ARRIVAL, this, &WinnerWindow::pourCoins, seconds);
}

/// In place of the coins, which a practice game does not bring.
void WinnerWindow::buildPraise() {
    art()->child("coinsAnchor")->setVisible(false);
    const auto praise =
        Label::over(art()->child("creditsLabelHolder"), {"UI_Notif_game_over_win"},
                    {.font = Font::BUTTONS, .size = 54, .colour = 0xFFEB00, .align = Align::Centre}, *art(), HEIGHT);
    praise->setX(std::round(0.9 * praise->x()));  // the plate is round at its ends
    // Keeps the words centred on 0, which needs a negative x: a holder at -300 gives x = -270 and
    // a width of 540.
    praise->setWidth(-2 * praise->x());
    comeIn(praise, 1.6, 0.5);
}

/// Round the jester, along the laurel at her side.
void WinnerWindow::pourCoins(double seconds) {
    constexpr int WORTH = 5, MOST = 12;  // credits for each that flies
    // Read only now, when buildCoins() has moved the pile to its final place.
    const Rect pile = _coins->boundsInParent();
    const double size = pile.height / 2;
    const Rect top{pile.centre().x - size / 2, pile.y + size / 4, size, size};
    const Point star = convert({}, *art()->child("graphicsMC")->child("star3"), *art());
    // The way bends through a point two coin sizes to the right of the last star, halfway between
    // its height and the top of the pile.
    const Point laurel{star.x + 2 * size, (star.y + pile.y) / 2};
    art()->add(std::make_shared<CoinFlight>(CoinFlight::Way{star, top, laurel},
                                            std::clamp(_end.totalBonus / WORTH, 1, MOST), seconds));
}

void WinnerWindow::showCredits(double credits) {
    // The tween hands over fractions; rounding shows whole credits and ends on the exact bonus.
    _credits->setText(inFigures(std::lround(credits)));
}

void WinnerWindow::buildWords() {
    art()->child("bottomLabelHolder2")->setVisible(false);
    const NodePtr holder = art()->child("bottomLabelHolder");
    const TextStyle style{.font = Font::REGULAR, .size = 60, .colour = 0xFFDCB5, .align = Align::Centre};
    const Label::Words booster{"UI_Results_IncludeBonus",
                               {{"+33%", "+5", ""}, {"+50%", "+5", ""}, {"+5", "+5", "COLOR='#FFFFFF'"}}},
        friends{"UI_Results_IncludeFriendsBonus"};
    // With both bonuses only the words for the booster are shown.
    if (_end.isBoosterBonus || _end.isFriendsBonus) {
        comeIn(Label::over(holder, _end.isBoosterBonus ? booster : friends, style, *art(), HEIGHT), LANDING);
    } else {
        holder->setVisible(false);
    }
    const double k = SizeManager::i().design_appScale(), width = 0.95 * stage().width();
    auto hint = Label::make({.width = width,
                             .height = 90 * k,
                             .font = Font::REGULAR,
                             .size = 54 * k,
                             .align = Align::Centre,
                             .shrinks = true},
                            {"UI_Results_TapAnywhere"});
    // Reckoned from the middle of the window, then converted, because the hint is a child of the
    // art. A little over half of HEIGHT puts it at the lower edge of the design.
    hint->setPosition(convert({std::round(-width / 2), std::round(0.51 * HEIGHT * k)}, *this, *art()));
    hint->setFilter(Filter().glow(0, 1, 12 * k));  // white petals fall behind it
    art()->add(hint);
    comeIn(hint, 5, 1);
}

void WinnerWindow::onClosed() {
    // Without coins there is nothing to fly, and the pieces need a holder that is still on the
    // stage.
    if (_coins && GameManager::i().windowsHolder->isOnStage()) flyToSeat();
}

void WinnerWindow::flyToSeat() {
    const auto& seat = Seats::i().selfPlayer();
    // With no seat to fly to, the pieces stay in the window and leave with it.
    if (!seat) return;
    const Point to = seat->stageBounds().centre();
    const Rect figures = _credits->textBounds();
    const Point corner = _credits->toStage({figures.x, figures.y}),
                end = _credits->toStage({figures.right(), figures.bottom()});
    // The common centre of figures and coins on the stage. Both pieces are placed relative to it,
    // so they fly as one group.
    const Point from =
        Rect{corner.x, corner.y, end.x - corner.x, end.y - corner.y}.united(_coins->stageBounds()).centre();
    const double jump = 100 * SizeManager::i().design_appScale();
    for (const NodePtr& piece : {NodePtr(_credits), _coins}) {
        stopTweens(piece);                             // what has not appeared yet stays unseen
        GameManager::i().holder()->addInPlace(piece);  // above the window, which is still leaving
        piece->setTouchable(false);
        // Read after the move to the new holder, as x and y now count in its coordinates. They are
        // set against stage points below, so the holder must share the stage's origin and scale.
        const double y = piece->y();
        piece->setY(y - jump);
        tween(piece, 0.3).to({.y = y}).ease(Ease::ElasticOut);
        // Starts when the hop of 0.3 s is over. Distances shrink with the scale: a piece 100 to
        // the right of the common centre ends 80 to the right of the seat's centre. At the end the
        // piece is destroyed, as the window no longer owns it.
        tween(piece, 0.8)
            .delay(0.3)
            .to({.x = to.x + 0.8 * (piece->x() - from.x), .y = to.y + 0.8 * (y - from.y), .scale = 0.8})
            .ease(Ease::CubicOut)
            .then(piece.get(), &Node::destroy);
        tween(piece, 0.8).delay(0.3).to({.alpha = 0}).ease(Ease::Linear);  // it can be followed all the way
    }
}

}  // namespace tilvora
