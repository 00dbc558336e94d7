#include "game/start/PlainView.h"

#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Markup.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "framework/Lang.h"
#include "game/screens/GeneralView.h"
#include "game/screens/ScreenManager.h"
#include "logic/general/GeneralModel.h"
#include "logic/general/UiRoot.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

PlainView::PlainView() {
    setName("plain view");
    GeneralModel& general = GeneralModel::instance();
    general.listen(GeneralModelEvent::TYPE_SCREEN_UPDATE, this, &PlainView::onScreen);
    general.listen(GeneralModelEvent::TYPE_VERIFY_HOME_AVAILIBLE, this, &PlainView::onVerifyHome);
    general.listen(GeneralModelEvent::TYPE_VERIFY_INIT_AVAILIBLE, this, &PlainView::onVerifyInit);
    general.listen(GeneralModelEvent::TYPE_LANG_SELECTED, this, &PlainView::onLanguage);
    models().game.listen(GameModelEvent::UPDATE_USER_BALANCE, this, &PlainView::onBalance);
}

void PlainView::onStage() {
    const double width = stage().width(), height = stage().height();
    const Colour above{0x1B49A8}, below{0x0C2766};
    add(std::make_shared<ColourBox>(Size{width, height}, Painter::Corners{above, above, below, below}));
    const TextStyle page{.width = 0.8 * width,
                         .height = 0.4 * height,
                         .font = Font::BUTTONS,
                         .size = 0.07 * height,
                         .align = Align::Centre,
                         .shrinks = true};
    _page = TextField::make(page);
    _page->setPosition({0.1 * width, 0.25 * height});
    add(_page);
    const Size size{0.36 * height, 0.12 * height};
    _play = std::make_shared<Button>(this, &PlainView::onPlay);
    _play->setName("play");
    _play->add(
        std::make_shared<BorderBox>(size, Colour{0xF08C1E}, BorderBox::Border{0.006 * height, Colour{0xFFDCB5}}));
    _play->add(TextField::make({.width = size.width,
                                .height = size.height,
                                .font = Font::BUTTONS,
                                .size = 0.05 * height,
                                .align = Align::Centre,
                                .shrinks = true},
                               text("UI_FullRoomPlay")));
    _play->setPosition({(width - size.width) / 2, 0.55 * height});
    _play->setVisible(false);
    add(_play);
}

void PlainView::show(const GeneralModelEvent::ScreenUpdate& update) {
    ui().handleFlashElements(Overlay::Hidden);
    ScreenManager::i().updateScreen(update.screenName);
    const bool isChoice = update.screenName == "init" && update.state != 1;
    _play->setVisible(isChoice || update.screenName == ScreenState::SCREEN_HOME);
    if (isChoice) return _page->setText("");
    if (update.screenName == ScreenState::SCREEN_HOME) {
        showHome();
    } else {
        _page->setText(text("UI_PleaseWait") + "...");
    }
}

void PlainView::showHome() {
    const UserAccount& account = models().game.account;
    const std::string name = account.selfUser ? account.selfUser->displayName : "";
    _page->setText(name + "\n" + grouped(account.userBalance) + " " + text("UI_Offers_Coins"));
}

void PlainView::onPlay() {
    if (ScreenState::currentScreen() == ScreenState::SCREEN_HOME) return generalView().navigatorClicked("practice");
    _play->setVisible(false);
    _page->setText(text("UI_PleaseWait") + "...");
    generalView().send(GeneralViewEvent::TYPE_UI_LOGIN, {"guest_login"});
}

void PlainView::onBalance(GameModelEvent::Balance&) {
    if (ScreenState::currentScreen() == ScreenState::SCREEN_HOME) showHome();
}

void PlainView::onLanguage() {
    if (ScreenState::currentScreen() == ScreenState::SCREEN_HOME) showHome();
}

}  // namespace tilvora
