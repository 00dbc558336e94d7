#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

#include "device/TextField.h"

namespace tilvora {

/// Words of the dictionary: a change of the language changes them and their font.
///
///     auto title = Label::over(art->child("titleLabelHolder"), {"UI_Social_Title"}, {.size = 90}, *art, 1260);
///     auto room = Label::make({.width = w, .size = 60 * k}, {"UI_FullRoom", {{"[room]", name, "COLOR='#FFFF00'"}}});
class Label : public TextField {
public:
    /// What stands in the dictionary's text in place of a value: a text as it is written, or a number as the language
    /// writes it. `look` are the attributes of a FONT tag around it.
    struct Value {
        std::string placeholder;
        std::variant<std::string, int64_t> shown;
        std::string look;
        bool operator==(const Value&) const = default;
    };
    /// A key without a text is shown itself, so plain words do too. Keys can stand among them:
    /// "UI_QuitAlertTitle<br>UI_QuitAlert".
    struct Words {
        std::string key;
        std::vector<Value> values;
        bool operator==(const Words&) const = default;
    };

    Label(const TextStyle& style, Words words);
    static std::shared_ptr<Label> make(const TextStyle& style, Words words) {
        return std::make_shared<Label>(style, std::move(words));
    }
    /// In the place of a `...LabelHolder` of the art, see `TextField::over`.
    static std::shared_ptr<Label> over(const NodePtr& holder, Words words, const TextStyle& style, const Node& art,
                                       double designHeight);

    void setWords(Words words);
    const Words& words() const { return _words; }

private:
    void write();

    Words _words;
    std::string _font;  // as ordered; the words of Korean and Japanese have another
};

/// What a player or a service wrote, as it is written.
Label::Words quoted(const std::string& text);
/// A number by itself.
Label::Words numberWords(int64_t number);
/// "20%"
Label::Words percentWords(int64_t number);

/// The soft shadow that white words on coloured glaze need.
void addShadow(TextField& field);
/// Neighbours get one size: the largest in which all of them fit their boxes.
void writeAlike(const std::vector<std::shared_ptr<Label>>& neighbours);

}  // namespace tilvora
