/*
 * Loads small dictionaries from a temporary folder and checks the texts, the choice of language,
 * and the tools that fit nouns, figures and capitals to it. Loading is not finished when
 * loadDictionary() returns: the clock has to move on, and DICTIONARY_READY then raises the counter
 * ready. The language tools need only setParams(), so their tests load nothing. Languages are
 * chosen from the device, the stored values and a marker for the first start, which the table of
 * that test sets anew for each row.
 */
#include "framework/Lang.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "base/Clock.h"
#include "base/Device.h"
#include "base/Platform.h"
#include "base/Services.h"
#include "base/TextTools.h"
#include "framework/GeneralCachManager.h"
#include "framework/Languages.h"

namespace tilvora {
namespace {

/// A client whose packaged folder holds these dictionaries and no others.
struct LangTest : testing::Test, Owner {
    // The dictionaries hold the odd cases on purpose: a key given twice, an empty text, an entry
    // without a key, markup in CDATA with blanks around it, and for "fr" a file that breaks off.
    LangTest() {
        write("en",
              R"(<d><e key="A">one</e><e key="A">two\nlines</e><e key="B"/><e>no key</e><e key="C">only here</e></d>)");
        write("de", R"(<d><e key="A"><![CDATA[ <B>zwei</B> ]]></e></d>)");
        write("fr", "<d><e key=\"A\">deux");
        Lang::instance().listen(Lang::DICTIONARY_READY, this, &LangTest::onReady);
    }
    ~LangTest() override {
        // The singles end first, while the folder and the platform they may use are still there.
        Singles::takeDown();
        std::filesystem::remove_all(folder);
    }

    void write(const std::string& language, const std::string& xml) const {
        std::filesystem::create_directories(folder + "/texts/dictionaries/" + language);
        std::ofstream(folder + "/texts/dictionaries/" + language + "/Dictionary.xml") << xml;
    }
    void onReady() { ++ready; }
    void load(const std::string& language) const {
        Lang::instance().setParams("texts", "", language, "1");
        Lang::instance().loadDictionary();
        platform.clock().advance(1);
    }

    // Stands before platform, which is built from it: members are set up in the order of their
    // declaration. The process id keeps test programs running at the same time out of each other's
    // folder.
    const std::string folder = testing::TempDir() + "tilvora-lang-" + std::to_string(getpid());
    const ScriptedPlatform platform{{.appDirectory = folder}};
    int ready = 0;
};

TEST_F(LangTest, EveryKeyHasAnAnswer) {
    EXPECT_EQ(text("A"), "EMPTY");
    load("en");
    // The later entry for a key wins. Its backslash and n stay two characters unless line breaks
    // are asked for, as in the next check.
    EXPECT_EQ(text("A"), "two\\nlines");
    EXPECT_EQ(Lang::getExpressionByKey("A", Lang::LineBreaks::FromText), "two\nlines");
    // A known key with an empty text gives "", an unknown one "EMPTY". The entry without a key
    // does not answer to "" either, and case matters.
    EXPECT_EQ(text("B"), "");
    EXPECT_EQ(text(""), "EMPTY");
    EXPECT_EQ(text("a"), "EMPTY");
}

TEST_F(LangTest, WhatALanguageLacksIsEnglish) {
    write("de", R"(<d><e key="A">zwei</e><e key="C">nur hier</e></d>)");
    write("fr", R"(<d><e key="A">deux</e></d>)");
    load("de");
    EXPECT_EQ(text("A") + text("C"), "zweinur hier");
    load("fr");
    // C is English again and not the German "nur hier", so a language is laid over English and not
    // over the one before.
    EXPECT_EQ(text("A") + text("C"), "deuxonly here");
}

TEST_F(LangTest, AnUnreadableLanguageChangesNothing) {
    load("en");
    load("de");
    EXPECT_EQ(text("A") + text("C"), " <B>zwei</B> only here");
    for (const char* language : {"fr", "xx"}) {  // broken, missing: the texts stay, and nobody waits for ever
        load(language);
        EXPECT_EQ(text("A"), " <B>zwei</B> ") << language;
    }
    // One announcement for each of the four loads, the two failed ones included.
    EXPECT_EQ(ready, 4);
}

TEST_F(LangTest, TheLastChoiceCounts) {
    Lang::instance().setParams("texts", "", "en");
    // The clock does not move before the next choice, so this load is overtaken and must not
    // announce itself.
    Lang::instance().loadDictionary();
    load("de");
    EXPECT_EQ(text("A"), " <B>zwei</B> ");
    EXPECT_EQ(ready, 1);
}

TEST_F(LangTest, TheDeviceSpeaksUntilThePlayerChooses) {
    GeneralCachManager& cache = GeneralCachManager::instance();
    // On a first start the device wins over a stored language, and an unsupported one such as "sv"
    // falls back to English. Later the stored one counts, with "ko" as the exception. That row has
    // to stay last, because the check after the loop needs the device to be Korean still and
    // already changed over.
    const struct {
        const char* device;
        bool isFirstStart;
        const char *stored, *language, *labels;
    } cases[] = {
        {"de", true, "", "de", "de de_Match "},   {"sv", true, "", "en", "sv sv_NoMatch "},
        {"fr", true, "it", "fr", "fr fr_Match "}, {"fr", false, "it", "it", ""},
        {"fr", false, "rubbish", "en", ""},       {"ko", false, "it", "ko", ""},
    };
    for (const auto& c : cases) {
        // The row before has left its entries; a missing "wasAutoTried" is what makes a first
        // start.
        for (const char* key : {"lang", "wasAutoTried"}) cache.invalidate(key);
        if (*c.stored) cache.setValue(c.stored, "lang");
        if (!c.isFirstStart) cache.setValue(1, "wasAutoTried");
        device().language = c.device;
        platform.analytics().hits.clear();
        EXPECT_EQ(chooseLanguage(), c.language) << c.device << ' ' << c.stored;
        std::string labels;
        for (const Analytics::Hit& hit : platform.analytics().hits)
            labels += replaceFirst(hit.screen, "/_Logic_Lang_NoCach_Device_", "") + " ";
        EXPECT_EQ(labels, c.labels);
    }
    rememberLanguage("en");
    EXPECT_EQ(chooseLanguage(), "en") << "a device changes over to Korean only once";
}

TEST_F(LangTest, NounsAgreeWithTheirNumber) {
    const std::string coins = " {moneta|monety|monet}";
    // Separators belong to the number: "2,001" is not 1. Digits inside a tag do not count, and a
    // full stop cuts the number off from the noun after it. Polish takes the first form for
    // exactly 1 and the second for 22 or 1022, but the third for 12, 21 and 1001; with two forms
    // given, all but 1 take the second. Braces without a choice, or never closed, stay as they
    // are.
    const struct {
        std::string language, words, written;
    } cases[] = {
        {"en", "1 {coin|coins}, 21 {coin|coins}, 0 {coin|coins}", "1 coin, 21 coins, 0 coins"},
        {"en", "2,001 {coin|coins}", "2,001 coins"},
        {"de", "1.001 {Münze|Münzen}", "1.001 Münzen"},
        {"en", "<FONT SIZE='1'>+12</FONT> more {coin|coins}", "<FONT SIZE='1'>+12</FONT> more coins"},
        {"en", "Round 1. {Coin|Coins}: 5", "Round 1. Coins: 5"},
        {"en", "{*player*} <{a|b", "{*player*} <{a|b"},
        {"fr", "0 {pièce|pièces}", "0 pièce"},
        {"pl", "1" + coins + ", 3" + coins + ", 5" + coins, "1 moneta, 3 monety, 5 monet"},
        {"pl", "1\u202F022" + coins + ", 1\u202F001" + coins, "1\u202F022 monety, 1\u202F001 monet"},
        {"pl", "12" + coins + ", 21" + coins + ", 22" + coins, "12 monet, 21 monet, 22 monety"},
        {"pl", "do 1 {układu|układów}, do 5 {układu|układów}", "do 1 układu, do 5 układów"},
        {"ja", "1枚", "1枚"},
    };
    for (const auto& one : cases) {
        Lang::instance().setParams("texts", "", one.language);
        EXPECT_EQ(agreeing(one.words), one.written) << one.language;
    }
}

TEST_F(LangTest, NumbersHaveTheSignOfTheirLanguage) {
    const struct {
        const char *language, *written;
    } cases[] = {{"en", "-1,234,567 1,000 999"}, {"de", "-1.234.567 1.000 999"}, {"fr", "-1 234 567 1 000 999"}};
    for (const auto& one : cases) {
        Lang::instance().setParams("texts", "", one.language);
        // The narrow no-break space that French puts between groups becomes a plain blank, so that
        // the expected text can be read.
        EXPECT_EQ(replaceAll(inFigures(-1234567) + " " + inFigures(1000) + " " + inFigures(999), "\u202F", " "),
                  one.written);
    }
}

TEST_F(LangTest, TurkishHasCapitalsOfItsOwn) {
    EXPECT_EQ(capitals("bileti"), "BILETI");
    Lang::instance().setParams("texts", "", "tr");
    EXPECT_EQ(capitals("piyango bileti ısı"), "PİYANGO BİLETİ ISI");
}

}  // namespace
}  // namespace tilvora
