/*
 * Shows each gift of the ladder as a row with a chest, a time and words, and follows PlayTimeGifts
 * from then on. The constructor fixes the size of a row and subscribes to changes; the rows
 * themselves come with the art, in onArt. After that update rewrites their colours and texts at
 * each change. Another number of gifts means starting over through rebuild, because the ground was
 * drawn for the old height.
 */
#include "game/menus/GiftMenu.h"

#include <cmath>

#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/menus/DropMenu.h"
#include "game/windows/GeneralView.h"
#include "ui/pieces/ArtButton.h"

namespace tilvora {

namespace {

constexpr uint32_t GREY = 0x9AABB2, GREEN = 0x00FF06, WHITE = 0xFFFFFF;

}  // namespace

GiftMenu::GiftMenu(PlayTimeGifts& gifts, Callback<> close) : _gifts(gifts), _close(std::move(close)) {
    setName("giftMenu");
    const SizeManager& sizes = SizeManager::i();
    // The sample fixes the width for every language; words that are longer shrink.
    const Size widest = measure("Keep on Playing AAAAAA",
                                {.font = fontFor(Font::FIGURES), .size = std::floor(60 * sizes.design_appScale())});
    _itemSize = {1.5 * widest.width, 0.76 * sizes.TOP_MENU_SCALE() * sizes.stageHeight};
    gifts.listen(PlayTimeGifts::CHANGED, this, &GiftMenu::update);
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &GiftMenu::update);  // the time may stand still
}

void GiftMenu::drawArt() {
    // Remembered at the moment of drawing, so that update can tell when the ground no longer fits
    // the ladder.
    _drawnRows = rows();
    DropMenu::drawGround(_art, {_itemSize.width, _drawnRows * _itemSize.height});
    _art.add("Countdown_Prize_Row", "row", scaleToHeight("Countdown_Prize_Row", 0.86 * _itemSize.height));
}

void GiftMenu::onArt(bool isReady) {
    if (!isReady) return;
    add(_art.make(DropMenu::GROUND));
    // Index 0 holds no gift, so a ladder of 5 entries gives 4 rows, and `_rows[i]` belongs to gift
    // i + 1.
    for (size_t number = 1; number < _gifts.gifts().size(); ++number) _rows.push_back(addRow(number));
    const auto area = makeTouchArea({_itemSize.width, _itemSize.height * static_cast<double>(_rows.size())}, _close);
    area->setName("gifts");
    add(area);
    // addRow leaves the time and the words empty; they get their content here.
    update();
    generalView().sendAnalytics("countdownMenu_built");
}

GiftMenu::Row GiftMenu::addRow(size_t number) {
    const double k = SizeManager::i().design_appScale(), y = static_cast<double>(number - 1) * _itemSize.height;
    if (number > 1) add(DropMenu::separator(_itemSize, y));
    const NodePtr chest = _art.make("row");
    chest->setPosition({std::round(0.05 * _itemSize.width), std::round(y + 0.07 * _itemSize.height)});
    add(chest);
    // The art's own field only lends its box: it is hidden, and a TextField that can be rewritten
    // takes its place in the chest.
    const NodePtr holder = chest->child("txtTime");
    const Rect box = holder->boundsInParent();
    const auto time = TextField::make(
        {.width = box.width, .height = box.height, .font = Font::FIGURES, .size = std::floor(48 * k), .shrinks = true});
    time->setPosition({box.x, box.y});
    holder->setVisible(false);
    chest->add(time);
    const auto words = Label::make({.width = std::round(0.64 * _itemSize.width),
                                    .height = _itemSize.height,
                                    .font = Font::FIGURES,
                                    .size = std::floor(60 * k),
                                    .align = Align::Centre,
                                    .shrinks = true},
                                   {""});
    // The words run from 0.34 to 0.98 of the width, to the right of the chest.
    words->setPosition({std::round(0.34 * _itemSize.width), std::round(y)});
    add(words);
    return {chest->child("treasure_close"), chest->child("treasure_open"), time, words};
}

// The rows are dropped along with their nodes, so an update that comes before the new art finds
// nothing to write to. Preparing the art leads through drawArt and onArt again.
void GiftMenu::rebuild() {
    clear();
    _rows.clear();
    _art.release();
    _art.prepare();
}

void GiftMenu::update() {
    // An empty ladder does not tear the list down, and off stage nothing is rebuilt.
    if (isOnStage() && rows() > 0 && rows() != _drawnRows) return rebuild();  // the service has another ladder now
    // There may be no rows yet, or fewer gifts than rows, so both ends are checked.
    for (size_t i = 0; i < _rows.size() && i + 1 < _gifts.gifts().size(); ++i) {
        const Row& row = _rows[i];
        const TimerBonusPrize& gift = _gifts.gifts()[i + 1];
        const int number = static_cast<int>(i) + 1;
        // With gift 3 current, rows 1 and 2 show an open chest and no time left, row 3 counts
        // down, and row 4 shows its full time.
        const bool isCollected = number < _gifts.current(), isCurrent = number == _gifts.current();
        row.open->setVisible(isCollected);
        row.closed->setVisible(!isCollected);
        row.time->setColour(isCollected ? GREY : GREEN);
        row.time->setText(PlayTimeGifts::countdown(isCollected ? 0 : isCurrent ? _gifts.secondsLeft() : gift.playTime));
        row.words->setColour(isCollected ? GREEN : isCurrent ? WHITE : GREY);
        row.words->setWords({isCollected ? capitals(text("UI_Countdown_collected"))
                             : isCurrent ? PlayTimeGifts::wordsOf(gift)
                                         : "UI_Countdown_future"});
    }
}

}  // namespace tilvora
