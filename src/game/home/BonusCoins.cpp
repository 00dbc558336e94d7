/*
 * Moves a set of coins as a function of one time value: a linear tween runs setTime over the
 * flight, and the place, turn, size and opacity of a coin follow from that time alone. Nothing
 * adds up from frame to frame, so a flight can begin again from 0. A timeline beside the tween
 * brings the sparks and the last sound.
 */
#include "game/home/BonusCoins.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "device/Stage.h"
#include "device/Timeline.h"
#include "game/layers/ScreenEffects.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double START = 0.1, END = 2.3;  // seconds
constexpr double ROUND = 2.1;             // of a coin on its circle

/// How much of a part of the flight is over.
double passed(double seconds, double start, double length) {
    return std::clamp((seconds - start) / length, 0.0, 1.0);
}
double between(double from, double to, double part) {
    return from + (to - from) * part;
}

}  // namespace

BonusCoins::BonusCoins(const std::vector<NodePtr>& coins) : _coins(coins) {
    setTouchable(false);
    for (const NodePtr& coin : _coins) add(coin);
    // At the end the coins have faded out, so nothing shows before the first flight.
    setTime(END);
}

void BonusCoins::fly(const Rect& goal) {
    _goal = goal;
    stopTweens(this);
    // From 0 to 2.3 in 2.3 seconds, so setTime gets real seconds, which match those of the
    // timeline.
    tween(this, &BonusCoins::setTime, 0, END, END).ease(Ease::Linear);
    playSound("magic_coin_collect");
    Timeline line(this);
    line.at(ARRIVAL, this, &BonusCoins::burst);
    line.at(1.5, this, &BonusCoins::onArrived);
}

void BonusCoins::setTime(double seconds) {
    for (size_t i = 0; i < _coins.size(); ++i) placeCoin(i, seconds);
}

/// Each runs on a circle, which meanwhile turns, shrinks and moves to the goal.
void BonusCoins::placeCoin(size_t number, double seconds) {
    // Only the turning starts later, by 0.05 seconds a coin, which spreads them along the circle.
    const double late = 0.05 * static_cast<double>(number);
    const double moved = eased(Ease::QuadIn, passed(seconds, START, ARRIVAL));
    const double width = stage().width(), height = stage().height(), radius = height / 3.8;
    // At 0 degrees a coin stands one radius right of the circle's centre, which is the middle of
    // the stage at the start.
    const double degrees = 90 * moved - 450 * passed(seconds, START + late, ROUND);
    const double angle = degrees / 180 * std::numbers::pi, away = between(radius, 0.05 * radius, moved);

    const NodePtr& coin = _coins[number];
    coin->setPosition({between(width / 2 - radius, _goal.centre().x, moved) + away * std::cos(angle),
                       between(height - radius, _goal.centre().y, moved) + away * std::sin(angle)});
    coin->setRotation(degrees);
    coin->setScale(between(1, 0.22, passed(seconds, 0, 2.2)));
    const double appears = number < 2 ? 0.15 : 0.2;
    // The fading runs from 1.2 to 1.4 seconds; the circle reaches the goal between, at 0.1 + 1.2 =
    // 1.3.
    coin->setAlpha(seconds < appears ? 0 : 1 - passed(seconds, ARRIVAL, 0.2));
    coin->setVisible(coin->alpha() > 0);
}

void BonusCoins::burst() {
    const auto sparks = ScreenEffects::instance().prepare(ScreenEffects::Effect::Coins);
    if (!sparks) return;
    add(sparks);
    sparks->setPosition(_goal.centre());
    sparks->look.startSize.value = 0.6 * _goal.height;
    sparks->start(0.3);
}

void BonusCoins::onArrived() {
    playSound("coin_explosion");
}

}  // namespace tilvora
