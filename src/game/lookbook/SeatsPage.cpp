/*
 * Shows sixteen seats in a grid of four columns, each with a caption that names its state.
 * onStage() sets the scale and asks for the art; once that is ready, onArt() describes four
 * players and passes variations of them to show(). show() takes the next free cell, so the order
 * of its calls is the order on the page. It returns the seat, on which onArt() then starts a turn,
 * says something or enlarges the table.
 */
#include "game/lookbook/SeatsPage.h"

#include <cmath>

#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "ui/pieces/Placing.h"

namespace tilvora {

namespace {
constexpr Size SEAT{572, 216};
constexpr int COLUMNS = 4;
// The columns leave 616 - 572 = 44 between seats, and the last one ends at 72 + 3 * 616 + 572 =
// 2492 of 2560.
constexpr double COLUMN = 616, LEFT = 72, ROWS[] = {90, 440, 790, 980};  // the last shows only strips, below the seats
}  // namespace

void SeatsPage::onStage() {
    LookbookPage::onStage();
    SizeManager::i().onResize_NEW();
    _art.prepare();
}

void SeatsPage::drawArt() {
    // The emoji pictures are built on the same _art, so one preparation covers them and the seats.
    _emoji.drawArt();
    Player::drawArt(_art, {SEAT.width * _k, SEAT.height * _k});
}

std::shared_ptr<Player> SeatsPage::show(const SeatLook& look, const char* words) {
    // The sixth call has _count = 5: column 5 % 4 = 1 gives x = 72 + 616 = 688, and row 5 / 4 = 1
    // gives y = 440. ROWS has four entries, so a seventeenth call would read past its end.
    const double x = (LEFT + _count % COLUMNS * COLUMN) * _k, y = ROWS[_count / COLUMNS] * _k;
    ++_count;
    const auto seat = std::make_shared<Player>(_art, _emoji, Player::Calls{});
    seat->setPosition({std::round(x), std::round(y)});
    add(seat);
    seat->show(look);
    // The caption begins 1.2 seat heights below the seat's top, at 90 + 259.2 = 349.2 in the first
    // row, which keeps it clear of the second at 440.
    put(TextField::make({.size = 40 * _k, .colour = 0xFFDCB5}, words), *this,
        {.centre = x + SEAT.width / 2 * _k, .top = y + 1.2 * SEAT.height * _k});
    return seat;
}

void SeatsPage::onArt(bool isReady) {
    if (!isReady) return;
    // This replaces the list of the shared manager. It has to happen before a seat says
    // "emoji_heart_eyes" further down, which refers to this entry.
    RoomTypesManager::instance()._emojiList = {{"1", "heart_eyes"}};
    constexpr auto PLAYER = SeatLook::Player;
    const SeatLook marisol{.mode = PLAYER,
                           .isSelf = true,
                           .playerID = "1",
                           .name = "Marisol",
                           .avatarURL = _photos.address(0),
                           .balance = 12480,
                           .skill = 14,
                           .tiles = 9};
    const SeatLook kenji{.mode = PLAYER,
                         .playerID = "2",
                         .name = "Kenji",
                         .avatarURL = _photos.address(1),
                         .countryCode = "jp",
                         .balance = 3215,
                         .skill = 8,
                         .tiles = 11};
    const SeatLook oksana{.mode = PLAYER,
                          .playerID = "3",
                          .name = "Oksana",
                          .avatarURL = _photos.address(2),
                          .balance = 40960,
                          .skill = 21,
                          .tiles = 6};
    const SeatLook tomas{.mode = PLAYER,
                         .playerID = "4",
                         .name = "Tomás",
                         .avatarURL = _photos.address(3),
                         .balance = 870,
                         .skill = 5,
                         .tiles = 14};

    show(marisol, "You: your time runs on the rack");
    show(kenji, "Another player");
    show(oksana, "It is her turn")->setTurn(60, 38);
    show(tomas, "The last ten seconds")->setTurn(60, 11);

    show({.mode = SeatLook::Sit}, "Empty, while you look on");
    show({.mode = SeatLook::Invite}, "Empty, while you sit");
    show({.mode = SeatLook::AddRobot, .robotPrice = 10}, "Empty, and robots may play");
    show({.mode = PLAYER, .isRobot = true, .playerID = "5", .name = "Robbie", .skill = 14, .tiles = 12},
         "A robot sits there");

    show(kenji, "He says something")->say("word_good_luck");
    show(oksana, "She shows a face")->say("emoji_heart_eyes");
    // These are copies, so changing the tiles or the name leaves the looks of Kenji and Tomás as
    // they were for the strips.
    SeatLook resting = kenji, longName = tomas;
    resting.tiles = -1;
    longName.name = "Maximilian Papadopoulos";
    show(resting, "Between two games");
    show(longName, "A long name");

    const struct {
        // A reference is enough here, as the looks are locals of this method and outlive the loop.
        const SeatLook& look;
        const char* words;
        int timeLeft, lines;
    } strips[] = {{kenji, "Enlarged table: waiting", 0, 0},
                  {oksana, "Has the turn", 38, 0},
                  {tomas, "The last ten seconds", 11, 0},
                  {tomas, "Has said something", 0, 2}};
    for (const auto& strip : strips) {
        const auto seat = show(strip.look, strip.words);
        // A time of 0 stands for a player who doesn't have the turn, so the same call serves
        // waiting and playing strips.
        seat->setTurn(60, strip.timeLeft);
        seat->makeTableBigger(true);
        for (int i = 0; i < strip.lines; ++i) seat->say("word_thanks");
        seat->findChild("panel")->setVisible(false);
        // The seat moves up by 0.08 * 216 = 17.28 units after show() has placed it; its caption is
        // a separate child of the page and stays.
        seat->setY(seat->y() - 0.08 * SEAT.height * _k);
    }
}

}  // namespace tilvora
