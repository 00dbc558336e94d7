#pragma once

#include <vector>

#include "framework/records/CommunityUser.h"
#include "game/profile/GenericListWindow.h"
#include "logic/model/PlayerModelEvent.h"

namespace tilvora {

/// Who a player is and how they have played: the own profile, or that of somebody at the table, as it was when the
/// window opened. A profile that comes later fills the open window.
class ProfileWindow final : public GenericListWindow {
public:
    explicit ProfileWindow(const PlayerModelEvent::Info& info);

protected:
    std::vector<RowPtr> rows() override;

private:
    RowPtr playerRow() const;
    void onProfile();

    PlayerModelEvent::Info _info;
    CommunityUser _player;
};

}  // namespace tilvora
