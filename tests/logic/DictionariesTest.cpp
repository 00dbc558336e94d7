#include <gtest/gtest.h>

#include <fstream>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "base/Xml.h"
#include "framework/Languages.h"

namespace tilvora {
namespace {

using Texts = std::map<std::string, std::string>;

Texts textsOf(std::string_view language) {
    std::ifstream file(SOURCE_DIR "/assets/myresources/dictionaries/" + std::string(language) + "/Dictionary.xml");
    std::stringstream bytes;
    bytes << file.rdbuf();
    Texts texts;
    const std::optional<Xml> xml = parseXml(bytes.str());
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

TEST(DictionariesTest, AllLanguagesSayTheSameThings) {
    const Texts english = textsOf("en");
    ASSERT_GT(english.size(), 500u);
    for (const Language& language : LANGUAGES) {
        const Texts texts = textsOf(language.id);
        EXPECT_EQ(texts.size(), english.size()) << language.id;
        for (const auto& [key, text] : english) {
            const auto found = texts.find(key);
            ASSERT_TRUE(found != texts.end()) << language.id << ' ' << key;
            EXPECT_FALSE(found->second.empty()) << language.id << ' ' << key;
            EXPECT_EQ(marksOf(found->second), marksOf(text)) << language.id << ' ' << key;
        }
    }
}

/// One form for one thing and one for more; Polish may have a third, for many.
TEST(DictionariesTest, NounsHaveTheFormsOfTheirLanguage) {
    static const std::regex FORMS(R"(\{[^*}][^}]*\})"), TWO(R"(\{[^{|]+\|[^|]+\})"),
        THREE(R"(\{[^{|]+(\|[^|]+){1,2}\})");
    for (const Language& language : LANGUAGES) {
        for (const auto& [key, text] : textsOf(language.id)) {
            for (std::sregex_iterator found(text.begin(), text.end(), FORMS), end; found != end; ++found) {
                EXPECT_TRUE(std::regex_match(found->str(), language.id == "pl" ? THREE : TWO))
                    << language.id << ' ' << key << ": " << found->str();
            }
        }
    }
}

}  // namespace
}  // namespace tilvora
