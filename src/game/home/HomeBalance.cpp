/*
 * Keeps the balance on its panel and plays a rise as a list of numbers, one timer step after the
 * other.
 */
#include "game/home/HomeBalance.h"

#include "base/Time.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

std::vector<int> countUp(int from, int to) {
    constexpr int STEPS = 6, SMALLEST = 3;
    // From 100 to 132 the step is 5: 105 to 130, then 132. A fall, a start at 0 or a step below 3
    // shows the target at once.
    const int64_t step = (int64_t{to} - from) / STEPS;
    std::vector<int> shown;
    if (from > 0 && step >= SMALLEST) {
        for (int64_t next = from + step; next < to; next += step) shown.push_back(static_cast<int>(next));
    }
    shown.push_back(to);
    return shown;
}

HomeBalance::HomeBalance(const NodePtr& panel, std::shared_ptr<Label> label) : _panel(panel), _label(std::move(label)) {
    _label->setWords(numberWords(0));
    _panel->child("stop_raster_red")->setVisible(false);
}

void HomeBalance::change(int balance, Sound sound) {
    constexpr int FEW = 20;
    const bool isMore = _balance > 0 && balance > _balance;
    if (sound == Sound::Always || (sound == Sound::WhenMore && isMore)) playSound("CreditsUp");
    // The first call goes on even with 0, as no steps exist yet.
    if (balance == _balance && !_steps.empty()) return;  // it may still count
    _steps = countUp(std::exchange(_balance, balance), balance);
    _panel->child("stop_raster")->setVisible(balance > FEW);
    _panel->child("stop_raster_red")->setVisible(balance <= FEW);
    show(0);
}

void HomeBalance::show(size_t step) {
    constexpr double PAUSE = 0.23;  // seconds
    _label->setWords(numberWords(_steps[step]));
    // A step of an earlier count must not run on: its index may lie past the end of a new list.
    time().cancel(this, &HomeBalance::show);
    if (step + 1 < _steps.size()) time().after(PAUSE, this, &HomeBalance::show, step + 1);
}

}  // namespace tilvora
