/*
 * Shows a seat in small: a tile count, a time bar and a badge that counts chat lines, laid out
 * from pieces that are moved out of the seat's art. The constructor takes the pieces over and
 * writes text fields on two of them. Afterwards setTurn, countLine and forgetLines change the
 * timer or the badge and then call showBrightness, which derives the opacity of all pieces from
 * these two.
 */
#include "game/seats/SeatStrip.h"

#include "base/Time.h"

namespace tilvora {

namespace {

constexpr const char* GROUND[] = {"stop_raster_thinTimer_container", "stop_raster_thinBar_BG",
                                  "stop_raster_thinBar_fill"};
// How clearly each is seen. The tiles say whose strip it is.
constexpr double WAITING = 0.5, TILES_WAITING = 0.7, BUSY = 0.9;
constexpr double NOTICE = 2;  // seconds that a new line is told

// The box is measured in the part's parent and used as a position in `parent`, so the part has to
// be a child of `parent` already and to stand in its final place.
std::shared_ptr<TextField> writeOver(const NodePtr& part, Node& parent, TextStyle style) {
    const Rect box = part->boundsInParent();
    style.width = box.width;
    style.height = box.height;
    style.align = Align::Centre;
    style.shrinks = true;
    auto field = TextField::make(style);
    field->setPosition({box.x, box.y});
    parent.add(field);
    return field;
}

}  // namespace

SeatStrip::SeatStrip(const Node& seat) : _timer(seat.child("stop_raster_thinBar_fill")) {
    setName("strip");
    setTouchable(false);
    for (const char* name : GROUND) add(seat.child(name));
    for (const char* name : {"tiles_amount_thin", "chat_notif_amount_thin"}) add(seat.child(name));
    const NodePtr tiles = child("tiles_amount_thin");
    _tiles = writeOver(tiles, *this, {.font = Font::BUTTONS, .size = tiles->height(), .colour = 0x333333});

    _badge = std::make_shared<Node>();
    add(_badge);
    const NodePtr disc = child("chat_notif_amount_thin");
    _badge->add(disc);
    const Rect box = disc->boundsInParent();
    // Moves the disc so that its right edge ends 0.2 of its width inside the container: with a
    // container of 200 and a disc of 20, it reaches from 176 to 196. This has to come before
    // writeOver, which measures the disc again.
    disc->setX(disc->x() + child("stop_raster_thinTimer_container")->width() - 1.2 * box.width - box.x);
    _lines = writeOver(disc, *_badge, {.font = Font::FIGURES, .size = 0.83 * box.height});
    _badge->setVisible(false);
    showBrightness();
}

void SeatStrip::showTiles(int tiles) {
    child("tiles_amount_thin")->setVisible(tiles > 0);
    _tiles->setText(tiles > 0 ? std::to_string(tiles) : "");
}

void SeatStrip::setTurn(int turnTime, int timeLeft) {
    _timer.run(turnTime, timeLeft);
    showBrightness();
}

void SeatStrip::showBrightness() {
    const bool isBusy = _timer.isRunning() || _badge->isVisible();
    for (const char* name : GROUND) child(name)->setAlpha(isBusy ? BUSY : WAITING);
    child("tiles_amount_thin")->setAlpha(isBusy ? 1 : TILES_WAITING);
}

// The count goes on after the badge has hidden, until forgetLines sets it to 0. Each line starts
// the two seconds afresh: a second line one second after the first keeps the badge up for three in
// all.
void SeatStrip::countLine() {
    _lines->setText(std::to_string(++_lineCount));
    _badge->setVisible(true);
    showBrightness();
    time().restart(NOTICE, this, &SeatStrip::hideLines);
}

void SeatStrip::hideLines() {
    _badge->setVisible(false);
    showBrightness();
}

void SeatStrip::forgetLines() {
    _lineCount = 0;
    time().cancel(this, &SeatStrip::hideLines);
    hideLines();
}

}  // namespace tilvora
