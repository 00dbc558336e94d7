/*
 * Switches the table between its normal and its enlarged size, one change at a time. Each change
 * locks the next one out for a second; a wish made meanwhile is refused or kept in _next,
 * depending on the method called. Whether the table should be large is worked out anew from the
 * turn, the drag and the pin that a double tap leaves in SizeManager.
 */
#include "game/board/BigTable.h"

#include "base/Loose.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "logic/model/ModelContainer.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

void BigTable::makeTableBigger(bool isBig, Sound sound) {
    SizeManager& sizes = SizeManager::i();
    // Asking for the normal size ends the pin even if the change itself is refused below.
    if (!isBig) sizes.bigTableModePinned = false;
    const bool isChange = sizes.isBigTableMode() != isBig;
    if (isChange && _isAnimating) return;  // refused; a wish that waits for the end of the change stays
    time().cancel(this, &BigTable::fit);
    _next.reset();
    if (!isChange || ScreenState::isBG()) return;
    _isAnimating = true;
    // The lock is set before CHANGED goes out, so a listener that asks for another size has to
    // wait too.
    time().restart(1, this, &BigTable::onChanged);
    sizes.onResize_NEW(isBig);
    if (sound == Sound::Yes) playSound(isBig ? "ZoomIn" : "ZoomOut");
    send(CHANGED, {isBig});
}

void BigTable::makeTableBiggerSoon(bool isBig) {
    if (!_isAnimating) return makeTableBigger(isBig);
    time().cancel(this, &BigTable::fit);
    _next = isBig;
}

bool BigTable::isWanted() {
    const SizeManager& sizes = SizeManager::i();
    const GameModel& game = models().game;
    const bool isForTurn = sizes.enalbeBigTableOnTurn && sizes.getDeviceSizeGroup() != "LARGE" && game.isSelfTurn();
    const bool isForTile = sizes.enalbeBigTableOnDragging && TilesContainer::i().isHoldingOverTable();
    return game.isGameProgressStatus() && (sizes.bigTableModePinned || isForTurn || isForTile);
}

void BigTable::fitIn(double seconds) {
    _next.reset();
    time().restart(seconds, this, &BigTable::fit);
}

void BigTable::onChanged() {
    _isAnimating = false;
    if (_next) makeTableBigger(*_next);
}

/// The player wants it larger, or as it was, until they say otherwise.
void BigTable::onDoubleTap() {
    track("onDoubleTap", LabelFrom::Ui);
    SizeManager& sizes = SizeManager::i();
    if (!sizes.enalbeBigTable) return;
    const bool isBig = sizes.isBigTableMode();
    track("onDoubleTap_isBig_" + toText(isBig), LabelFrom::Ui);
    makeTableBigger(!isBig, Sound::Yes);
    // The mode is read again because the change may have been refused; then nothing is pinned.
    sizes.bigTableModePinned = !isBig && sizes.isBigTableMode();
}

}  // namespace tilvora
