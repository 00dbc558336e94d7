/*
 * Lets a row reach the list that holds it, for its number, the lent art and its own removal.
 */
#include "ui/list/ListRow.h"

#include "ui/list/List.h"

namespace tilvora {

int ListRow::index() const {
    if (!_list) return -1;
    const auto& rows = _list->rows();
    const auto isThis = [this](const auto& row) { return row.get() == this; };
    return static_cast<int>(std::ranges::find_if(rows, isThis) - rows.begin());
}

RowArt* ListRow::art() const {
    return _list ? _list->art() : nullptr;
}

void ListRow::put_v() {
    // The shared pointer made here keeps the row alive while the list lets go of it.
    if (_list) _list->removeMe(std::static_pointer_cast<ListRow>(shared_from_this()));
}

}  // namespace tilvora
