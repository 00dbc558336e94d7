/*
 * Waits for the first screen, asks the page until it says that it is ready, and then joins the
 * two. From then on the page reaches the game through _wishes, which also holds what the player
 * permits. That is reported after a pause, so that the page's answers can still change it.
 */
#include "logic/page/ContainerManager.h"

#include "base/Loose.h"
#include "base/Services.h"
#include "base/Time.h"
#include "framework/Labels.h"
#include "logic/interface/AppEvents.h"
#include "logic/interface/GeneralModel.h"
#include "logic/manager/LogicManager.h"
#include "logic/page/ActivityManager.h"

namespace tilvora {

void ContainerManager::handshakeWithContainer(const Callback<>& logout) {
    if (!services().page->isAvailable()) return;
    _wishes.logout = logout;
    GeneralModel::instance().listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &ContainerManager::onUiLoaded);
    logic().listen(LogicManagerEvent::STATE_COMPLETE, this, &ContainerManager::onUiLoaded);  // a game was left open
}

void ContainerManager::onUiLoaded() {
    // Whichever event comes first takes both away, so that the asking starts once.
    GeneralModel::instance().unlisten(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &ContainerManager::onUiLoaded);
    logic().unlisten(LogicManagerEvent::STATE_COMPLETE, this, &ContainerManager::onUiLoaded);
    constexpr int MORE_TRIES = 140;
    askPage(MORE_TRIES);
}

// Each refusal hands one try less to the timer. At 0 it ends quietly, and no wish is ever offered.
void ContainerManager::askPage(int tries) {
    constexpr double PAUSE = 1;  // second
    if (services().page->call("isReady").isTrue()) return completeHandshake();
    if (tries > 0) time().restart(PAUSE, this, &ContainerManager::askPage, tries - 1);
}

void ContainerManager::completeHandshake() {
    // Offered before the page is told, so that it can call at once and finds every name.
    _wishes.offerAll();
    services().page->call("setSWFIsReady");
    ActivityManager& activity = ActivityManager::instance();
    activity.initParmas();
    _meeting.begin();
    constexpr double PLAYER_HAS_ANSWERED = 10;  // seconds
    if (activity.isPosting()) time().after(PLAYER_HAS_ANSWERED, this, &ContainerManager::reportPermissions);
}

void ContainerManager::reportPermissions() {
    // Bound by position: the names have to stand in the order of the fields of Permissions.
    const auto& [all, publish, friends] = _wishes.permissions();
    if (services().socialNetwork->isLoggedIn())
        track("Permission_All_" + toText(all) + "_Publish_" + toText(publish) + "_Friends_" + toText(friends));
}

}  // namespace tilvora
