#pragma once

#include "ui/pieces/Label.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// Coins to be collected: the daily bonus, the welcome of a new player, the thanks for connecting a social account.
/// Only its OK collects; a window that is closed otherwise leaves the bonus where it is.
class BonusWindow final : public Popup {
public:
    enum Kind { Daily, Welcome, Connect };
    /// `connectAmount` is what a guest gets for connecting.
    BonusWindow(Kind kind, int amount, Callback<> collect, int connectAmount = CONNECT_AMOUNT);

    static constexpr int CONNECT_AMOUNT = 20;
    static constexpr int USUAL_AMOUNT = 18;  // where the service names none

protected:
    void build() override;
    void onClosed() override;

private:
    struct Line {
        double y = 0, height = 0;  // of the content's height
        TextStyle style;
    };
    std::shared_ptr<Label> write(const Label::Words& words, const Line& line);
    void addWords();
    void addConnect(double x);
    void addShare();
    void onOk();
    void onConnect();
    void onShare();

    Kind _kind;
    int _amount, _connectAmount;
    Callback<> _collect;
    NodePtr _tick;  // of the share box
};

}  // namespace tilvora
