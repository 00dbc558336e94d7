#pragma once

#include <optional>
#include <string>
#include <utility>

#include "base/Callback.h"
#include "ui/list/ListRow.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// What a row says at its left end.
struct RowWords {
    /// Its own in the list: rows are told apart by it where they read alike, and fingers find the row's control by it.
    std::string name;
    /// In the dictionary "*Zoom:*   a bigger table": the word between the stars stands out.
    Label::Words words;

    uint32_t colour = 0xFFFFFF;
    double height = 1;                       // beside the usual row of the window
    bool hasLine = true;                     // below it
    std::optional<std::string> avatar = {};  // a player's picture before the words; "" is the silhouette
    Callback<> press = {};                   // of the whole row
    bool operator==(const RowWords&) const = default;
};

void buildRow(ListRow& row, RowArt& art, const RowWords& words, const NodePtr& control);

/// A row of words and a control. The control is a plain struct that makes its node, so that a window needs no class for
/// its rows. The usual ones stand in Rows.h.
///
///     struct Star {
///         int level = 0;
///         bool operator==(const Star&) const = default;
///         NodePtr make(RowArt& art) const { return art.piece("skill"); }
///     };
///     rows.push_back(genericRow({"skill", {"UI_Settings_skill"}}, Star{14}));
template <class Control>
class GenericRow final : public RowOf<std::pair<RowWords, Control>> {
public:
    using RowOf<std::pair<RowWords, Control>>::RowOf;

    double share() const override { return this->data().first.height; }

protected:
    void init() override {
        const auto& [words, control] = this->data();
        buildRow(*this, *this->art(), words, control.make(*this->art()));
    }
};

template <class Control>
std::shared_ptr<ListRow> genericRow(RowWords words, Control control) {
    return std::make_shared<GenericRow<Control>>(std::pair(std::move(words), std::move(control)));
}

}  // namespace tilvora
