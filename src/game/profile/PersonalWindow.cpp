/*
 * Builds the player's own row for a list window and lets its button log in or out, which during a
 * running game goes through a question about quitting.
 */
#include "game/profile/PersonalWindow.h"

#include "base/Services.h"
#include "base/TextTools.h"
#include "game/layers/WindowsManager.h"
#include "game/screens/GeneralView.h"
#include "logic/model/ModelContainer.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

PersonalWindow::PersonalWindow(const std::string& name, const std::string& title, const Shape& shape)
    : ListWindow(name, title, {}, shape) {
    closeWindow();
}

// Closes by name, so a further window that must not stay open beside these has to be added to the
// list.
void PersonalWindow::closeWindow() {
    for (const char* name : {"settings", "profile"}) openPopups().close(name);
}

std::string PersonalWindow::keyOf(const std::string& name) {
    return "UI_Settings_" + toLower(name);
}

RowPtr PersonalWindow::selfRow(bool canLogOut) {
    const auto& self = models().game.account.selfUser;
    const bool isConnected = generalView().isFacebookSession();
    // Without a known player the row still appears, with an empty name and picture address.
    RowWords words = playerWords("avatar", self ? self->displayName : "", self ? self->avatarURL : "");
    if (!isConnected) words.colour = 0x6FA3C4;
    words.hasLine = !canLogOut;
    const Callback<> press(this, &PersonalWindow::onConnect);
    if (isConnected && canLogOut) return buttonRow(std::move(words), {"UI_Logout"}, press);
    if (isConnected || !services().socialNetwork->isAvailable()) return wordsRow(std::move(words));
    return connectRow(std::move(words), {"UI_F_Connect"}, press);
}

/// Closes the window first, so that its changes count for the player who is still logged in.
void PersonalWindow::onConnect() {
    close();
    // Bound to the general view and not to this window, which is already closed when the callback
    // runs.
    const Callback<> leave(&generalView(), &GeneralView::loginClicked, "fb_action");
    const bool isPlaying = models().table.isSelfInGame() && models().game.isGameProgressStatus();
    // Only a player who sits in a game in progress is asked. Someone who watches, or whose game is
    // not in progress, leaves at once.
    isPlaying ? WindowsManager::i().askToQuit(leave) : leave();
}

}  // namespace tilvora
