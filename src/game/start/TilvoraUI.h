/*
 * Declares the interface that the logic steers through its base class. Calls about the game's art
 * go straight on to one member, while the others are answered from the screens, the popups and the
 * splash.
 */
#pragma once

#include <memory>
#include <vector>

#include "device/Node.h"
#include "game/match/GameArt.h"
#include "game/requests/LogicRequests.h"
#include "ui/root/DC.h"

namespace tilvora {

// Names are enough for a reference and a pointer. The destructor is defined in the source file,
// where `Hints` is complete, as the unique_ptr needs.
class Hints;
class Splash;

/// This game's interface: its screens, and the splash over them while something is under way.
class TilvoraUI final : public DC {
public:
    explicit TilvoraUI(Splash& splash);
    ~TilvoraUI() override;

    bool isGameDMTReady() const override { return _art.isGameDMTReady(); }
    void removeGameDMT() override { _art.removeGameDMT(); }
    void initGameDMT(GeneralViewEvent::Navigation& request) override { _art.initGameDMT(request); }
    void handleFlashElements(Overlay overlay) override;
    bool isHomeFree() const override;
    bool isInboxOpen() const override;
    bool isReadingPrices() const override;

protected:
    void showGameScreen() override;
    void closeScreens() override;
    void closeInitScreen() override;
    void fitTable() override;
    void showPrice() override;

private:
    // Borrowed, so it must outlive this object.
    Splash& _splash;
    LogicRequests _requests;
    GameArt _art;
    std::unique_ptr<Hints> _hints;
    std::vector<NodePtr> _views;  // of the game screen
};

}  // namespace tilvora
