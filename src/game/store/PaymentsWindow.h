#pragma once

#include <optional>
#include <vector>

#include "device/Gestures.h"
#include "logic/store/CoinStore.h"
#include "ui/pieces/Label.h"
#include "ui/popups/Popup.h"

namespace tilvora {

/// Packages of coins side by side. One that is touched leads into the platform's store, and the window stays until that
/// has been paid.
class PaymentsWindow final : public Popup {
public:
    explicit PaymentsWindow(CoinStore store);

protected:
    void drawArt(ArtPiece& art) override;
    void build() override;
    void onClosed() override;

private:
    struct Item {
        MobileProduct product;
        bool isFree = false;
        bool isDiscounted() const { return !isFree && product.percentage > 0; }
    };
    /// In units of the art, from the middle of its parent.
    struct Box {
        double x = 0, y = 0, width = 0, height = 0;
    };
    std::shared_ptr<Label> write(const Box& box, const Label::Words& words, TextStyle style, Node& parent);
    void addPiece(const NodePtr& piece, Point place, Node& parent);
    void addTitle();
    void addItem(const Item& item, int place, double x);
    void writeAmount(const Item& item, Node& parent);
    void addDiscount(const Item& item, int place, Node& parent);

    void openAnew();
    void onPackage(const std::string& id);
    void buy(const std::string& id);
    void onReward();
    void onDoubleTap(const Touch& touch);
    void leave();

    CoinStore _store;
    const double _width;  // of the window, in units of its design
    double _unit = 1;     // of the design, on the stage
    std::vector<std::shared_ptr<Label>> _prices, _labels;
    bool _isLeft = false;
    std::optional<Gesture> _doubleTap;
};

}  // namespace tilvora
