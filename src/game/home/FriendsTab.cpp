#include "game/home/FriendsTab.h"

#include <cmath>

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/home/HomeBar.h"

namespace tilvora {

namespace {
constexpr const char* SYMBOL = "obj_SideTab_PWF_right";
}

void FriendsTab::drawArt(ArtPiece& art) {
    const SizeManager& sizes = SizeManager::i();
    const double height = (sizes.device_W_H_rate() >= 1.75 ? 1.18 : 1) * 0.135 * sizes.stageHeight;
    art.add(SYMBOL, SYMBOL, scaleToHeight(SYMBOL, height));
}

FriendsTab::FriendsTab(ArtPiece& art, Callback<> press) : Button(std::move(press), {.pressed = HomeBar::touched()}) {
    const NodePtr tab = art.make(SYMBOL);
    add(tab);
    const double width = tab->width(), height = tab->height();
    _caption = TextField::make({.width = std::floor(0.88 * width),
                                .height = std::floor(0.285 * height),
                                .size = std::floor(0.195 * height),
                                .align = Align::Centre,
                                .wraps = false,
                                .shrinks = true});
    _home = std::round(-0.04 * width - _caption->width());
    _caption->setY(std::round(0.61 * height));
    add(_caption);
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &FriendsTab::readWords);
    readWords();
}

void FriendsTab::readWords() {
    _words = split(text("UI_pwf_icon1"), " ");
    TextStyle style = _caption->style();
    style.font = fontFor(Font::FIGURES);
    _caption->setStyle(style);
    showWord(0);
    if (_words.size() > 1) time().restart(1.5, this, &FriendsTab::showWord, size_t{1});
}

void FriendsTab::showWord(size_t number) {
    if (_words.empty()) return;
    const double width = _caption->width();
    _caption->setText(_words[number]);
    _caption->setX(_home + std::floor(0.15 * width));
    tween(_caption, 0.2).to({.x = _home});

    const bool isLast = number + 1 == _words.size();
    time().restart(isLast ? 5 : 1, this, &FriendsTab::showWord, (number + 1) % _words.size());
    time().cancel(this, &FriendsTab::showLetters);
    showLetters(true);
    for (int i = 0; isLast && i < 6; ++i) time().after(0.9 + 0.1 * i, this, &FriendsTab::showLetters, i % 2 == 1);
}

}  // namespace tilvora
