/*
 * Shows the player's settings and hands them on together when the window closes. Ticks live in
 * `_switches` and turn times in `_chosen`; a tap changes these copies and refreshes the rows, and
 * `onClosed` collects them into one list for `updateSettings`. Language, design, consent and
 * privacy instead call their targets directly. Deleting the account closes the window first and
 * then asks.
 */
#include "game/profile/SettingsWindow.h"

#include <algorithm>

#include "base/App.h"
#include "framework/Build.h"
#include "framework/Lang.h"
#include "framework/Languages.h"
#include "framework/RoomTypesManager.h"
#include "framework/SizeManager.h"
#include "game/menus/GameMenus.h"
#include "game/windows/GeneralView.h"
#include "game/windows/WindowsManager.h"
#include "logic/model/ModelContainer.h"
#include "logic/store/AdvertsManager.h"

namespace tilvora {

namespace {

constexpr uint32_t LINK = 0x5BA8FF;

std::string languageName() {
    // A language that is not in the list is shown under the label of the first entry.
    const auto* const language = std::ranges::find(LANGUAGES, Lang::instance().lang(), &Language::id);
    return std::string(language == LANGUAGES.end() ? LANGUAGES.front().label : language->label);
}

}  // namespace

SettingsWindow::SettingsWindow() : GenericListWindow("settings", keyOf("settings"), {.row = 0.16}) {
    const PlayerSettings& settings = models().game.playerSettings;
    const SizeManager& sizes = SizeManager::i();
    // A switch's place here is the number that `onSwitch` gets, and its name serves both as
    // caption key and as the name of the setting handed on.
    _switches = {{"sound", settings.sound},
                 {"enable_turn_zoom", sizes.enalbeBigTableOnTurn, sizes.getDeviceSizeGroup() != "LARGE"},
                 {"vibrate", settings.vibrate}};
    if (AdvertsManager::instance().consent.isRelevant()) generalView().sendAnalytics("Inbox_ConsentRelevant");
    // Closing on exit runs the same path as closing by hand, so choices made just before the
    // program ends are not lost.
    app().listen(EXITING, this, &SettingsWindow::close);
}

TurnTimes SettingsWindow::turnTimes() const {
    const auto& self = models().game.account.selfUser;
    // Worked out on each call, so times that the service tells while the window is open still
    // show, until the first tap fixes `_chosen`.
    return _chosen ? *_chosen : self ? TurnTimes::of(self->playNowMinPref, self->playNowMaxPref) : TurnTimes();
}

std::vector<RowPtr> SettingsWindow::rows() {
    std::vector<Choice> times;
    for (const int seconds : TurnTimes::OFFERED) {
        const std::string figure = std::to_string(seconds);
        times.push_back(
            {figure, {figure + "s"}, turnTimes().accepts(seconds), {this, &SettingsWindow::onTurnTime, seconds}});
    }
    GeneralView& view = generalView();
    std::vector<RowPtr> all = {
        selfRow(true),
        titleRow(keyOf("General")),
        dropDownRow(line("language"), {languageName()}, {&view, &GeneralView::onOpenLangSelection}),
        choiceRow(line("round_time"), std::move(times)),
    };
    for (size_t i = 0; i < _switches.size(); ++i) {
        // The callback carries the index in `_switches`, not the row's position: without the zoom
        // row, "vibrate" still passes 2.
        if (_switches[i].isOffered)
            all.push_back(tickRow(line(_switches[i].name), _switches[i].isOn,
                                  {this, &SettingsWindow::onSwitch, static_cast<int>(i)}));
    }
    all.push_back(buttonRow(line("reset_game_design"), {"UI_Reset"}, {this, &SettingsWindow::resetDesign}));
    all.push_back(buttonRow(line("delete_account"), {keyOf("delete_account")}, {this, &SettingsWindow::onDelete}));
    all.push_back(valueRow(line("App_Version"), Build::appVersion()));
    // Takes a method of the view, so that the whole row acts as the link instead of a button in
    // it.
    const auto addLink = [&](const char* name, uint32_t colour, void (GeneralView::*open)()) {
        RowWords words = line(name);
        words.colour = colour;
        words.press = {&view, open};
        words.hasLine = false;
        all.push_back(wordsRow(std::move(words)));
    };
    if (AdvertsManager::instance().consent.isRelevant())
        addLink("change_consent", 0xFFFFFF, &GeneralView::openConsentForm);
    if (!RoomTypesManager::instance().mobile().privacyURL.empty())
        addLink("privacy", LINK, &GeneralView::openPrivacyPolicy);
    return all;
}

void SettingsWindow::onSwitch(int number) {
    // Changes the window's copy alone. The player's settings stay untouched until `onClosed`.
    bool& isOn = _switches[static_cast<size_t>(number)].isOn;
    isOn = !isOn;
    refresh();
}

void SettingsWindow::onTurnTime(int seconds) {
    // The first tap starts from the times on show, so the service's times are changed and not
    // replaced by an empty choice.
    _chosen = turnTimes().tapped(seconds);
    refresh();
}

void SettingsWindow::resetDesign() {
    GameMenus::i().design.resetAll();
    WindowsManager::i().showToast("design_isReset", {"UI_Settings_game_design_isReset"}, WindowsManager::Where::Screen);
}

void SettingsWindow::onClosed() {
    std::vector<Setting> chosen = {{"language", Lang::instance().lang()}};
    // Times that the service has told stay as they are, also where no room offers them.
    const auto& self = models().game.account.selfUser;
    const bool areKnown = self && self->playNowMinPref > 0 && self->playNowMaxPref > 0;
    // Both limits must be above 0 to count as known. With a minimum of 30 and a maximum of 0, the
    // times on show are handed on even if nobody touched them.
    if (_chosen || !areKnown) chosen.push_back({"round_time", turnTimes().text()});
    for (const Switch& each : _switches) {
        // A switch that was not on show is left out, so its value is not reported as the player's
        // choice.
        if (each.isOffered) chosen.push_back({each.name, each.isOn});
    }
    chosen.push_back({"App_Version", Build::appVersion()});
    generalView().updateSettings(chosen);
}

void SettingsWindow::onDelete() {
    // Closing comes first, so the settings are handed on before the account can be deleted.
    close();
    askForDeletion();
}

// Static, and its answer goes to the general view: the question needs no settings window, which is
// closed by the time it is answered.
void SettingsWindow::askForDeletion() {
    WindowsManager::i().setupGeneralWindow({.name = "delete_account_areSure",
                                            .words = {"UI_Settings_delete_account_areSure"},
                                            .ok = {{.key = "UI_Delete",
                                                    .answer = {&generalView(), &GeneralView::deleteAccountClicked},
                                                    .hasUsualColour = false,
                                                    .costs = true}},
                                            .cancel = {{.hasUsualColour = false}},
                                            .darkness = 0.8},
                                           WindowsManager::Where::Screen);
}

}  // namespace tilvora
