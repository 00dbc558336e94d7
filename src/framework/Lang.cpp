#include "framework/Lang.h"

#include "base/Random.h"
#include "base/TextTools.h"
#include "base/Xml.h"

namespace tilvora {

void Lang::setParams(const std::string& resourcesDirectory, const std::string& applicationName,
                     const std::string& language, const std::string& version) {
    _language = language.empty() ? "en" : language;
    const std::string file = applicationName.empty() ? "Dictionary.xml" : "Dictionary_" + applicationName + ".xml";
    _address = resourcesDirectory + "/dictionaries/" + _language + "/" + file +
               "?version=" + (version.empty() ? toText(dice().whole(0, 100)) : version);
}

void Lang::loadDictionary() {
    _isOutdated = _isLoading;
    if (_isLoading) return;
    _isLoading = true;
    fetch(_address, this, &Lang::onLoaded);
}

void Lang::onLoaded(Fetched& fetched) {
    _isLoading = false;
    if (_isOutdated) return loadDictionary();
    const std::optional<Xml> dictionary = fetched.result == Fetched::Completed ? parseXml(fetched.bytes) : std::nullopt;
    if (dictionary) {
        for (const Xml& entry : dictionary->children()) _expressions[entry.attribute("key")] = entry.rawText();
    }
    send(DICTIONARY_READY);
}

std::string Lang::getExpressionByKey(const std::string& key, LineBreaks lineBreaks) {
    if (key.empty()) return EMPTY;
    const auto& expressions = instance()._expressions;
    const auto found = expressions.find(key);
    if (found == expressions.end()) return EMPTY;
    return lineBreaks == LineBreaks::FromText ? withLineBreaks(found->second) : found->second;
}

}  // namespace tilvora
