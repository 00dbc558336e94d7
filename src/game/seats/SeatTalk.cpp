/*
 * Tells a player's lines in a bubble that springs up, stays 4.5 seconds and fades, and calls
 * `_shown` at both ends. Lines that come while the seat is out of sight go through keep; tellKept
 * then starts a chain of timers in which tellNext shows one, drops it and arms itself for the
 * next. reset breaks that chain and takes the bubble away.
 */
#include "game/seats/SeatTalk.h"

#include "base/Time.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "game/chat/QuickChat.h"
#include "ui/pieces/Label.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

constexpr double SHOWN = 4.5;                                // seconds
constexpr size_t MOST_KEPT = 3;                              // lines
constexpr double RETURN = 0.7, BETWEEN = 1.1, LAST_ONE = 1;  // seconds; the seat has come back, a line has been read

}  // namespace

SeatTalk::SeatTalk(ArtPiece& art, EmojiPictures& emoji, Callback<bool> shown)
    : _emoji(emoji), _shown(std::move(shown)), _bubble(art.make("bubble")), _face(std::make_shared<Node>()) {
    setName("talk");
    setTouchable(false);
    setVisible(false);
    const double width = _bubble->width(), height = _bubble->height();
    _bubble->setY(-height / 2);  // it grows from where its point is
    add(_bubble);
    const double left = 0.29 * height, right = 0.12 * height, body = width - left - right;  // without point and rims
    _words = TextField::make({.width = body,
                              .height = 0.8 * height,

                              .size = 0.34 * height,
                              .align = Align::Centre,
                              .shrinks = true});
    // The field is 0.8 of the height, so its middle lies at -0.43 + 0.4 = -0.03 of it, the same
    // line on which the face is put.
    _words->setPosition({left, -0.43 * height});
    addShadow(*_words);
    add(_words);
    _face->setPosition({left + body / 2, -0.03 * height});
    add(_face);
}

void SeatTalk::showChatBubble(const std::string& line) {
    if (!fill(line)) return;
    // A fade that is still under way would end in onLeft and hide the new bubble.
    stopTweens(this);
    setVisible(true);
    setAlpha(0);
    setScale(0);
    tween(this, 0.25).to({.scale = 1, .alpha = 1}).ease(Ease::ElasticOut);
    _isTalking = true;
    _shown(true);
    playSound("bubble");
    time().restart(SHOWN, this, &SeatTalk::hideChatBubble);
}

/// False when there is nothing to show: the bubble stays as it was.
bool SeatTalk::fill(const std::string& line) {
    // Only these two prefixes can be shown. An "emoji_" line needs a picture for the rest of its
    // name; without one, `face` stays null and the line is dropped before anything on the bubble
    // has changed.
    const bool isPhrase = line.starts_with("word_"), isFace = line.starts_with("emoji_");
    const NodePtr face =
        isFace ? _emoji.make(line.substr(std::string_view("emoji_").size()), 0.8 * _bubble->height()) : nullptr;
    if (!isPhrase && !face) return false;
    _face->clear();
    if (face) _face->add(face);
    TextStyle style = _words->style();
    style.font = fontFor(Font::FIGURES);
    _words->setStyle(style);
    _words->setText(isPhrase ? phraseOf(line) : "");
    return true;
}

void SeatTalk::hideChatBubble() {
    time().cancel(this, &SeatTalk::hideChatBubble);
    // Makes a second call harmless: the fade starts and `_shown(false)` is sent once for each time
    // the bubble was up.
    if (!std::exchange(_isTalking, false)) return;
    tween(this, 0.2).to({.alpha = 0}).ease(Ease::Linear).then(this, &SeatTalk::onLeft);
    _shown(false);
}

void SeatTalk::onLeft() {
    setVisible(false);
}

void SeatTalk::keep(const std::string& line) {
    // A full list gives up its newest line, not its oldest: after A, B, C a fourth line D leaves
    // A, B, D.
    if (_kept.size() == MOST_KEPT) _kept.pop_back();
    _kept.push_back(line);
}

void SeatTalk::tellKept() {
    if (!_kept.empty()) time().restart(RETURN, this, &SeatTalk::tellNext);
}

void SeatTalk::tellNext() {
    if (SizeManager::i().isBigTableMode()) return;  // it was enlarged again: they wait for the next time
    // The list cannot be empty here: tellKept and the end of this method arm the timer only while
    // lines are left, and reset cancels it before clearing them.
    showChatBubble(_kept.front());
    _kept.erase(_kept.begin());
    // Takes the place of the 4.5 seconds that showChatBubble has just armed, so the last line of a
    // series leaves after one second.
    if (_kept.empty()) return time().restart(LAST_ONE, this, &SeatTalk::hideChatBubble);
    time().restart(BETWEEN, this, &SeatTalk::tellNext);
}

void SeatTalk::reset() {
    time().cancel(this, &SeatTalk::tellNext);
    _kept.clear();
    hideChatBubble();
}

}  // namespace tilvora
