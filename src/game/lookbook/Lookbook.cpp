/*
 * Draws a page of samples: fonts, languages, text styles, filters, shapes, easing curves and
 * motion. onStage names the art it needs and has it drawn; onArt then makes one area for each
 * topic and passes its node to the method that fills it. Places and sizes are written in units of
 * a page 2560 wide and 1440 high and multiplied by _k. The button "next page" puts a PiecesPage on
 * the stage.
 */
#include "game/lookbook/Lookbook.h"

#include <cmath>

#include "device/Button.h"
#include "device/Image.h"
#include "device/Particles.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/TextField.h"
#include "device/Tween.h"
#include "game/lookbook/PiecesPage.h"

namespace tilvora {

namespace {

// A particle look as text, so that this sample needs no file of its own. Lives last from 0.8 to
// 1.6 s, and a spark begins between 22 and 46 in size and shrinks to 6.
constexpr const char* SPARKS = R"(<particleEmitterConfig><maxParticles value="90"/><particleLifeSpan value="1.2"/>
<particleLifespanVariance value="0.4"/><angle value="270"/><angleVariance value="40"/><speed value="190"/><speedVariance value="60"/>
<gravity x="0" y="160"/><startParticleSize value="34"/><startParticleSizeVariance value="12"/><finishParticleSize value="6"/>
<startColor red="1" green="0.85" blue="0.3" alpha="0.9"/><finishColor red="1" green="0.35" blue="0" alpha="0"/>
<rotationEnd value="180"/><blendFuncDestination value="1"/></particleEmitterConfig>)";

struct Phrase {
    const char *language, *text;
};
// The phrases hold letters special to their language, such as ğ and ı or ź and ę, so a font
// without them gives itself away. Eleven lines, 54 apart from 66 on, end at 656 within the area's
// 720; there is room for one more.
constexpr Phrase PHRASES[] = {{"en", "Your turn: lay a set or draw a tile"},
                              {"es", "Tu turno: baja un grupo o roba una ficha, ¿vale?"},
                              {"de", "Du bist dran: Lege einen Satz oder ziehe einen Stein – schön!"},
                              {"ko", "당신 차례입니다: 타일을 내거나 가져오세요"},
                              {"fr", "À vous : posez une série ou piochez une tuile, ça y est"},
                              {"tr", "Sıra sende: bir dizi aç ya da taş çek, güçlü ol ğış"},
                              {"nl", "Jouw beurt: leg een reeks of pak een steen"},
                              {"it", "Tocca a te: cala una serie o pesca una tessera, è così"},
                              {"pl", "Twoja kolej: wyłóż układ lub dobierz płytkę, źdźbło ąęść"},
                              {"pt", "É a sua vez: baixe um jogo ou compre uma pedra, não é?"},
                              {"ja", "あなたの番です：セットを出すかタイルを引いてください"}};

}  // namespace

void Lookbook::onStage() {
    LookbookPage::onStage();
    for (const char* name : {"obj_tile1", "obj_Right_Button_Undo"}) _art.add(symbol(name).scale(_k), name);
    // Drawn at twice the size of the other art, which showMotion has to make up for when it scales
    // the coin.
    _art.add(symbol("obj_Credit").scale(2 * _k), "obj_Credit");
    // The areas wait for onArt, since three of them make nodes from this art.
    _art.draw(this, &Lookbook::onArt);
}

void Lookbook::onArt(bool isReady) {
    // Without the art no area is made, not even those that need none.
    if (!isReady) return;
    struct Area {
        const char* title;
        Rect box;
        // A pointer to the method that fills the area, so a new topic takes one more line in the
        // table and one method.
        void (Lookbook::*show)(const NodePtr&);
    };
    // The boxes fill the page without a gap: 620, 1000 and 940 make 2560 above, and 900, 560, 620
    // and 480 make 2560 below.
    const Area areas[] = {{"Fonts", {0, 0, 620, 720}, &Lookbook::showFonts},
                          {"Languages", {620, 0, 1000, 720}, &Lookbook::showLanguages},
                          {"Text styles", {1620, 0, 940, 720}, &Lookbook::showStyles},
                          {"Filters", {0, 720, 900, 720}, &Lookbook::showFilters},
                          {"Shapes and clips", {900, 720, 560, 720}, &Lookbook::showShapes},
                          {"Curves", {1460, 720, 620, 720}, &Lookbook::showCurves},
                          {"Motion", {2080, 720, 480, 720}, &Lookbook::showMotion}};
    for (const Area& area : areas) (this->*area.show)(addArea(area.title, area.box));
}

void Lookbook::showFonts(const NodePtr& area) {
    const char* fonts[] = {Font::FIGURES,     Font::FIGURES_LIGHT, Font::REGULAR, Font::BOLD,
                           Font::BUTTONS,     Font::NARROW,        "MyAnja",      "Roboto",
                           "MyMyriadAllLang", Font::SANS};
    // Ten lines, 60 apart from 70 on: the last begins at 610 and ends at 666. Each text closes
    // with the name of its font, and a long one shrinks to the width.
    double y = 70;
    for (const char* font : fonts) {
        const auto field =
            TextField::make({.width = 540 * _k, .height = 56 * _k, .font = font, .size = 38 * _k, .shrinks = true},
                            std::string("Tilvora 1480 ") + font);
        field->setPosition({20 * _k, y * _k});
        area->add(field);
        y += 60;
    }
}

void Lookbook::showLanguages(const NodePtr& area) {
    // The text language is shared by the whole program, so it is remembered here and put back
    // after the loop.
    const std::string before = textLanguage();
    double y = 66;
    for (const Phrase& phrase : PHRASES) {
        // Has to come before the font is chosen and the text is made, as both belong to this
        // language.
        setTextLanguage(phrase.language);
        const auto field = TextField::make(
            {.width = 920 * _k, .height = 50 * _k, .font = fontFor(Font::REGULAR), .size = 36 * _k, .shrinks = true},
            phrase.text);
        field->setPosition({20 * _k, y * _k});
        (void)field->textBounds();  // laid out in its own language
        area->add(field);
        y += 54;
    }
    // Otherwise later texts would be laid out as Japanese, the language of the last phrase.
    setTextLanguage(before);
}

void Lookbook::showStyles(const NodePtr& area) {
    const double k = _k;
    // Box and style are kept apart: the box is in page units, while lengths within the style are
    // already multiplied by k. The loop fills in width and height.
    const struct {
        Rect box;
        TextStyle style;
        const char* text;
    } samples[] = {
        {{20, 70, 420, 150}, {.size = 32 * k}, "Left, and centred in height: words wrap at the end of the line"},
        {{460, 70, 420, 150},
         {.size = 32 * k, .align = Align::Centre, .vertical = Vertical::Top},
         "Centred, from the top of its box"},
        {{20, 240, 420, 150},
         {.size = 32 * k, .align = Align::Right, .lineSpacing = 10 * k},
         "Right, with more room between the lines"},
        {{460, 240, 420, 150},
         {.size = 90 * k, .align = Align::Centre, .shrinks = true},
         "A text that is far too large shrinks until it fits"},
        {{20, 410, 420, 150},
         {.size = 30 * k, .shrinks = true, .readsMarkup = true},
         "Marks: <b>bold</b>, <u>under</u>, <font color='#FFEA00'>yellow</font>, <FONT SIZE=\"44\">large</FONT><br>and "
         "a new line &amp; more"},
        {{460, 410, 420, 150},
         {.font = Font::NARROW, .size = 44 * k, .align = Align::Centre, .letterSpacing = -0.9 * k},
         "Bartholomäus Featherstonehaugh"},
        {{20, 580, 420, 80},
         {.font = Font::FIGURES, .size = 62 * k, .colour = 0xFFEB00, .align = Align::Centre},
         "12,480"},
        {{460, 580, 420, 80}, {.font = Font::BUTTONS, .size = 52 * k, .align = Align::Centre}, "With shadow"}};
    for (const auto& sample : samples) {
        // A copy, because the samples are const and the style still lacks its size.
        TextStyle style = sample.style;
        style.width = sample.box.width * k;
        style.height = sample.box.height * k;
        // A thin frame round the text's box makes alignment, wrapping and shrinking visible.
        const auto box = std::make_shared<BorderBox>(Size{style.width, style.height}, std::nullopt,
                                                     BorderBox::Border{1, {0x8FC1FF, 0.4}});
        const auto field = TextField::make(style, sample.text);
        // The frame is added first and so lies beneath the text.
        for (const NodePtr& node : {NodePtr(box), NodePtr(field)}) {
            // Rounded alike for both, so frame and text share a corner: with k at 0.75 the place
            // 20, 70 becomes 15, 53.
            node->setPosition({std::round(sample.box.x * k), std::round(sample.box.y * k)});
            area->add(node);
        }
        // Picks the last sample by its place: 580 is below 570, and 460 is right of 400. If that
        // box moves in the table, its shadow may be lost.
        if (sample.box.y > 570 && sample.box.x > 400) field->setFilter(Filter().shadow(6 * k, 90, 0, 0.7, 2 * k));
    }
}

void Lookbook::showFilters(const NodePtr& area) {
    const double k = _k;
    const struct {
        const char* name;
        Filter filter;
    } filters[] = {{"as drawn", {}},
                   {"brightness", Filter().brightness(0.3)},
                   {"contrast", Filter().contrast(0.6)},
                   {"saturation", Filter().saturation(-1)},
                   {"hue", Filter().hue(0.6)},
                   {"tint", Filter().tint(0x00A045)},
                   {"solid red", Filter().brightness(1).tint(0xFF0000)},
                   {"shadow", Filter().shadow(14 * k, 45, 0, 0.7, 4 * k)},
                   {"glow", Filter().glow(0xFFEA00, 1, 9 * k)},
                   {"blur", Filter().blur(5 * k)}};
    // The count is written out and must match the table above.
    for (int i = 0; i < 10; ++i) {
        const NodePtr coin = _art.make("obj_Credit");
        // Measured while the coin is still unplaced, since the art needn't begin at its own
        // origin.
        const Rect box = coin->boundsInParent();
        // Five columns, two rows: number 7 is in column 2 of row 1, at 94 + 336 = 430 and 180 +
        // 290 = 470.
        const Point middle{(94 + i % 5 * 168) * k, (180 + i / 5 * 290) * k};
        // Takes off the measured centre, so the visible coin is centred: bounds from -10 to 90
        // have their centre at 40, and a middle of 300 gives the place 260.
        coin->setPosition({middle.x - box.centre().x, middle.y - box.centre().y});
        coin->setFilter(filters[i].filter);
        area->add(coin);
        const auto label = TextField::make({.width = 168 * k, .height = 40 * k, .size = 26 * k, .align = Align::Centre},
                                           filters[i].name);
        // 84 is half the label's width, which centres it under the coin. The width equals the step
        // between columns, so neighbouring labels touch but don't overlap.
        label->setPosition({middle.x - 84 * k, middle.y + 84 * k});
        area->add(label);
    }
}

void Lookbook::showShapes(const NodePtr& area) {
    const double k = _k;
    // Multiplies the place by k but not the node: its size must already be scaled.
    const auto put = [&](const NodePtr& node, double x, double y) {
        node->setPosition({x * k, y * k});
        area->add(node);
    };
    put(std::make_shared<ColourBox>(Size{220 * k, 120 * k}, Painter::Corners{Colour{0xFF0000}, Colour{0xFFEA00},
                                                                             Colour{0x00A2FF}, Colour{0x00FF00, 0}}),
        20, 80);
    put(std::make_shared<BorderBox>(Size{220 * k, 120 * k}, std::nullopt, BorderBox::Border{8 * k, {0xFFCBFB}}), 270,
        80);
    // The light ends at the left and right edges, 110 from the centre. Above and below, the
    // picture stops at 60, about 0.55 of the way, so it is cut off there before it starts to fade.
    const RadialGradient sun{{110 * k, 60 * k}, 110 * k, {{0, {0xFFEA00}}, {0.6, {0xFF5E00}}, {1, {0xFF5E00, 0}}}};
    put(std::make_shared<Image>(Texture::of(draw(sun, static_cast<int>(220 * k), static_cast<int>(120 * k)))), 20, 230);

    const auto tile = [this] {
        const NodePtr made = _art.make("obj_tile1");
        // Goes through a copy of the children, because destroying one changes the list that is
        // being walked.
        for (const NodePtr& part : std::vector(made->children())) {
            if (part->name() == "tile_digit_8") part->setFilter(Filter().tint(0x004CE6));
            // Leaves the body and the 8 and removes the other parts, so that the tile shows one
            // digit.
            if (part->name() != "tile_digit_8" && part->name() != "stop_raster_tile_body") part->destroy();
        }
        return made;
    };
    const NodePtr clipped = tile();
    clipped->setClip(Rect{0, 0, 115 * k, 90 * k});
    put(clipped, 262, 230);
    const NodePtr turned = tile();
    turned->setRotation(10);
    // The same clip as on the upright tile, to compare how it behaves on a turned one.
    turned->setClip(Rect{0, 0, 115 * k, 90 * k});
    put(turned, 402, 226);

    for (const double width : {0.5, 0.86}) {
        const NodePtr button = _art.make("obj_Right_Button_Undo");
        // The icon goes, so that the stretched button face can be seen by itself.
        button->child("icon_enable")->destroy();
        button->child("button_enable")->setScaleX(width);
        button->child("button_enable")->setScaleY(0.7);
        // The width also chooses the place: 0.5 stands at 390, 0.86 below it at 535.
        put(button, 20, width < 0.6 ? 390 : 535);
    }
}

void Lookbook::showCurves(const NodePtr& area) {
    // In the order of Ease, as the loop turns the index into a curve: a value inserted there would
    // shift the names against the curves.
    const char* names[] = {"linear",    "sine in",      "sine out",  "sine in-out", "quad in",     "quad out",
                           "cubic out", "cubic in-out", "quint out", "back out",    "elastic out", "elastic in-out"};
    const double k = _k;
    for (int i = 0; i < 12; ++i) {
        std::vector<Boxes::Box> dots;
        // Both ends are included, which makes 61 dots from 0 to 1.
        for (int step = 0; step <= 60; ++step) {
            const double part = step / 60.0;
            // y grows downwards, so the curve rises from 70 to 10. A curve that overshoots goes
            // higher: 1.1 gives 4. Dots keep at least 2 in size; with k at 0.3 they would have
            // 1.2.
            dots.push_back({{part * 120 * k, (70 - 60 * eased(static_cast<Ease>(i), part)) * k, std::max(2.0, 4 * k),
                             std::max(2.0, 4 * k)},
                            {0x63DE7F}});
        }
        // Four columns, three rows: number 6 is in column 2 of row 1, at 20 + 280 = 300 and 110 +
        // 195 = 305.
        const double x = (20 + i % 4 * 140) * k, y = (110 + i / 4 * 195) * k;
        const auto curve = std::make_shared<Boxes>(std::move(dots));
        curve->setPosition({x, y});
        area->add(curve);
        const auto label =
            TextField::make({.width = 142 * k, .height = 32 * k, .size = 21 * k, .align = Align::Centre}, names[i]);
        label->setPosition({x - 10 * k, y + 92 * k});
        area->add(label);
    }
}

void Lookbook::showMotion(const NodePtr& area) {
    const double k = _k;
    // If the text can't be read, just the sparks are missing; the rest of the area still comes.
    if (const auto look = readParticles(SPARKS)) {
        // The 1 added keeps the picture from having no points at a very small k; 0.5 gives 33.
        const int size = static_cast<int>(64 * k) + 1;
        const RadialGradient dot{{size / 2.0, size / 2.0}, size / 2.0, {{0, {0xFFFFFF}}, {1, {0xFFFFFF, 0}}}};
        const auto sparks = std::make_shared<Emitter>(*look, Texture::of(draw(dot, size, size)));
        // Scales the emitter instead of each length in the look, which is passed on as it was
        // read.
        sparks->setScale(k);
        sparks->setPosition({220 * k, 330 * k});
        area->add(sparks);
        sparks->start();
    }
    const NodePtr coin = _art.make("obj_Credit");
    // The art is drawn at 2 * _k, so 0.3 leaves 0.6 * _k.
    coin->setScale(0.3);
    coin->setPosition({220 * k, 470 * k});
    area->add(coin);
    // A full turn at even speed ends as it began, so the repeats join without a jolt; another ease
    // would change the pace at each turn.
    tween(coin, 4).to({.rotation = 360}).ease(Ease::Linear).forEver();

    const auto button = std::make_shared<Button>(this, &Lookbook::onPress);
    button->setName("press me");
    const NodePtr art = _art.make("obj_Right_Button_Undo");
    art->setScale(0.66);
    button->add(art);
    button->setPosition({30 * k, 545 * k});
    area->add(button);

    const auto next = std::make_shared<Button>(this, &Lookbook::onNextPage);
    next->setName("next page");
    // Added before the text, to lie beneath it. Both are 200 by 90, so the centred word is in the
    // middle of the box.
    next->add(std::make_shared<BorderBox>(Size{200 * k, 90 * k}, Colour{0x7C4FEC},
                                          BorderBox::Border{4 * k, {0xFFFFFF, 0.4}}));
    next->add(TextField::make(
        {.width = 200 * k, .height = 90 * k, .font = Font::BUTTONS, .size = 34 * k, .align = Align::Centre}, "Pieces"));
    next->setPosition({215 * k, 70 * k});
    area->add(next);
}

// The new page goes onto the stage's root while this one stays where it is, and each press makes
// another.
void Lookbook::onNextPage() {
    stage().root()->add(std::make_shared<PiecesPage>());
}

}  // namespace tilvora
