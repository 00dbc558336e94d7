#pragma once

#include <vector>

#include "game/profile/GenericListWindow.h"

namespace tilvora {

/// The same frame for gifts, still without any. The inbox itself is an `InboxWindow`.
class GiftListWindow final : public GenericListWindow {
public:
    GiftListWindow() : GenericListWindow("giftList", "UI_Inbox_CollectGifts", {}) {}

protected:
    std::vector<RowPtr> rows() override { return {}; }
};

}  // namespace tilvora
