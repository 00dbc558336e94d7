/*
 * Checks how text is broken into lines, shrunk, parsed from markup and drawn, by measuring layouts
 * and looking at the pixels of drawn pictures. Comparisons are relative where they can be, such as
 * one layout against the same at another scale, so that they don't depend on exact font metrics.
 * The text language is a setting outside the test's own variables that changes which font is
 * chosen; tests that set it end by returning to English.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <set>

#include "base/Files.h"
#include "base/Xml.h"
#include "device/Desktop.h"
#include "device/Markup.h"
#include "device/Shapes.h"
#include "device/TextField.h"
#include "device/text/Layout.h"

namespace tilvora {
namespace {

struct TextTest : testing::Test {
    ScriptedDesktop desktop;
};

TEST_F(TextTest, LinesBreakAlikeAndShrinkingFits) {
    const std::string text = "Lay sets of three or more tiles, or draw a tile from the pool";
    const TextStyle style{.width = 300, .size = 30};
    const Size once = measure(text, style);
    TextStyle twice = style;
    // Width and letters grow together, so the breaks stay where they were and the height doubles
    // too.
    twice.width *= 2;
    twice.size *= 2;
    EXPECT_NEAR(measure(text, twice).height, once.height * 2, 1);

    // The text starts far too large for these boxes: a low one, a narrow one and a flat one. The
    // lower limit on the shown size keeps a field from fitting by shrinking to nothing.
    for (const Size box : {Size{200, 40}, Size{80, 200}, Size{400, 20}}) {
        const auto field =
            TextField::make({.width = box.width, .height = box.height, .size = 90, .shrinks = true}, text);
        EXPECT_LE(field->textBounds().width, box.width + 0.1);
        EXPECT_LE(field->textBounds().height, box.height + 0.1);
        EXPECT_GT(field->shownSize(), 2);
    }
    const auto counter = TextField::make({.width = 200, .height = 40, .size = 30, .align = Align::Right}, "12,480");
    EXPECT_NEAR(counter->textBounds().right(), 200, 0.1);
}

TEST_F(TextTest, LinesEndBetweenWords) {
    const auto widthIn = [](double width, const std::string& text) {
        return measure(TextPlan{.runs = {{.text = text, .font = Font::SANS, .size = 30}}, .width = width}).width;
    };
    constexpr std::pair<const char*, const char*> CASES[] = {{"playing", " cards"},
                                                             {"친구들과", " 함께"},
                                                             {"友だちと", "遊ぶ"},
                                                             {"コインを", "もらう"},
                                                             {"ゲームです。", "お試し"}};
    for (const auto& [first, second] : CASES) {
        const std::string both = std::string(first) + second;
        // One pixel less than the whole line needs forces a break. The wider line must then be
        // exactly the first part, so a break inside a word, or a space counted at the line's end,
        // would show as another width.
        EXPECT_NEAR(widthIn(widthIn(1000, both) - 1, both), widthIn(1000, first), 0.1) << both;
    }
}

TEST_F(TextTest, ANumberStaysWithWhatItCounts) {
    const auto plan = [](const std::string& text, double width) {
        return TextPlan{.runs = {{.text = text, .font = Font::BOLD, .size = 30}}, .width = width};
    };
    const double together = measure(plan("Here are 30 coins", 1000)).width;
    // If the first four words are 200 wide, the limit is 260. A break between "30" and "coins"
    // would allow lines narrower than 200, so a result of at least 200 shows that the two stayed
    // together. The next line is the counterpart: without a number the words may part, and the
    // width falls below 240.
    EXPECT_GE(evenWidth(plan("Here are 30 coins and a gift!", 1.3 * together)), together);
    EXPECT_LT(evenWidth(plan("Here are a few coins and a gift!", 1.3 * together)), 1.2 * together);
}

TEST_F(TextTest, MarkupNeverFails) {
    // Expected runs are joined by a bar, and bold ones get a star. Tags match in either case, a
    // closing tag without its opening is dropped, and what can't be read as a tag or entity stays
    // as text. So "&amp" without its semicolon is kept, as are code zero and codes beyond
    // Unicode's last one.
    const struct {
        const char *text, *runs;
    } cases[] = {{"a<B>b</b>c", "a|b*|c"},
                 {"<font color=#FF0000 size='40'>x</FONT>y", "x|y"},
                 {"1 < 2 &lt; 3 &amp &#65;&nope;", "1 < 2 < 3 &amp A&nope;"},
                 {"</b>x<u>y", "x|y"},
                 {"<b><i>x</b>y</i>", "x*|y"},
                 {"a<br/>b<", "a\u2028b<"},
                 {"&#128512;&#0;&#99999999;", "\U0001F600&#0;&#99999999;"},
                 {"<", "<"},
                 {"", ""}};
    for (const auto& c : cases) {
        std::string shown;
        for (const TextRun& run : parseMarkup(c.text, {}))
            shown += (shown.empty() ? "" : "|") + run.text + (run.isBold ? "*" : "");
        EXPECT_EQ(shown, c.runs) << c.text;
    }
    // Attributes are read in capitals, with either kind of quote and with 0x in place of the hash.
    // The sum checks two of them at once: 20 + 65296.
    const TextRun look = parseMarkup("<FONT SIZE=\"20\" FACE='MyAnja' COLOR=\"0x00ff10\">x", {}).front();
    EXPECT_EQ(look.size + look.colour, 20 + 0x00ff10);
    EXPECT_EQ(parseMarkup(escapeMarkup("<b>&lt;"), {}).front().text, "<b>&lt;");
}

/// All words of a language, one after the other.
std::string wordsOf(const std::string& language) {
    std::string words;
    const auto dictionary = parseXml(*files().readApp("myresources/dictionaries/" + language + "/Dictionary.xml"));
    // The space after each entry gives the layout a place to break.
    for (const Xml& entry : dictionary->children("expression")) words += std::string(entry.text()) + ' ';
    return words;
}

/// The first and last row with something on it, in shares of the size.
std::pair<double, double> reachOf(const std::string& letter, const std::string& font) {
    constexpr double SIZE = 100;
    const TextPicture picture = draw({.runs = {{.text = letter, .font = font, .size = SIZE}}}, 1);
    const auto isInked = [&](int y) {
        for (int x = 0; x < picture.bitmap.width; ++x) {
            // The top byte is the opacity, so a pixel counts when it is more than half opaque;
            // fainter edges of a letter don't.
            if (picture.bitmap.at(x, y) >> 24 > 128) return true;
        }
        return false;
    };
    // The two searches stop at each other, so a picture without ink can't lead them outside it.
    int first = 0, last = picture.bitmap.height - 1;
    while (first < last && !isInked(first)) ++first;
    while (last > first && !isInked(last)) --last;
    // The lower edge lies one row past the last inked one. With the picture at 10 and ink in rows
    // 5 to 84, the size of 100 gives 0.15 and 0.95.
    return {(picture.place.y + first) / SIZE, (picture.place.y + last + 1) / SIZE};
}

TEST_F(TextTest, EveryLanguageHasItsLettersAndTheSameLinesAtEveryScale) {
    // Shows first that an empty picture means a missing letter; the search below rests on that.
    ASSERT_TRUE(draw({.runs = {{.text = "\U00013000"}}}, 1).bitmap.isEmpty())
        << "a letter without a font shows nothing";
    for (const char* language : {"en", "es", "de", "ko", "fr", "tr", "nl", "it", "pl", "pt", "ja"}) {
        setTextLanguage(language);
        const std::string font = fontFor(Font::BUTTONS), words = wordsOf(language);
        std::set<std::string> letters;
        for (size_t at = 0, end; at < words.size(); at = end) {
            // Bytes of the form 10xxxxxx continue a UTF-8 letter. "é" is C3 A9, so the end moves
            // on by two and the letter is kept whole.
            for (end = at + 1; end < words.size() && (words[end] & 0xC0) == 0x80;) ++end;
            letters.insert(words.substr(at, end - at));
        }
        std::string missing;
        for (const std::string& letter : letters) {
            // Blanks draw nothing even when the font has them. The comparison covers the space and
            // control characters, since longer letters begin with a larger byte.
            const bool isBlank = letter <= " " || letter == "\u00A0" || letter == "\u202F" || letter == "\u3000";
            if (!isBlank && draw({.runs = {{.text = letter, .font = font}}}, 1).bitmap.isEmpty()) missing += letter;
        }
        EXPECT_EQ(missing, "") << language;

        const double lines = measure(words, {.width = 600, .font = font, .size = 30}).height / 30;
        // Dividing by size and scale brings heights back to the same unit; half a letter size of
        // leeway is less than one extra line.
        for (const double scale : {0.4, 0.75, 2.0})
            EXPECT_NEAR(measure(words, {.width = 600 * scale, .font = font, .size = 30 * scale}).height / 30 / scale,
                        lines, 0.5)
                << language << " at " << scale;
    }
    setTextLanguage("en");
}

TEST_F(TextTest, NamesAreReadInTheLettersOfTheirLanguage) {
    for (const char* letter : {"र", "א", "ع", "ก", "Ж", "Ω", "龍", "한"})
        EXPECT_FALSE(draw({.runs = {{.text = letter, .font = Font::FIGURES}}}, 1).bitmap.isEmpty()) << letter;
    const TextPicture face = draw({.runs = {{.text = "\U0001F600", .font = Font::FIGURES, .size = 40}}}, 1);
    ASSERT_FALSE(face.bitmap.isEmpty());
    EXPECT_LT(face.bitmap.width, 60) << "as large as the text";
    // Yellow has much red, in the low byte, and little blue, in the third, so the emoji has kept
    // its own colours.
    const uint32_t cheek = face.bitmap.at(face.bitmap.width / 2, face.bitmap.height / 4);
    EXPECT_GT(cheek & 0xFF, (cheek >> 16 & 0xFF) + 50) << "yellow, not the colour of the text";
}

TEST_F(TextTest, CapitalsStandInTheMiddleOfTheLineInEveryFont) {
    for (const char* font : {Font::FIGURES, Font::REGULAR, Font::BUTTONS, Font::NARROW, Font::SANS, "MyAnja"}) {
        const auto [top, bottom] = reachOf("H", font);
        EXPECT_NEAR((top + bottom) / 2, measure("H", {.size = 1000}).height / 2000, 0.05) << font;
    }
}

TEST_F(TextTest, LanguageChoosesTheFormOfALetter) {
    const auto form = [](const char* language) {
        // The language travels in the plan here; the calls below change the general setting
        // instead.
        return draw({.runs = {{.text = "食", .font = Font::SANS}}, .language = language}, 1).bitmap.pixels;
    };
    EXPECT_NE(form("ja"), form("ko"));
    setTextLanguage("ja");
    EXPECT_EQ(fontFor(Font::BUTTONS), Font::SANS);
    setTextLanguage("en");
    EXPECT_EQ(fontFor(Font::BUTTONS), Font::BUTTONS);
}

TEST_F(TextTest, AFieldTakesThePlaceOfItsPlaceholder) {
    const auto art = std::make_shared<Node>();
    art->add(std::make_shared<ColourBox>(Size{300, 103.5}));
    const auto holder = std::make_shared<ColourBox>(Size{120, 40});
    holder->setName("txtCoins");
    holder->setPosition({10.5, 20.4});
    art->add(holder);
    art->add(std::make_shared<Node>());
    art->setScale(0);  // a window that has only begun to grow
    // The art is 103.5 high where 207 is given, so a size of 40 shows as 20. The art's own scale
    // of zero must not enter into this. The position is rounded to whole pixels, from 10.5 and
    // 20.4 to 11 and 20.
    const auto field = TextField::over(holder, "<B>5</B>", {.size = 40}, *art, 207);
    // The field comes last, after the empty node too, and not at the placeholder's place in the
    // order.
    EXPECT_EQ(art->children().back(), field);
    EXPECT_EQ(field->name(), "txtCoins");
    EXPECT_EQ(Point(field->x(), field->y()), Point(11, 20));
    EXPECT_EQ(field->bounds(*art).width, 120);
    EXPECT_EQ(field->shownSize(), 20);
    field->setWidth(60);
    EXPECT_EQ(field->boundsInParent(), (Rect{11, 20, 60, 40}));
    EXPECT_EQ(field->shownSize(), 20) << "the box is narrower, not the letters";
    EXPECT_FALSE(holder->isVisible() || field->isTouchable());
}

}  // namespace
}  // namespace tilvora
