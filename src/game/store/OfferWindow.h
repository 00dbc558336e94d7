#pragma once

#include <string>

#include "device/Button.h"
#include "framework/records/CommunityOffer.h"
#include "framework/records/MobileProduct.h"
#include "game/home/HomeOffer.h"
#include "game/store/OfferLook.h"
#include "logic/interface/StoreEvents.h"
#include "ui/pieces/Countdown.h"
#include "ui/pieces/Label.h"

namespace tilvora {

/// A package of coins on a picture of its occasion, perhaps for a limited time.
class OfferWindow final : public HomeOffer {
public:
    explicit OfferWindow(const GeneralModelEvent::OfferUpdate& offer);

    /// Another offer comes in its place: the home screen still has one.
    void giveWay();

protected:
    void build() override;
    void onNoArt() override;
    void onClosed() override;

private:
    /// Fractions of the picture's size; the size of the letters is one of the design.
    struct Line {
        double top = 0, height = 0, size = 0;
        const char* font = Font::BUTTONS;
        uint32_t colour = 0xFFFFFF;
        double left = 0, width = 1;
    };
    std::shared_ptr<Label> write(const Label::Words& words, const Line& line);
    /// They shrink in place of breaking into two lines.
    std::shared_ptr<Label> writeInOneLine(const Label::Words& words, const Line& line);
    void writeOnButton(const Label::Words& words, const Line& line);
    void addPicture();
    void writeCoins();
    void writeBundle();
    void writeBetterPackage();
    void addPieces();
    void addPercentage(Node& sticker);
    void addTimeLeft();
    void addTouches();

    void onBuy();
    void buy();
    void onPaid(const std::string& product);
    void onClose();
    void goOn();
    void onBoosters();

    CommunityOfferLine _line;  // what the service says of the package
    double _secondsLeft = 0;   // 0: it does not end
    MobileProduct _product;
    OfferLook _look;
    std::string _picture;  // its address, "" for the packaged one
    Size _size;
    double _unit = 1;
    std::shared_ptr<Button> _buy;
    std::shared_ptr<Countdown> _timeLeft;
    bool _isReplaced = false;
    const bool _isOverPrices;  // that the player was reading as it came
    double _shownAt = 0;       // on the game's clock
};

}  // namespace tilvora
