/*
 * Builds a bare home page from two pieces, a text field with the player's name and coins and a
 * button that leads to practice. The text is written once the page is built, and again whenever
 * the balance changes or the screen is shown anew.
 */
#include "game/start/PlainView.h"

#include "base/TextTools.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "framework/Lang.h"
#include "game/screens/GeneralView.h"
#include "logic/general/UiRoot.h"
#include "logic/model/ModelContainer.h"

namespace tilvora {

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
    // The page covers 0.25 to 0.65 of the height and the button begins at 0.55, so their boxes
    // overlap. The button is added later and lies on top.
    _page = TextField::make(page);
    _page->setPosition({0.1 * width, 0.25 * height});
    add(_page);
    const Size size{0.36 * height, 0.12 * height};
    const auto play = std::make_shared<Button>(this, &PlainView::onPlay);
    play->setName("play");
    play->add(std::make_shared<BorderBox>(size, Colour{0xF08C1E}, BorderBox::Border{0.006 * height, Colour{0xFFDCB5}}));
    play->add(TextField::make({.width = size.width,
                               .height = size.height,
                               .font = Font::BUTTONS,
                               .size = 0.05 * height,
                               .align = Align::Centre,
                               .shrinks = true},
                              text("UI_FullRoomPlay")));
    play->setPosition({(width - size.width) / 2, 0.55 * height});
    add(play);
    // Needs `_page`, so it comes after the field is made. The overlay is taken away last, when
    // there is something to see under it.
    showHome();
    models().game.listen(GameModelEvent::UPDATE_USER_BALANCE, this, &PlainView::onBalance);
    ui().handleFlashElements(Overlay::Hidden);
}

// Reads the account afresh at each call and keeps no copy. Without a logged-in user the first line
// stays empty and the coins keep their place on the second.
void PlainView::showHome() {
    const UserAccount& account = models().game.account;
    const std::string name = account.selfUser ? account.selfUser->displayName : "";
    _page->setText(name + "\n" + grouped(account.userBalance) + " " + text("UI_Offers_Coins"));
}

void PlainView::onPlay() {
    generalView().navigatorClicked("practice");
}

}  // namespace tilvora
