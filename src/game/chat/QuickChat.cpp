/*
 * Works out which faces and phrases a player is offered and what a phrase says. The offer is made
 * anew at each call from the catalogue's list and the stored counts, so a face counted by
 * countEmoji can move forward in the next one.
 */
#include "game/chat/QuickChat.h"

#include <algorithm>

#include "base/TextTools.h"
#include "base/Xml.h"
#include "framework/GeneralCachManager.h"
#include "framework/Lang.h"
#include "framework/RoomTypesManager.h"

namespace tilvora {

namespace {

constexpr const char* COUNTS = "popoular_emoji_arr";  // how often each face was sent, by name
constexpr int FIRST_WORD = 100;                       // entries below are faces
constexpr size_t FAVOURITES = 2;

Value::Record readCounts() {
    const Value& stored = GeneralCachManager::instance().getValueByKey(COUNTS);
    const auto* counts = stored.get<Value::Record>();
    // This is a copy, and an empty one when nothing is stored or the value isn't a record.
    return counts ? *counts : Value::Record();
}

void putFavouritesFirst(std::vector<std::string>& emoji) {
    std::vector<std::pair<double, std::string>> favourites;
    for (const auto& [name, count] : readCounts()) favourites.emplace_back(count.number().value_or(0), name);
    std::ranges::sort(favourites, std::greater());
    if (favourites.size() > FAVOURITES) favourites.resize(FAVOURITES);
    // Each name is put at the front, so the most frequent has to come last. With wink 5, cry 3 and
    // cool 1, cool is cut off, cry goes in first and wink before it.
    std::ranges::reverse(favourites);
    for (const auto& [count, name] : favourites) {
        std::erase(emoji, name);
        emoji.insert(emoji.begin(), name);
    }
}

}  // namespace

ChatOffer chatOffer() {
    std::vector<std::pair<int, std::string>> entries;
    // Keys are compared as numbers, so that 9 comes before 10.
    for (const auto& [key, name] : RoomTypesManager::instance()._emojiList) entries.emplace_back(toInt(key), name);
    std::ranges::stable_sort(entries, {}, &std::pair<int, std::string>::first);
    ChatOffer offer;
    // Key 99 is still a face, and 100 is the first phrase.
    for (const auto& [key, name] : entries) (key < FIRST_WORD ? offer.emoji : offer.words).push_back(name);
    putFavouritesFirst(offer.emoji);
    return offer;
}

void countEmoji(const std::string& name) {
    Value::Record counts = readCounts();
    // A face without a count starts from 0 and gets 1.
    counts[name] = static_cast<int64_t>(counts[name].number().value_or(0)) + 1;
    GeneralCachManager::instance().setValue(std::move(counts), COUNTS);
}

std::string phraseOf(const std::string& line) {
    // The program's own texts come first, then the catalogue's dictionary, whose keys end in the
    // language. If neither knows the line, its key is made readable: "word_good_luck" gives "good
    // luck".
    if (const std::string known = text("UI_chat_" + line); known != Lang::EMPTY) return known;
    const std::string key = line + "_" + Lang::instance().lang();
    const Xml phrases = RoomTypesManager::instance().roomTypesXML().child("mobile/emoji_dictionary/dictionary");
    for (const Xml& phrase : phrases.children()) {
        if (phrase.attribute("key") == key && !phrase.text().empty()) return phrase.text();
    }
    constexpr size_t LONGEST = 40;  // letters; a program that isn't ours may send a book
    return shortLine(replaceAll(line.substr(std::string_view("word_").size()), "_", " "), LONGEST);
}

}  // namespace tilvora
