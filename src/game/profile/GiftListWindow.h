#pragma once

#include <vector>

#include "game/profile/GenericListWindow.h"

namespace tilvora {

/// A list of gifts that has no rows yet. Gifts from friends are in the `InboxWindow`.
class GiftListWindow final : public GenericListWindow {
public:
    GiftListWindow() : GenericListWindow("giftList", "UI_Inbox_CollectGifts", {}) {}

protected:
    std::vector<RowPtr> rows() override { return {}; }
};

}  // namespace tilvora
