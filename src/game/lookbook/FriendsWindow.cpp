/*
 * Shows friends in a scaled window and marks those who get invited. The window owns the data: fill
 * hands _friends to the list, which shows them as FriendRow. A press goes from the row to the
 * window's onInvite with the row's index, which sets the flag and fills the list again, so that
 * the row comes back with a tick.
 */
#include "game/lookbook/FriendsWindow.h"

#include "framework/SizeManager.h"
#include "ui/pieces/ArtButton.h"
#include "ui/pieces/Label.h"
#include "ui/pieces/Placing.h"
#include "ui/pieces/RemotePicture.h"

namespace tilvora {

namespace {

// A row borrows its window, for the art and for the answer to a press, so the window has to
// outlive it.
class FriendRow : public RowOf<FriendsWindow::Friend> {
public:
    FriendRow(const FriendsWindow::Friend& data, FriendsWindow* window) : RowOf(data), _window(window) {}

protected:
    void init() override {
        const double k = SizeManager::i().design_appScale(), width = rowWidth(), middle = rowHeight() / 2;
        add(std::make_shared<ColourBox>(Size{width, rowHeight()}, Colour{0x193340}));
        // The line begins at 61 and is 93 shorter than the row, so it ends 32 before the right
        // edge, just where the button ends.
        put(std::make_shared<ColourBox>(Size{width - 93 * k, 3 * k}, Colour{0x2D5B72}), *this,
            {.left = 61 * k, .bottom = rowHeight()});
        const auto photo = std::make_shared<RemotePicture>(
            RemotePicture::Look{.size = {140 * k, 140 * k}, .corner = 24 * k}, _window->make("guest"));
        photo->load(data().photo);
        put(photo, *this, {.left = 61 * k, .middle = middle});
        put(TextField::make({.font = Font::FIGURES, .size = 68 * k, .colour = 0xFFA300}, data().name), *this,
            {.left = 225 * k, .middle = middle});
        const auto invite = std::make_shared<Button>(this, &FriendRow::onInvite);
        invite->setName("invite");
        invite->add(_window->make(data().isInvited ? "tick" : "invite"));
        put(invite, *this, {.right = width - 32 * k, .middle = middle});
    }

private:
    void onInvite() { _window->onInvite(index()); }

    FriendsWindow* _window;
};

}  // namespace

// The second name in each pair is the one that the rows pass to make: change both together.
FriendsWindow::FriendsWindow(std::vector<Friend> friends)
    : Popup("friends",
            {{"obj_Settings_Profile_Window", "window"},
             {"obj_Settings_Guest", "guest"},
             {"obj_Settings_CheckBox", "tick"},
             {"obj_Settings_Button_Connect", "invite", 0.53}},
            {.height = 0.97}),
      _friends(std::move(friends)) {}

void FriendsWindow::build() {
    // Kept in _k because fill needs it again after each invitation. Art 698.5 high gives 0.5,
    // which puts the title's centre at 450 and 65.
    const double k = _k = art()->height() / 1397;  // as high as it was drawn
    put(Label::make({.font = Font::FIGURES, .size = 120 * k}, {"Friends"}), *art(),
        {.centre = 900 * k, .middle = 130 * k});
    const auto close = makeTouchArea({150 * k, 150 * k}, {this, &FriendsWindow::close});
    close->setName("close");
    put(close, *art(), {.centre = 1671 * k, .middle = 130 * k});
    const int width = static_cast<int>(1704 * k), height = static_cast<int>(1108 * k);
    _list->setParams(width, height, width);
    put(_list, *art(), {.left = 48 * k, .top = 219 * k});
    fill();
}

void FriendsWindow::fill() {
    _list->show<FriendRow>(_friends, 177 * _k, this);
}

void FriendsWindow::onInvite(int index) {
    // The index isn't checked: it must be a place in _friends, whose order the rows share.
    _friends[static_cast<size_t>(index)].isInvited = true;
    fill();
}

}  // namespace tilvora
