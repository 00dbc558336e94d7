/*
 * Builds the quick chat panel and moves it in and out at the right edge. Once on the stage it
 * waits beyond that edge while its art is prepared; onArt then builds the title, the close button,
 * the strip of faces and the well of phrases, and slides it in. Both shelves report the name of
 * the tapped node to onChosen, which starts the slide out and hands the line to the owner's
 * callback. No flag keeps the open state, as it is read from the panel's x.
 */
#include "game/chat/ChatPanel.h"

#include <algorithm>
#include <cmath>

#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "game/chat/ChatShelf.h"
#include "game/chat/QuickChat.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/sound/SoundManager.h"

namespace tilvora {

namespace {

// Shares of the panel's height: on a panel 1000 high the strip of faces begins at 150 and the
// phrases at 390.
constexpr double TITLE = 0.015, STRIP = 0.15, WORDS = 0.39;  // from the top
constexpr double TITLE_HEIGHT = 0.12, FACE = 0.11;           // all of the panel's height

}  // namespace

ChatPanel::ChatPanel(EmojiPictures& emoji, Callback<std::string> say) : _emoji(emoji), _say(std::move(say)) {
    setName("chatPanel");
}

void ChatPanel::onStage() {
    // Exactly at the stage's width nothing is seen yet, and isPanelOpen answers false until the
    // first slide moves it.
    setPosition({stage().width(), 0});
    _art.prepare();
}

void ChatPanel::drawArt() {
    // The scale comes from the background alone and serves every piece, so that the pieces keep
    // their proportions to one another.
    const double scale = scaleToHeight("panel_bg", stage().height());
    for (const char* name : {"panel_bg", "emoji_close", "emoji_line_bg_c", "emoji_line_seperator", "left_arrow_c",
                             "right_arrow_c", "left_shadow_c", "right_shadow_c", "up_arrow_c", "down_arrow_c"}) {
        _art.add(name, name, scale);
    }
}

void ChatPanel::onArt(bool isReady) {
    // Without its art the panel can't be built, so it removes itself.
    if (!isReady) return destroy();
    const NodePtr ground = _art.make("panel_bg");
    add(ground);
    // This has to be set before the faces, the phrases and the slide, which all reckon with
    // _width.
    _width = ground->width();
    const double height = ground->height(), k = SizeManager::i().design_appScale();
    auto title = Label::make({.width = _width,
                              .height = TITLE_HEIGHT * height,
                              .font = Font::FIGURES,
                              .size = std::floor(90 * k),
                              .align = Align::Centre,
                              .shrinks = true},
                             {"UI_chat_title"});
    title->setY(std::round(TITLE * height));
    add(title);

    const NodePtr close = _art.make("emoji_close");
    // buildWords looks this child up by its name to get the height of a line, so the button must
    // be added before that call.
    close->setName("emoji_close");
    close->setPosition({std::round(_width - 2 * close->width()), 40 * k});
    add(close);
    makeButton(close, {this, &ChatPanel::close}, {.acts = ButtonOptions::AtOnce});

    buildFaces(ground);
    buildWords(ground);
    slide(true);
}

void ChatPanel::buildFaces(const NodePtr& ground) {
    const NodePtr strip = std::make_shared<Node>(), base = _art.make("emoji_line_bg_c");
    strip->setY(std::round(STRIP * ground->height()));
    add(strip);
    strip->add(base);
    const double height = base->height(), k = SizeManager::i().design_appScale();
    // One separator lies at the top of the strip, the other with its lower edge on the strip's
    // bottom, which is why its height is taken off.
    for (const double y : {0.0, height - _art.make("emoji_line_seperator")->height()}) {
        const NodePtr line = _art.make("emoji_line_seperator");
        line->setY(std::round(y));
        strip->add(line);
    }

    const NodePtr left = _art.make("left_arrow_c"), right = _art.make("right_arrow_c");
    left->setPosition({20 * k, std::round((height - left->height()) / 2)});
    right->setPosition({_width - right->width() - 20 * k, left->y()});
    const auto faces =
        std::make_shared<ChatShelf>(ChatShelf::Across, left, right, Callback<std::string>(this, &ChatPanel::onChosen));
    const double face = std::floor(FACE * ground->height()), gap = std::floor(25 * k);
    // Faces go out of sight below the arrows.
    const NodePtr before = _art.make("left_shadow_c"), after = _art.make("right_shadow_c");
    after->setX(_width - after->width());
    // The shelf adds its row first and its arrows next, so index 1 puts the shadows above the
    // faces and below the arrows. They take no touches, or else the faces under them couldn't be
    // pressed.
    for (const NodePtr& shadow : {before, after}) {
        shadow->setTouchable(false);
        faces->add(shadow, 1);
    }
    std::vector<std::string> names = chatOffer().emoji;
    std::erase_if(names, [](const std::string& name) {  // the catalogue may be newer than this program
        return std::ranges::find(EMBEDED_EMOJI_ARR, name) == EMBEDED_EMOJI_ARR.end();
    });
    // The fetched face goes in after the filter, which would drop it if it isn't a packaged one.
    // Erasing the name first keeps it from standing there twice, and it comes before the
    // favourites.
    if (const std::string special = _emoji.special(); !special.empty()) {
        std::erase(names, special);  // it may be a favourite
        names.insert(names.begin(), special);
    }
    for (const std::string& name : names) {
        const NodePtr picture = _emoji.make(name, face);
        // A face without a picture is left out before it is appended, so it leaves no hole in the
        // row.
        if (!picture) continue;
        const auto choice = std::make_shared<Node>();
        // The shelf hands this name on as the chosen line, for example "emoji_wink".
        choice->setName("emoji_" + name);
        choice->add(picture);
        // The gap counts as part of the choice: with a face of 100 and a gap of 25, the middles
        // stand 125 apart.
        faces->append(choice, {face + gap, face});
    }
    strip->setClip(Rect{6 * k, 0, _width, height});
    strip->add(faces);
    faces->start(gap);
}

void ChatPanel::buildWords(const NodePtr& ground) {
    const double top = std::round(WORDS * ground->height()), k = SizeManager::i().design_appScale();
    const NodePtr up = _art.make("up_arrow_c"), down = _art.make("down_arrow_c");
    const double middle = std::round((_width - up->width()) / 2);
    up->setPosition({middle, 0});
    // This is reckoned from the shelf's own top, which lies at `top` in the panel; the arrow so
    // ends 40 design units above the panel's bottom.
    down->setPosition({middle, std::round(ground->height() - top - 40 * k - down->height())});
    const auto words =
        std::make_shared<ChatShelf>(ChatShelf::Down, up, down, Callback<std::string>(this, &ChatPanel::onChosen));
    words->setY(top);
    words->setClip(Rect{15 * k, -2 * up->height(), _width - 30 * k, ground->height()});
    add(words);

    const bool isSmall = SizeManager::i().getDeviceSizeGroup() == "SMALL";
    // A small device gets higher lines and larger letters, so that a phrase can still be read and
    // hit.
    const double line = (isSmall ? 2 : 1.25) * findChild("emoji_close")->height();
    const TextStyle style{.width = 0.84 * _width,  // of the well
                          .height = line,
                          .font = fontFor(Font::REGULAR),
                          .size = (isSmall ? 80 : 60) * k,
                          .align = Align::Centre,
                          .shrinks = true};
    for (const std::string& key : chatOffer().words) {
        const auto choice = std::make_shared<Node>();
        choice->setName("word_" + key);
        // phraseOf wants the whole line with its "word_" prefix, so it gets the node's name and
        // not the bare key.
        const auto phrase = TextField::make(style, phraseOf(choice->name()));
        phrase->setPosition({-style.width / 2, -line / 2});
        choice->add(phrase);
        // The underline is as wide as the words themselves, not as the field that they are centred
        // in.
        const double width = phrase->textBounds().width;
        const auto under = std::make_shared<ColourBox>(Size{width, std::max(1.0, k)}, Colour{0xFFFFFF, 0.55});
        under->setPosition({std::round(-width / 2), std::round(line / 2)});
        choice->add(under);
        words->append(choice, {_width, line + 5 * k});
    }
    // This comes after the last phrase is appended, because it also dims those that don't fit
    // between the arrows.
    words->start(2 * k);
}

void ChatPanel::onChosen(std::string& line) {
    // Only faces are counted, under their bare names: "emoji_wink" counts for "wink".
    if (line.starts_with("emoji_")) countEmoji(line.substr(std::string_view("emoji_").size()));
    close();
    _say(line);
}

bool ChatPanel::isPanelOpen() const {
    // While the panel slides out this stays true until it has gone beyond the edge.
    return x() < stage().width();
}

bool ChatPanel::togglePanel() {
    const bool opens = !isPanelOpen();
    if (opens) playSound("bubble");
    slide(opens);
    return opens;
}

void ChatPanel::slide(bool isIn) {
    setTouchable(isIn);  // what slides away is not pressed any more
    // On a stage 1920 wide, a panel of 500 goes to 1420 when it opens and to 1920 when it closes.
    tween(this, SLIDE).to({.x = stage().width() - (isIn ? _width : 0)}).ease(isIn ? Ease::CubicOut : Ease::SineIn);
}

}  // namespace tilvora
