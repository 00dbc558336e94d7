#pragma once

#include <memory>

#include "device/Button.h"
#include "game/windows/Reward.h"
#include "ui/pieces/Label.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// Offers coins for a video, hands them over, and says when there are no more. It follows what becomes of the next
/// video as long as it is open.
class RewardWindow final : public Popup {
public:
    explicit RewardWindow(const Reward& reward);

protected:
    void build() override;
    void onClosed() override;

private:
    void onVideo();
    void show();
    void giveCoins();
    void onWatch();

    Reward _reward;
    std::shared_ptr<Label> _title, _words;
    std::shared_ptr<Button> _watch;
};

}  // namespace tilvora
