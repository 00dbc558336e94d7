#pragma once

#include <string>
#include <vector>

#include "ui/list/GenericRow.h"

namespace tilvora {

using RowPtr = std::shared_ptr<ListRow>;

/// Above the rows that it names.
RowPtr titleRow(const std::string& key, double height = 0.5);
/// Only words; with `words.press` they lead somewhere.
RowPtr wordsRow(RowWords words);
RowPtr valueRow(RowWords words, const std::string& value);
/// Pressed anywhere.
RowPtr tickRow(RowWords words, bool isOn, Callback<> press);
/// A few answers side by side, each pressed by its name.
struct Choice {
    std::string name;
    Label::Words words;
    bool isChosen = false;
    Callback<> press;
    bool operator==(const Choice&) const = default;
};
RowPtr choiceRow(RowWords words, std::vector<Choice> choices);
/// One of many answers, which stand elsewhere.
RowPtr dropDownRow(RowWords words, Label::Words chosen, Callback<> open);
RowPtr buttonRow(RowWords words, Label::Words onButton, Callback<> press);
/// Like buttonRow, with the loud button that leads to the social network.
RowPtr connectRow(RowWords words, Label::Words onButton, Callback<> press);
/// The star with a player's level.
RowPtr skillRow(RowWords words, int skill);

/// A player's picture and name.
RowWords playerWords(const std::string& name, const std::string& displayName, const std::string& avatarURL);

}  // namespace tilvora
