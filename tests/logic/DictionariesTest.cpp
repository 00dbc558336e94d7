#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/Lang.h"
#include "framework/Languages.h"

namespace tilvora {
namespace {

using Texts = std::map<std::string, std::string>;

const std::string ASSETS = SOURCE_DIR "/assets/";

std::string contentOf(const std::string& path) {
    std::stringstream bytes;
    bytes << std::ifstream(ASSETS + path).rdbuf();
    return bytes.str();
}

Texts textsOf(std::string_view language) {
    Texts texts;
    const auto xml = parseXml(contentOf("myresources/dictionaries/" + std::string(language) + "/Dictionary.xml"));
    if (!xml) return texts;
    for (const Xml& expression : xml->children("expression")) {
        texts[expression.attribute("key")] = expression.rawText();
    }
    return texts;
}

/// What the game fills in or reads as markup, and the blanks that part a text from what it is joined with.
std::multiset<std::string> marksOf(const std::string& text) {
    static const std::regex MARK(R"(\[\w+\]|\{\*\w+\*\}|</?[A-Za-z]\w*>|\\n|\*|^ | $)");
    return {std::sregex_token_iterator(text.begin(), text.end(), MARK), std::sregex_token_iterator()};
}

/// The keys of the first that the second lacks.
std::string missing(const Texts& wanted, const Texts& texts) {
    std::string keys;
    for (const auto& [key, text] : wanted) {
        if (!texts.contains(key)) keys += key + ' ';
    }
    return keys;
}

TEST(DictionariesTest, AllLanguagesSayTheSameThings) {
    const Texts english = textsOf("en");
    ASSERT_GT(english.size(), 500u);
    for (const Language& language : LANGUAGES) {
        const Texts texts = textsOf(language.id);
        EXPECT_EQ(missing(english, texts), "") << "are missing in " << language.id;
        EXPECT_EQ(missing(texts, english), "") << "are only in " << language.id;
        for (const auto& [key, text] : texts) {
            EXPECT_FALSE(text.empty()) << language.id << ' ' << key;
            if (const auto found = english.find(key); found != english.end()) {
                EXPECT_EQ(marksOf(text), marksOf(found->second)) << language.id << ' ' << key;
            }
        }
    }
}

/// What else a new language needs, besides its row in Languages.h and its dictionary.
TEST(DictionariesTest, EveryLanguageIsOfferedAndDrawn) {
    for (const auto& folder : std::filesystem::directory_iterator(ASSETS + "myresources/dictionaries"))
        EXPECT_TRUE(isSpoken(folder.path().filename().string())) << folder.path() << " has no row in Languages.h";
    const std::string offers = contentOf("art/obj_Offers_Window.svg");
    for (const Language& language : LANGUAGES) {
        const std::string word = "extra_" + std::string(language.id);
        EXPECT_TRUE(contains(offers, '"' + word + '"')) << "obj_Offers_Window.svg has no text " << word;
    }
}

/// How many forms of a noun the game chooses between.
size_t formsIn(std::string_view language) {
    Lang::instance().setParams("", "", std::string(language), "1");
    std::set<std::string> forms;
    for (int number = 1; number <= 30; ++number)
        forms.insert(split(agreeing(std::to_string(number) + " {a|b|c|d}"), " ").back());
    return forms.size();
}

/// One form for one thing and one for more, and up to as many as the language has.
TEST(DictionariesTest, NounsHaveTheFormsOfTheirLanguage) {
    static const std::regex NOUN(R"(\{[^*}][^}]*\})"), FORMS(R"(\{[^{|]+(\|[^|]+)+\})");
    for (const Language& language : LANGUAGES) {
        const size_t most = formsIn(language.id);
        for (const auto& [key, text] : textsOf(language.id)) {
            for (std::sregex_iterator found(text.begin(), text.end(), NOUN), end; found != end; ++found) {
                const std::string noun = found->str();
                EXPECT_TRUE(std::regex_match(noun, FORMS) && split(noun, "|").size() <= most)
                    << language.id << ' ' << key << ": " << noun;
            }
        }
    }
    Singles::takeDown();
}

}  // namespace
}  // namespace tilvora
