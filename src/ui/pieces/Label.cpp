#include "ui/pieces/Label.h"

#include <algorithm>
#include <cctype>

#include "base/TextTools.h"
#include "device/Markup.h"
#include "framework/Lang.h"

namespace tilvora {

namespace {

/// Each "UI_..." that the dictionary has becomes its text; all else stays.
std::string spoken(const std::string& key) {
    constexpr std::string_view START = "UI_";
    const auto isPart = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    std::string words;
    for (size_t at = 0; at < key.size();) {
        const size_t start = std::min(key.find(START, at), key.size());
        size_t end = start;
        while (end < key.size() && isPart(key[end])) ++end;
        words += key.substr(at, start - at);
        const std::string one = key.substr(start, end - start),
                          known = Lang::getExpressionByKey(one, Lang::LineBreaks::FromText);
        words += known == Lang::EMPTY ? one : known;
        at = end;
    }
    return words;
}

/// A name that is written from right to left turns only itself, not the words and figures beside it.
std::string isolated(std::string value) {
    const auto mayTurn = [](unsigned char first) { return first >= 0xD6; };  // from Hebrew on
    if (std::ranges::none_of(value, mayTurn)) return value;
    for (const char* mark : {"\u2066", "\u2067", "\u2068", "\u2069"}) value = replaceAll(value, mark, "");
    return "\u2068" + value + "\u2069";
}

bool isFigures(std::string_view text) {
    return text.find_first_not_of("+0123456789,.% ") == std::string_view::npos;
}

}  // namespace

Label::Label(const TextStyle& style, Words words) : TextField(style), _words(std::move(words)), _font(style.font) {
    Lang::instance().listen(Lang::DICTIONARY_READY, this, &Label::write);
    write();
}

std::shared_ptr<Label> Label::over(const NodePtr& holder, Words words, const TextStyle& style, const Node& art,
                                   double designHeight) {
    auto label = make(styleOver(*holder, style, art, designHeight), std::move(words));
    label->replace(holder);
    return label;
}

void Label::setWords(Words words) {
    _words = std::move(words);
    write();
}

void Label::write() {
    TextStyle style = this->style();
    std::string written = spoken(_words.key);
    const auto fillIn = [&](bool figures) {
        for (const Value& value : _words.values) {
            const auto* const text = std::get_if<std::string>(&value.shown);
            if ((!text || isFigures(*text)) != figures) continue;
            std::string shown = !text               ? inFigures(std::get<int64_t>(value.shown))
                                : style.readsMarkup ? isolated(escapeMarkup(*text))
                                                    : isolated(*text);
            if (style.readsMarkup && !value.look.empty()) shown = "<FONT " + value.look + ">" + shown + "</FONT>";
            written = replaceAll(written, value.placeholder, shown);
        }
    };
    fillIn(true);
    written = agreeing(written);  // nouns of the text; a player may be called "{a|b}"
    fillIn(false);
    style.font = isFigures(written) ? _font : fontFor(_font);
    setStyle(style);
    setText(written);
}

Label::Words quoted(const std::string& text) {
    return {"[text]", {{"[text]", text}}};
}

Label::Words numberWords(int64_t number) {
    return {"[number]", {{"[number]", number}}};
}

Label::Words percentWords(int64_t number) {
    return {"UI_Percent", {{"[percent]", number}}};
}

void addShadow(TextField& field) {
    const double size = field.shownSize();
    field.setFilter(Filter().shadow(0.07 * size, 90, 0, 0.5, 0.01 * size));
}

void writeAlike(const std::vector<std::shared_ptr<Label>>& neighbours) {
    double size = neighbours.front()->shownSize();
    for (const auto& label : neighbours) size = std::min(size, label->shownSize());
    for (const auto& label : neighbours) {
        TextStyle style = label->style();
        style.size = size;
        label->setStyle(style);
        if (label->filter().halo.alpha > 0) addShadow(*label);
    }
}

}  // namespace tilvora
