#pragma once

#include "device/Button.h"
#include "ui/list/ListRow.h"

namespace tilvora {

/// What the service says to the button of a row.
enum class Answer { None, Awaited, Given };

/// Adds the button to the row: dim while the answer is awaited, and then a tick takes its place.
void addButton(ListRow& row, RowArt& art, const std::shared_ptr<Button>& button, Answer answer);

/// One part of a piece that holds several.
NodePtr partOf(RowArt& art, const std::string& alias, const std::string& part);

}  // namespace tilvora
