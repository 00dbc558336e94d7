#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/Events.h"
#include "base/Fetch.h"
#include "base/Single.h"

namespace tilvora {

/// The texts of the current language; one that it lacks is English.
///
///     Lang::getExpressionByKey("UI_LeaveRoom")
class Lang : public Owner, public EventSource, public Single<Lang> {
public:
    static constexpr const char* EMPTY = "EMPTY";  // the text of a key that has none
    /// A load has ended. When the file could not be read, the texts are those from before.
    static constexpr EventType<> DICTIONARY_READY{"DictionaryReady"};

    Lang() : Single("Lang") {}

    /// Says where the next load reads. The version becomes part of the address, so that no cache answers with an old
    /// copy.
    void setParams(const std::string& resourcesDirectory, const std::string& applicationName,
                   const std::string& language, const std::string& version = "");
    void loadDictionary();
    void replaceDictionary() { loadDictionary(); }

    /// Two letters, also while its texts are still on their way.
    const std::string& lang() const { return _language; }

    /// No dictionary could be read yet.
    bool isEmpty() const { return _expressions.empty(); }

    /// The text of a key for as long as no dictionary has one.
    void setSpare(const std::string& key, const std::string& words) { _spare[key] = words; }

    enum class LineBreaks { AsWritten, FromText };  // from text: the two characters `\n` become one
    static std::string getExpressionByKey(const std::string& key, LineBreaks lineBreaks = LineBreaks::AsWritten);

private:
    void onEnglish(Fetched& fetched);
    void onLoaded(Fetched& fetched);

    std::string _address, _englishAddress;
    bool _isLoading = false;
    bool _isOutdated = false;  // another language was chosen while this one was on its way
    std::string _language = "en";
    std::map<std::string, std::string> _expressions, _spare;
    std::map<std::string, std::string> _english;  // read for the first other language
};

/// A text of the current language.
inline std::string text(const std::string& key) {
    return Lang::getExpressionByKey(key);
}

/// The texts of one language by their keys, as its file has them; none when it could not be read.
std::map<std::string, std::string> readDictionary(const Fetched& file);

/// With each noun in the form that its number wants: "5 {coin|coins}" becomes "5 coins". The number is the last one
/// that stands before it in the sentence; without one it is the second form. Polish has a third one, for many. Labels
/// do it themselves.
std::string agreeing(std::string_view words);

/// 1234567 as the current language writes it: "1,234,567" or "1.234.567". In a label, the number itself is better: it
/// follows a change of the language.
std::string inFigures(int64_t number);

/// In capitals, as the current language writes them: in Turkish İ is the capital of i.
std::string capitals(const std::string& words);

}  // namespace tilvora
