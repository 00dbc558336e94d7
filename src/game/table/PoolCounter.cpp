/*
 * Shows a number as two figures on a disc, and turns red and blinks when few tiles are left.
 * show() sets text, colours and visibility together, and starts or ends the blinking, which
 * blink() keeps up by calling itself through the clock.
 */
#include "game/table/PoolCounter.h"

#include "base/Time.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {
constexpr int FEW = 5;         // tiles
constexpr double BLINK = 1.3;  // seconds
constexpr uint32_t FIGURES = 0x015801, WARNING = 0xC63300;
}  // namespace

PoolCounter::PoolCounter(const NodePtr& disc) : _disc(disc) {
    const double size = disc->height();
    _figures = TextField::make({.width = size,
                                .height = size,
                                .font = Font::FIGURES,
                                .size = 0.67 * size,
                                .colour = FIGURES,
                                .align = Align::Centre});
    for (const NodePtr& part : {_disc, NodePtr(_figures)}) {
        add(part);
        centreIn(part, {0, 0, size, size});
    }
    setTouchable(false);
    // _shown is still empty, so even -1 counts as new here and the first look is drawn.
    show(-1);
}

void PoolCounter::show(int tiles) {
    if (std::exchange(_shown, tiles) == tiles) return;  // it blinks on from turn to turn
    const bool isEmpty = tiles < 0;
    // 7 becomes "07", and -1 becomes "00" without the warning that a real 0 gets.
    _figures->setText((tiles < 10 ? "0" : "") + std::to_string(isEmpty ? 0 : tiles));
    const bool isLow = !isEmpty && tiles <= FEW;
    _disc->setFilter(isLow ? Filter().tint(WARNING) : Filter());
    _figures->setColour(isLow ? 0xFFFFFF : FIGURES);  // green could not be read on red
    setVisible(true);
    // Otherwise the blinking for an earlier count would go on, and hide figures that should stand
    // still.
    time().cancel(this, &PoolCounter::blink);
    if (isLow) blink();
}

void PoolCounter::blink() {
    setVisible(!isVisible());
    time().restart(BLINK, this, &PoolCounter::blink);
}

}  // namespace tilvora
