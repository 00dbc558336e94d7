/*
 * Shows a caption word by word in an endless loop of timers: showWord slides one word in and plans
 * showNext for the following one, and showNext puts its step off for a second at a time while it
 * has to rest. A dictionary that becomes ready starts the loop again at the first word.
 */
#include "game/home/FriendsTab.h"

#include <cmath>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/ScreenState.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {
constexpr const char* SYMBOL = "obj_SideTab_PWF_right";
}

void FriendsTab::drawArt(ArtPiece& art) {
    SideTab::drawArt(art, SYMBOL);
}

FriendsTab::FriendsTab(ArtPiece& art, Callback<> press) : SideTab(art, SYMBOL, std::move(press)), _home(words->x()) {
    setName("friendsTab");
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &FriendsTab::readCaption);
    readCaption();
}

void FriendsTab::readCaption() {
    _caption = split(text("UI_pwf_icon1"), " ");
    showWord(0);
    if (_caption.size() > 1) time().restart(1.5, this, &FriendsTab::showNext, size_t{1});
}

/// Behind a window it rests, and in the background, where its movements would wait for the return by the thousand.
void FriendsTab::showNext(size_t number) {
    if (openPopups().isAnyOpen() || ScreenState::isBG()) return time().restart(1, this, &FriendsTab::showNext, number);
    showWord(number);
}

void FriendsTab::showWord(size_t number) {
    if (_caption.empty()) return;
    words->setWords({_caption[number]});
    words->setX(_home + std::floor(0.15 * tabWidth()));
    tween(words, 0.2).to({.x = _home}).ease(Ease::Linear);

    const bool isLast = number + 1 == _caption.size();
    time().restart(isLast ? 5 : 1, this, &FriendsTab::showNext, (number + 1) % _caption.size());
    // Ends the blinking of an earlier word, which could otherwise hide this one.
    time().cancel(this, &FriendsTab::showLetters);
    showLetters(true);
    // Blinks the last word three times: hidden at 0.9, 1.1 and 1.3 seconds, shown 0.1 seconds
    // after each, so it ends visible.
    for (int i = 0; isLast && i < 6; ++i) time().after(0.9 + 0.1 * i, this, &FriendsTab::showLetters, i % 2 == 1);
}

}  // namespace tilvora
