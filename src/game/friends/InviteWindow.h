#pragma once

#include <string>

#include "game/home/HomeOffer.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// The player calls friends by whatever the device has for it, one way after the other, and usually gets coins for each
/// who joins.
class InviteWindow final : public HomeOffer {
public:
    InviteWindow();

    /// Whether this device has any way to reach friends.
    static bool canInvite();

protected:
    void build() override;

private:
    void write(const char* holder, const Label::Words& words, TextStyle style);
    void addWays();
    void onWay(const std::string& name);
};

}  // namespace tilvora
