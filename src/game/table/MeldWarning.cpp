/*
 * Checks the table before a turn is handed in, and shows what is wrong by frames, a window and a
 * sound. Both warnOf methods work alike: look, frame, explain, then show() notes the time and that
 * a warning was given. isTooNew() and isGiven() let the rack tell an impatient tap from a
 * considered one. close() takes everything away again, at once or by the timer that beginTurn()
 * sets.
 */
#include "game/table/MeldWarning.h"

#include <algorithm>

#include "base/Time.h"
#include "device/Touches.h"
#include "framework/Labels.h"
#include "framework/SizeManager.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/rules/Sets.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double NOTICED = 1.8;  // seconds until a warning, whose window comes after 1, has been seen

std::vector<Sequence> wrongSets() {
    std::vector<Sequence> sequences;
    scan(models().table.matrix(), sequences);
    // Only sequences that fail their check stay; an empty result means that the table is in order.
    std::erase_if(sequences, [](const Sequence& one) { return one.check.isValid(); });
    return sequences;
}

void explainWrongSets(const Callback<>& read) {
    // The hint about a missing gap is given only if it explains every wrong sequence. A single one
    // of another kind brings the general words.
    const bool isOnlyGapMissing = std::ranges::all_of(wrongSets(), areSetsInARow, &Sequence::tiles);
    WindowsManager::i().setupInvalidSetWindow(
        isOnlyGapMissing ? WindowsManager::Wrong::Gap : WindowsManager::Wrong::Set, read);
}

}  // namespace

// The windows lie over the frames, so these come once more when the words have been read.

bool MeldWarning::warnOfFirstMeld() {
    const InitialMeld meld = checkInitialMeld(models().table.matrix(), _startingTiles);
    if (meld.result == InitialMeld::Fine) return false;
    frameFirstMeld();
    const bool isInvalid = meld.result == InitialMeld::Invalid;
    track(isInvalid ? "meldButtonClicked_initialInvalid" : "meldButtonClicked_initial", LabelFrom::Ui);
    const Callback<> read(this, &MeldWarning::frameFirstMeld);
    if (isInvalid) {
        explainWrongSets(read);
    } else {
        WindowsManager::i().setupInvalidInitialWindow(WindowsManager::LowMeld::Laid, read);
    }
    show();
    return true;
}

bool MeldWarning::warnOfWrongSets() {
    if (!frameWrongSets()) return false;
    explainWrongSets({this, &MeldWarning::frameWrongSets});
    show();
    track("meldButtonClicked_invalid", LabelFrom::Ui);
    return true;
}

void MeldWarning::frameFirstMeld() {
    // Checked anew rather than remembered, as this also runs when the window has been read.
    for (const InitialMeld::Wrong& wrong : checkInitialMeld(models().table.matrix(), _startingTiles).wrong) {
        _board.frames.frame(_board.boxOf(Side::Table, wrong.first, wrong.count), SetFrames::WRONG,
                            wrong.isInvalid ? SetFrames::Shows::BlinkTwice : SetFrames::Shows::Steady);
    }
}

bool MeldWarning::frameWrongSets() {
    const std::vector<Sequence> wrong = wrongSets();
    for (const Sequence& one : wrong)
        _board.frames.frame(_board.boxOf(Side::Table, one.first, static_cast<int>(one.tiles.size())));
    return !wrong.empty();
}

void MeldWarning::show() {
    // Two flags, because forget() clears only the first: the next "Done" is then checked again,
    // while close() still knows that there are frames to remove.
    _isGiven = _isShown = true;
    _givenAt = time().now();
    playSound("alert");
}

bool MeldWarning::isTooNew() const {
    // After a warning at 100.0 this holds until 101.8.
    return _isGiven && time().now() - _givenAt < NOTICED;
}

void MeldWarning::close() {
    // A closing that beginTurn() planned must not strike later, when it would take a newer warning
    // along.
    time().cancel(this, &MeldWarning::close);
    forget();
    WindowsManager::i().closeTurnNotices();
    if (std::exchange(_isShown, false)) _board.frames.removeFrom(SizeManager::i().table);
}

void MeldWarning::endTurn() {
    if (_isShown) close();
}

void MeldWarning::beginTurn() {
    // Seconds for slow readers; a tile in the player's hand ends them. "Your turn is over" would mislead them for long.
    constexpr double READING = 6, OF_LOST_TURN = 2.5;
    // Goes before the timer is set, since close() cancels it.
    endTurn();
    const double reading = openPopups().isOpen("selfTimeOut") ? OF_LOST_TURN : READING;
    time().restart(touch().isDragging() ? 0 : reading, this, &MeldWarning::close);
}

}  // namespace tilvora
