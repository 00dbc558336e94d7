#include "ui/pieces/Label.h"

#include "base/TextTools.h"
#include "device/Markup.h"
#include "framework/Lang.h"

namespace tilvora {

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
    style.font = fontFor(_font);
    setStyle(style);

    std::string written = tilvora::text(_words.key);
    if (written == Lang::EMPTY) written = _words.key;
    for (const Value& value : _words.values) {
        std::string shown = style.readsMarkup ? escapeMarkup(value.text) : value.text;
        if (style.readsMarkup && !value.look.empty()) shown = "<FONT " + value.look + ">" + shown + "</FONT>";
        written = replaceAll(written, value.placeholder, shown);
    }
    setText(written);
}

void addShadow(TextField& field) {
    const double size = field.style().size;
    field.setFilter(Filter().shadow(0.08 * size, 90, 0, 0.5, 0.03 * size));
}

}  // namespace tilvora
