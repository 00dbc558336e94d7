/*
 * A small column of buttons that passes presses to the rack and shows what the rack allows.
 * onStage() builds it from top to bottom through add(), which keeps the next free height in _y.
 * After that, each TURN_BUTTONS event leads to show(), which reads the rack's state anew.
 */
#include "game/table/PlainPanel.h"

#include "device/Shapes.h"
#include "framework/Lang.h"
#include "framework/SizeManager.h"
#include "game/screens/GeneralView.h"

namespace tilvora {

std::shared_ptr<Button> PlainPanel::add(const std::string& name, const std::string& words, Callback<> press) {
    const Rect area = SizeManager::i().gameButtonsArea;
    // Six buttons fill the area: at a height of 600 each is 94 high, and with the gap of 6 the
    // next begins 100 lower.
    const Size size{area.width - 8, area.height / 6 - 6};
    auto button = std::make_shared<Button>(std::move(press));
    button->setName(name);
    button->setPosition({area.x + 4, area.y + _y});
    button->add(std::make_shared<BorderBox>(size, Colour{0x1B49A8}, BorderBox::Border{2, Colour{0x8FC1FF}}));
    button->add(TextField::make({.width = size.width,
                                 .height = size.height,
                                 .font = Font::BUTTONS,
                                 .size = 0.3 * size.height,
                                 .align = Align::Centre,
                                 .shrinks = true},
                                words));
    // Named in full because the add() of this class hides the one of Node.
    Node::add(button);
    _y += size.height + 6;
    return button;
}

void PlainPanel::onStage() {
    _submit = add("submit", text("UI_GetTile"), {&_rack, &Rack::submitClicked});
    // Relies on add() putting the words in last. Were another child added after them, the cast
    // would give null and show() would fail on it.
    _submitWords = std::dynamic_pointer_cast<TextField>(_submit->children().back());
    _undo = add("undo", "Undo", {&_rack, &Rack::undoButtonClicked});
    _putTiles = add("autoMeld", text("UI_PutTiles"), {&_rack, &Rack::putTilesClicked});
    add("sortNumber", "777", {&_rack, &Rack::sortRackByNumber});
    add("sortColor", "123", {&_rack, &Rack::sortRackByColor});
    add("home", text("UI_LeaveRoom"), {this, &PlainPanel::goHome});
    _rack.listen(TURN_BUTTONS, this, &PlainPanel::show);
    // The rack sends changes only, so the first look has to be set by hand.
    show();
}

void PlainPanel::show() {
    const TurnButtons& buttons = _rack.buttons();
    _submit->setLook(buttons.main == TurnButtons::Idle ? Button::Disabled : Button::Enabled);
    _submitWords->setText(text(buttons.main == TurnButtons::Done ? "UI_Done" : "UI_GetTile"));
    _undo->setLook(buttons.undo ? Button::Enabled : Button::Disabled);
    // Off and Ready have looks of their own; what remains is shown as Limited.
    // Rack::putTilesClicked() ignores Off, and tells the player when the turn's limit is used up.
    _putTiles->setLook(buttons.putTiles == TurnButtons::Off     ? Button::Disabled
                       : buttons.putTiles == TurnButtons::Ready ? Button::Enabled
                                                                : Button::Limited);
}

void PlainPanel::goHome() {
    generalView().navigatorClicked("home");
}

}  // namespace tilvora
