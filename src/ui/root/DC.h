#pragma once

#include <string>

#include "base/Errors.h"
#include "base/Events.h"
#include "logic/interface/UiRoot.h"
#include "ui/assets/RoomContext.h"

namespace tilvora {

class Xml;

/// The root of the interface: the only thing of it that the logic knows. It binds the views to the models, takes the
/// configuration over, and gives every room its theme. A game's own root adds the screens.
class DC : public Owner, public EventSource, public UiRoot {
public:
    /// Made when the texts are there.
    DC();
    ~DC() override;

    /// Called when the views stand.
    void init();
    /// Called when the configuration has come. Within this call it sends ResourceEvent::UI_ADD_TO_STAGE_READY.
    void initConfig();

    void initParams(const RoomContext& room);
    void setRoomTheme(const Xml& theme, int themeId = -1);
    /// Another theme for the present room, by its number at the community service.
    void replaceTheme(int themeId) override;
    void playSound(const std::string& key) override;

    void initGameDMT(GeneralViewEvent::Navigation& request) override;
    void prepareDMTOnOpenSession() override;
    void resetUI() override;
    void showRoom(bool isShown) override;

protected:
    // The screens. What the game's own root does not say is not there.
    virtual void closeInitScreen() {}
    virtual void closeScreens() {}
    virtual void showGameScreen() {}
    /// The table gets the size that the player wants it to have now.
    virtual void fitTable() {}
    /// A game in the room that is shown may cost something else now.
    virtual void showPrice() {}

private:
    void onDictionary();
    void onAssetsDictionary();
    void onRoomReady();
    void loadAddionalAssets();
    void onSettings();
    void onUncaughtError(UncaughtError& error);
};

}  // namespace tilvora
