/*
 * Gives the settings, profile and gift windows their common base: the constructor closes whichever
 * of them is open, and `selfRow` builds the player's own row with the button that leads to
 * `onConnect`.
 */
#include "game/profile/GenericListWindow.h"

#include "base/Services.h"
#include "base/TextTools.h"
#include "game/windows/GeneralView.h"
#include "logic/model/ModelContainer.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

GenericListWindow::GenericListWindow(const std::string& name, const std::string& title, const Shape& shape)
    : ListWindow(name, title, {}, shape) {
    // Runs before the derived constructor's body, so an old settings window is closed before a new
    // one reads the settings.
    closeWindow();
}

void GenericListWindow::closeWindow() {
    for (const char* name : {"settings", "profile", "giftList"}) openPopups().close(name);
}

std::string GenericListWindow::keyOf(const std::string& name) {
    return "UI_Settings_" + toLower(name);
}

RowPtr GenericListWindow::selfRow(bool canLogOut) {
    const auto& self = models().game.account.selfUser;
    const bool isConnected = generalView().isFacebookSession();
    RowWords words = playerWords("avatar", self ? self->displayName : "", self ? self->avatarURL : "");
    if (!isConnected) words.colour = 0x6FA3C4;
    words.hasLine = !canLogOut;
    const Callback<> press(this, &GenericListWindow::onConnect);
    // Being connected decides first: then there is a logout button or plain words. Otherwise the
    // connect button needs an available network. Both buttons call `onConnect`.
    if (isConnected && canLogOut) return buttonRow(std::move(words), {"UI_Logout"}, press);
    if (isConnected || !services().socialNetwork->isAvailable()) return wordsRow(std::move(words));
    return connectRow(std::move(words), {"UI_F_Connect"}, press);
}

/// Closes the window first, so that its changes count for the player who is still logged in.
void GenericListWindow::onConnect() {
    close();
    generalView().connectClicked();
}

}  // namespace tilvora
