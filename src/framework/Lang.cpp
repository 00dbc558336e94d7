/*
 * Loads the dictionary of the chosen language, answers texts by their keys, and fits nouns,
 * figures and capitals to the language. `setParams` only sets the language and the addresses;
 * `loadDictionary` must follow. For a language other than English it reads the English file first,
 * unless that is there already, then the language's own, and ends with DICTIONARY_READY. The texts
 * in use are replaced only when the new file gave some.
 */
#include "framework/Lang.h"

#include <algorithm>

#include "base/Random.h"
#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/Languages.h"

namespace tilvora {

namespace {

/// The one of a noun's forms, "coin|coins", that stands beside the number: for one thing, for some, for many.
std::string formFor(const std::string& number, std::string_view forms) {
    const std::string& language = Lang::instance().lang();
    const bool isOne = number == "1" || (number == "0" && language == "fr");
    const bool isTeen = number.size() > 1 && number[number.size() - 2] == '1';
    // In Polish a number that ends in 2 to 4 takes the second form, such as 22, but not 12; 5, 12
    // and 21 take the third.
    const bool isMany = language == "pl" && !number.empty() && (isTeen || number.back() < '2' || number.back() > '4');
    const std::vector<std::string> all = split(forms, "|");
    // A noun with too few forms gives its last one: "coin|coins" has no third, so 5 in Polish
    // takes "coins".
    return all[std::min<size_t>(isOne ? 0 : isMany ? 2 : 1, all.size() - 1)];
}

bool isDigit(char letter) {
    return letter >= '0' && letter <= '9';
}

}  // namespace

void Lang::setParams(const std::string& resourcesDirectory, const std::string& applicationName,
                     const std::string& language, const std::string& version) {
    _language = language.empty() ? "en" : language;
    const std::string file = applicationName.empty() ? "Dictionary.xml" : "Dictionary_" + applicationName + ".xml";
    // Built once for both addresses, so that a random version is the same in both.
    const std::string end = "/" + file + "?version=" + (version.empty() ? toText(dice().whole(0, 100)) : version);
    _address = resourcesDirectory + "/dictionaries/" + _language + end;
    _englishAddress = resourcesDirectory + "/dictionaries/en" + end;
}

void Lang::loadDictionary() {
    // A call during a load starts no second one but marks the running one as outdated; `onLoaded`
    // then drops its result and loads anew from the latest address.
    _isOutdated = _isLoading;
    if (_isLoading) return;
    _isLoading = true;
    if (_language != "en" && _english.empty()) return fetch(_englishAddress, this, &Lang::onEnglish);
    fetch(_address, this, &Lang::onLoaded);
}

void Lang::onEnglish(Fetched& fetched) {
    _english = readDictionary(fetched);
    fetch(_address, this, &Lang::onLoaded);
}

void Lang::onLoaded(Fetched& fetched) {
    // Cleared first, or the `loadDictionary` below would only mark the load as outdated again and
    // nothing would start.
    _isLoading = false;
    if (_isOutdated) return loadDictionary();
    if (std::map<std::string, std::string> texts = readDictionary(fetched); !texts.empty()) {
        _expressions = std::move(texts);
        // `insert` leaves a key alone that is there already, so English fills only the gaps.
        if (_language != "en") _expressions.insert(_english.begin(), _english.end());
    }
    send(DICTIONARY_READY);
}

std::map<std::string, std::string> readDictionary(const Fetched& file) {
    std::map<std::string, std::string> expressions;
    const std::optional<Xml> dictionary = parseXml(file.bytes);
    if (!dictionary) return expressions;
    for (const Xml& entry : dictionary->children()) expressions[entry.attribute("key")] = entry.rawText();
    return expressions;
}

std::string Lang::getExpressionByKey(const std::string& key, LineBreaks lineBreaks) {
    if (key.empty()) return EMPTY;
    for (const auto* texts : {&instance()._expressions, &instance()._spare}) {
        if (const auto found = texts->find(key); found != texts->end())
            return lineBreaks == LineBreaks::FromText ? withLineBreaks(found->second) : found->second;
    }
    return EMPTY;
}

std::string agreeing(std::string_view words) {
    if (!contains(words, "|")) return std::string(words);
    std::string written, number;  // of "2,001" only the last three figures: they decide
    for (bool wasFigure = false; !words.empty();) {
        const char first = words[0];
        // A whole tag or brace is one part, so figures inside it do not count as the number; one
        // that is never closed passes as a single character.
        const size_t end = first == '<' ? words.find('>') : first == '{' ? words.find('}') : 0;
        const std::string_view part = words.substr(0, end == std::string_view::npos ? 1 : end + 1);
        words.remove_prefix(part.size());
        const bool isFigure = isDigit(first);
        // A new run of figures starts afresh, and the end of a sentence forgets the number. In
        // "2,001" the comma ends the "2" and "001" is left, which is not "1": in English the
        // second form.
        if ((isFigure && !wasFigure) || contains(".:!?", part)) number.clear();
        if (isFigure) number += first;
        wasFigure = isFigure;
        const bool hasForms = first == '{' && contains(part, "|");
        written += hasForms ? formFor(number, part.substr(1, part.size() - 2)) : part;
    }
    return written;
}

std::string inFigures(int64_t number) {
    const auto* const language = std::ranges::find(LANGUAGES, Lang::instance().lang(), &Language::id);
    return replaceAll(grouped(number), ",", language == LANGUAGES.end() ? "," : language->thousands);
}

std::string capitals(const std::string& words) {
    if (Lang::instance().lang() != "tr") return upperCase(words);
    // Done before `upperCase`, which is not told the language: "bir" becomes "bİr" and then "BİR".
    return upperCase(replaceAll(replaceAll(words, "i", "İ"), "ı", "I"));
}

}  // namespace tilvora
