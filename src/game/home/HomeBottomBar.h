#pragma once

#include <vector>

#include "game/home/DailyBonus.h"
#include "game/home/HomeBar.h"

namespace tilvora {

/// The lower bar of home: gifts for friends on the left, the inbox on the right, the daily bonus between them.
class HomeBottomBar : public HomeBar {
public:
    static void drawArt(ArtPiece& art);
    HomeBottomBar(ArtPiece& art, DailyBonus& bonus);

    enum Button { Boosters, Lottery, Requests, Missions };
    void showAmount(Button button, int amount) { _badges.at(button).show(amount); }

    /// Lets sparks fly from behind the bar, when the daily bonus is collected.
    void sparkle();
    void setFriezeVisible(bool isVisible) { _frieze->setVisible(isVisible); }
    /// Copies of the three that lie beside the daily bonus; they fly when it is collected.
    std::vector<NodePtr> flyingCoins() const { return {part("anim_coin_1"), part("anim_coin_2"), part("anim_coin_3")}; }

private:
    void addGround(ArtPiece& art);
    void keepInboxOnly();
    void addBonus(DailyBonus& bonus);

    std::vector<Badge> _badges;
    NodePtr _frieze;
};

}  // namespace tilvora
