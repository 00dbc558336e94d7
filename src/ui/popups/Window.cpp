/*
 * Builds and runs a popup from a Message: its words, up to two buttons, an optional cross and an
 * optional countdown. The constructor settles how long the window stays, and build then fills the
 * art and arms the first tick. From there a button leads to answer, while time running out or a
 * double tap on the words leads to endUnanswered; both run the message's callback before they
 * close the window. Helpers such as addHeader and writeBeside work on the built art, so they must
 * not be called before build.
 */
#include "ui/popups/Window.h"

#include <algorithm>
#include <cmath>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Outside.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "framework/SizeManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Countdown.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr int UNASKED = 3;       // seconds that a window without a button stays
constexpr int LAST_SECONDS = 5;  // these tick
constexpr double HEIGHT = 940;   // of the art's design, and of its buttons for their words:
constexpr double FOR_BUTTONS = 760, FOR_COUNTDOWN = 155;

/// "58", and from 59 seconds on "00:59", "02:59". A long wait always reads like a clock: "00:58".
std::string countdownText(int seconds, bool isLongWait) {
    if (seconds < 59 && !isLongWait) return std::to_string(seconds);
    return Countdown::written(seconds, Countdown::Minutes);
}

/// Of the stage's.
double widthFor(const Message& message) {
    const SizeManager& sizes = SizeManager::i();
    // A table 1600 wide on a stage of 2000 gives 0.9 * 1600 / 2000 = 0.72.
    return message.isOverTable ? 0.9 * sizes.table.width / sizes.stageWidth : 0.8;
}

/// How much the table has grown since the window was made.
double growth(const Message& message, const PopupLook& look) {
    // look.width is the share chosen at construction. If it was 0.72 and the table now asks for
    // 0.9, the scale is 1.25.
    return message.darkness > 0 ? 1 : widthFor(message) / look.width;  // the darkness would go along
}

}  // namespace

std::string withTitle(const std::string& title, const std::string& words) {
    return "<FONT COLOR='#FFCC00'>" + title + "</FONT><br>" + words;
}

// The base is initialised before _message, so it reads the name, width and darkness while the
// message has not been moved from yet.
Window::Window(Message message)
    : Popup(message.name, {{"window_mc", "obj_window_mc1"}},
            {.width = widthFor(message), .darkness = message.darkness, .unseen = PopupLook::Leave}),
      _message(std::move(message)) {
    // A cross or a tap callback does not count as a button here: a window with only those still
    // gets the short time, unless it has seconds of its own or stays.
    if (!_message.ok && !_message.cancel && _message.seconds == 0 && !_message.stays) _message.seconds = UNASKED;
    _timeLeft = _message.seconds;  // others may ask before it is built
}

void Window::build() {
    // The table may have changed between construction and build, so place and scale are taken
    // afresh.
    if (_message.isOverTable) {
        setPosition(SizeManager::i().table.centre());
        setScale(growth(_message, look()));
    }
    constexpr const char* EXTRAS[] = {"pwf_icon",  "quenla_cry",  "via_whatsapp",     "via_email", "via_sms",
                                      "via_share", "via_twitter", "timerLabelHolder", "btn_close"};
    // Hidden first, whatever the art shows by itself. The cross is made visible again below when
    // the message wants it.
    for (const char* part : EXTRAS) art()->child(part)->setVisible(false);
    for (const char* part : {"alert_icon", "divider_line"}) art()->child(part)->setVisible(_message.isAlert);

    _text = Label::over(art()->child("contentLabelHolder"), _message.words,
                        {.font = Font::FIGURES, .size = 100, .align = Align::Centre}, *art(), HEIGHT);
    _text->setTouchable(true);
    const bool hasCountdown = _message.seconds > 0 && _message.showsCountdown;
    // Without a visible countdown its room goes to the words, down to the top of the OK button:
    // words at 100 and a button at 700 give a height of 600.
    if (!hasCountdown) _text->setHeight(std::round(art()->child("btn_ok")->boundsInParent().y - _text->y()));
    _message.tapped ? _taps.emplace(art(), Gesture::Tap, this, &Window::onTapped)
                    : _taps.emplace(_text, Gesture::DoubleTap, this, &Window::onCopy);
    const auto ok = addButton("btn_ok", _message.ok, {this, &Window::onOk});
    const auto cancel = addButton("btn_cancel", _message.cancel, {this, &Window::onCancel});
    // addButton gives null for a button that is hidden or shows its sign, so this needs words on
    // both.
    if (ok && cancel) writeAlike({ok, cancel});
    if (_message.hasCross) makeButton(art()->child("btn_close"), {this, &Popup::close})->setVisible(true);
    if (_message.seconds <= 0) return;
    // Time also runs when no countdown is shown; onTick then only counts.
    time().after(1, this, &Window::onTick);
    if (!hasCountdown) return;
    const NodePtr holder = art()->child("timerLabelHolder");
    _countdown = TextField::over(holder, _message.stays ? countdownText(_timeLeft, true) : std::to_string(_timeLeft),
                                 {.font = Font::FIGURES, .size = 125, .colour = 0xFFEA00, .align = Align::Centre},
                                 *holder, FOR_COUNTDOWN);
}

void Window::followTable() {
    // Before build there is no art to move. In the dark the window keeps its place, as its
    // darkness would move with it.
    if (!_message.isOverTable || !art() || _message.darkness > 0) return;
    const Point middle = SizeManager::i().table.centre();
    // The scale is measured from the width at construction, not from the present scale, so
    // repeated calls do not add up.
    tween(shared_from_this(), 0.2).to({.x = middle.x, .y = middle.y, .scale = growth(_message, look())});
}

std::shared_ptr<Label> Window::addHeader(const Label::Words& words) {
    const NodePtr sign = art()->child("alert_icon");
    const Rect icon = sign->boundsInParent(), line = art()->child("divider_line")->boundsInParent();
    // An icon at 50 with a width of 100 puts the header at 150 + 12 = 162. Without an alert it
    // begins where the line does.
    const double left = sign->isVisible() ? icon.right() + 0.12 * icon.width : line.x;
    auto header = Label::make({.width = line.right() - left,
                               .height = 0.9 * icon.height,
                               .font = Font::FIGURES,
                               .size = 0.72 * icon.height,
                               .shrinks = true},
                              words);
    header->setPosition({std::round(left), std::round(icon.y + 0.05 * icon.height)});
    art()->add(header);
    return header;
}

void Window::writeBeside(double left) {
    // The right edge is read before setX moves the box. A box from 100 to 900 with left at 300
    // becomes 600 wide.
    const double right = _text->boundsInParent().right();
    _text->setX(std::round(left));
    _text->setWidth(std::round(right - left));
}

std::shared_ptr<Label> Window::addButton(const char* part, const std::optional<Message::Button>& wanted,
                                         Callback<> press) {
    const NodePtr clip = art()->child(part);
    clip->setVisible(wanted.has_value());
    if (!wanted) return nullptr;
    clip->child("usual_face")->setVisible(wanted->hasUsualColour);
    std::shared_ptr<Label> label;
    if (!wanted->key.empty()) {
        clip->child("button_icon")->setVisible(false);
        // The qualified name is needed, as the member text() hides the function of the namespace.
        const std::string words = tilvora::text(wanted->key);
        // Blanks are counted in the translated words, not in the key, so the size may differ
        // between languages. No blank gives 150, one or two give 70, and three or more give 50.
        const auto blanks = std::ranges::count(words, ' ');
        label = Label::over(clip->child(blanks == 0 ? "btnLabelHolder_1" : "btnLabelHolder_2"), {wanted->key},
                            {.font = Font::BUTTONS,
                             .size = blanks == 0  ? 150.0
                                     : blanks < 3 ? 70.0
                                                  : 50.0,
                             .align = Align::Centre},
                            *art(), FOR_BUTTONS);
        addShadow(*label);
    }
    // Some words have a box that reaches over it.
    art()->raise(makeButton(clip, std::move(press), {.costs = wanted->costs}));
    return label;
}

void Window::answer(const std::optional<Message::Button>& button) {
    // The button must be set. That holds because addButton makes nothing to press for one that is
    // not wanted.
    const Callback<> answer = button->answer;
    answer();
    close();
}

void Window::onTick() {
    --_timeLeft;
    if (_countdown) {
        _countdown->setText(countdownText(_timeLeft, _message.stays));
        if (_timeLeft <= LAST_SECONDS && !_message.stays) beat();
    }
    // Each tick arms the next, so 3 seconds give ticks at 2, 1 and 0. A window that stays stops
    // counting at 0 but remains open.
    if (_timeLeft > 0) return time().after(1, this, &Window::onTick);
    if (!_message.stays) endUnanswered();
}

/// The figure comes larger, about its middle.
void Window::beat() {
    constexpr double LARGER = 0.3;
    if (ScreenState::inGame() && isHeard()) playSound("ClockTick");
    const Point middle = _countdown->boundsInParent().centre();  // also while it still becomes smaller
    // Back to full size before measuring, or a pulse that still runs would spoil the sizes. With a
    // middle of (200, 100) and a figure of 60 by 40, it starts at (161, 74) and ends at (170, 80).
    _countdown->setScale(1);
    const double x = _countdown->width() / 2, y = _countdown->height() / 2, large = 1 + LARGER;
    _countdown->setPosition({middle.x - large * x, middle.y - large * y});
    _countdown->setScale(large);
    tween(_countdown, 0.25).to({.x = middle.x - x, .y = middle.y - y, .scale = 1}).ease(Ease::CubicOut);
}

void Window::onTapped(const Touch& touch) {
    // The gesture covers the whole art, buttons included, and a press on a button has its own
    // callback.
    if (touch.isOnPart("btn_")) return;
    const Callback<> tapped = *_message.tapped;
    tapped();
}

void Window::onCopy(const Touch&) {
    // Copied before the notice is put in front, so that the notice is not copied along.
    outside().copy("_content= " + _text->text());
    _text->setText(tilvora::text("UI_CopiedToClipboard") + "<br>" + _text->text());
    // This replaces the wait for the next second, so the window does not stay for the rest of its
    // time.
    time().restart(0, this, &Window::endUnanswered);
}

void Window::endUnanswered() {
    _message.unanswered();
    close();
}

}  // namespace tilvora
