/*
 * Gathers examples of windows under names and opens one on request. Three sources feed the
 * gallery: the two tables here and the examples in the rows of windowTable. Some examples call a
 * window's manager with made-up data, others send an event of the model and leave the opening to
 * whoever listens. openExhibit first asks obstacleTo, which weighs the name and the place where
 * the player is, and opens the example when no obstacle comes back.
 */
#include "game/lookbook/Gallery.h"

#include <algorithm>
#include <cstdio>

#include "framework/ScreenState.h"
#include "framework/protocol/Refusal.h"
#include "game/home/BonusWindow.h"
#include "game/match/GameEnd.h"
#include "game/profile/SettingsWindow.h"
#include "game/seats/Seats.h"
#include "game/table/AutoModePanel.h"
#include "game/tutorial/Tips.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/GameModelEvent.h"
#include "logic/model/ModelContainer.h"
#include "ui/assets/AssetsManager.h"

namespace tilvora {

namespace {

// A made-up result for up to four players, as there are four names. Their skills fall by 4 each:
// 21, 17, 13, 9. The robot is the fourth, so smaller games have none. The own skill is 14 before
// and after; an example that needs a new level changes skill_2.
GameModelEvent::Ended ended(size_t players) {
    GameModelEvent::Ended end{.skill_1 = 14, .rank_1 = 40, .skill_2 = 14, .rank_2 = 62, .selfPlace = 2};
    constexpr const char* NAMES[] = {"Kenji", "Marisol", "Maximilian Papadopoulos", "Oksana"};
    for (size_t i = 0; i < players; ++i)
        end.resultsArray.push_back({.displayName = NAMES[i], .skill = static_cast<int>(21 - 4 * i), .isRobot = i == 3});
    return end;
}

void showEnd(const GameModelEvent::Ended& end) {
    GameEnd::i().show(end);
}

WindowsManager& windows() {
    return WindowsManager::i();
}

/// What the running game says, or what points at things round its table.
const Exhibit AT_A_TABLE[] = {
    {"winner",
     [] {
         GameModelEvent::Ended end = ended(4);
         end.selfWin = end.isBoosterBonus = true;
         end.totalBonus = 2400;
         showEnd(end);
     }},
    {"winnerOfPractice",
     [] {
         GameModelEvent::Ended end = ended(2);
         end.selfWin = true;
         showEnd(end);
     }},
    {"results", [] { showEnd(ended(4)); }},
    {"resultsOfTwo", [] { showEnd(ended(2)); }},
    {"resultsNewLevel",
     [] {
         GameModelEvent::Ended end = ended(3);
         // Above the 14 of skill_1, so this result carries a rise by one level.
         end.skill_2 = 15;
         end.isPoolGotEmpty = true;
         showEnd(end);
     }},
    {"waiting", [] { windows().setupWaitingForGameWindow(2); }},
    {"starting",
     [] {
         // Set before the window is asked for, and left so afterwards: the example doesn't put the
         // former room back.
         AssetsManager::instance().room = {.roomId = "1", .roomCatID = 7};
         windows().setupStaringGameWindow(12);
     }},
    {"fullRoom", [] { windows().setupFullRoomWindow({"UI_FullRoomTitle", "UI_FullRoomPopupMessage"}); }},
    {"playOtherRoom", [] { windows().setupFullRoomWindow({"UI_PlayOtherRoomTitle", "UI_PlayOtherRoomMessage"}); }},
    {"invalidSet", [] { windows().setupInvalidSetWindow(WindowsManager::Wrong::Set); }},
    {"setsWithoutGap", [] { windows().setupInvalidSetWindow(WindowsManager::Wrong::Gap); }},
    {"invalidMove", [] { windows().setupInvalidSetWindow(WindowsManager::Wrong::Move); }},
    {"invalidInitial", [] { windows().setupInvalidInitialWindow(WindowsManager::LowMeld::Laid); }},
    {"poolRunsOut", [] { windows().showNotice("note", {"UI_PoolEmpty"}); }},
    {"tipToEnlarge", [] { Tips::i().show("enlarge"); }},
    {"multiDragTip", [] { Tips::i().show("drag"); }},
    {"tipOfDesign", [] { Tips::i().show("design"); }},
    {"tipOfGifts", [] { Tips::i().show("gifts"); }},
    {"tipInWords", [] { Tips::i().show("text"); }},
    {"waitingForFriends",
     [] {
         windows().setupGeneralWindow(
             {.name = "WaitingForGameWindowPWF", .cancel = {{.key = "UI_LeaveRoom"}}, .seconds = 180, .stays = true});
     }},
    {"quit", [] { models().game.updateQuitPopup(); }},
    {"idle", [] { models().game.send(GameModelEvent::IDLE_TIME_END); }},
    {"stillInGame",
     [] {
         // An event, not a call: a window comes up only if something listens for it.
         models().game.send(GameModelEvent::STILL_IN_GAME_POPUP, {.ignoreAction = "LEAVE_TABLE", .visibleTime = 60});
     }},
    {"playForMe", [] { AutoModePanel::i().showAutoModeOptions(); }},
    {"playAgain", [] { AutoModePanel::i().showStopPopup(); }},
    {"wrongAge", [] { models().game.send(GameModelEvent::JOIN_TABLE_POPUP, {.code = Refusal::WrongAge}); }},
    {"quickChat",
     [] {
         // Asked first, so a repeated opening leaves the open panel as it is.
         if (!Seats::i().chat.isPanelOpen()) Seats::i().chat.showChatPanel();
     }},
};

/// What no window table has: questions, and what opens only once in a life.
const Exhibit SCENES[] = {
    {"purchaseNotCompleted", [] { windows().setupPurchaseNotCompletedWindow(); }},
    {"deleteAccount", SettingsWindow::askForDeletion},
    {"lowSkill",
     [] { models().game.send(GameModelEvent::JOIN_TABLE_POPUP, {.code = Refusal::WrongSkill, .minSkill = 5}); }},
    {"welcomeBonus", [] { openPopups().open(std::make_shared<BonusWindow>(BonusWindow::Welcome, 250, Callback<>())); }},
};

// The two names written out here aren't in AT_A_TABLE. Another example that needs a table must be
// in that array or be added here, or else it is tried at home.
bool needsTable(std::string_view name) {
    return std::ranges::count(AT_A_TABLE, name, &Exhibit::name) > 0 || name == "infoWindow" ||
           name == "bigTableDraggingTip";
}

/// What keeps it from opening, and what helps; "" when nothing does.
std::string obstacleTo(std::string_view name) {
    // The unknown name comes first, because openExhibit relies on it: with no obstacle the name is
    // surely in the gallery.
    if (std::ranges::count(gallery(), name, &Exhibit::name) == 0) {
        std::string names;
        // Each name brings its own space in front, as in "There are: winner winnerOfPractice".
        for (const Exhibit& one : gallery()) names += " " + std::string(one.name);
        return "There are:" + names;
    }
    // Comes before the question about the table: in a game every known example may open, those of
    // home too.
    if (ScreenState::inGame()) return "";
    if (needsTable(name)) return "It opens at a table: press \"practice\" at home before";
    if (ScreenState::atHome()) return "";
    return "Nothing opens before home is shown. A new player comes there with --press btnOK,txtClose,btnOK";
}

}  // namespace

std::span<const Exhibit> gallery() {
    // Put together at the first call and kept from then on. The order is that of the sources:
    // table, scenes, window table.
    static const std::vector<Exhibit> EXHIBITS = [] {
        std::vector<Exhibit> all(std::begin(AT_A_TABLE), std::end(AT_A_TABLE));
        all.insert(all.end(), std::begin(SCENES), std::end(SCENES));
        // A row can bring several examples or none.
        for (const WindowRow& row : windowTable()) all.insert(all.end(), row.exhibits.begin(), row.exhibits.end());
        return all;
    }();
    // The span points into the static vector, which is const, so callers may keep it while the
    // program runs.
    return EXHIBITS;
}

bool openExhibit(std::string_view name) {
    const std::string obstacle = obstacleTo(name);
    if (obstacle.empty()) {
        // The search can't miss, as an unknown name is an obstacle. Of two examples with the same
        // name the first one opens.
        std::ranges::find(gallery(), name, &Exhibit::name)->open();
    } else {
        // Copied into a string because a string_view needn't end with the zero that %s looks for.
        std::fprintf(stderr, "No window \"%s\" here. %s\n", std::string(name).c_str(), obstacle.c_str());
    }
    return obstacle.empty();
}

}  // namespace tilvora
