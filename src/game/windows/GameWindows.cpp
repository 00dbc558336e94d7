/*
 * Chooses the window for a message: makeWindow() marks whether it stands over the table, then
 * looks its name up among the makers and falls back to Window::make(). The windows defined here
 * let their base class build first, then move, restyle or add to what it has made, measured
 * against the ground sss_raster_rec or the body below the line. Two of them show tiles from the
 * stock of TilesContainer, and do without them if its art isn't ready when they are built.
 */
#include "game/windows/GameWindows.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "base/Loose.h"
#include "base/Time.h"
#include "device/Tween.h"
#include "framework/SizeManager.h"
#include "game/board/TilesContainer.h"
#include "game/windows/AlertWindow.h"
#include "game/windows/FriendsWindows.h"
#include "ui/popups/OpenPopups.h"

namespace tilvora {

namespace {

// Apart from the table of makers in makeWindow(): a name may be in both, like invalidSet, just
// here, like fullRoom, or just there, like purchaseNotCompleted.
constexpr std::string_view OVER_TABLE[] = {
    "WaitingForGameWindow", "staringGame",         "fullRoom",           "invalidSet",
    "invalidInitial",       "selfTimeOut",         "noCreditsWindow",    "onReshuffle",
    "joinTableAgeError",    "joinTableSkillError", "loadingRoom",        "autoModeOptions",
    "autoModeStop",         "infoWindow",          "invite_coming_soon", "roundTime"};

/// What a set is, shown by two of them.
class InvalidSetWindow final : public AlertWindow {
public:
    using AlertWindow::AlertWindow;

protected:
    void build() override {
        AlertWindow::build();
        // AlertWindow::build() has hidden the text, so its words go into the header instead.
        addHeader(text()->words());
        if (!TilesContainer::i().stock.art.isReady()) return;
        // tileOf() takes the colour, then the number: 1 to 4 in one colour, and a 7 in three
        // colours. Both captions are handed to writeAlike() together, once both exist.
        writeAlike({addExample({tileOf(1, 1), tileOf(1, 2), tileOf(1, 3), tileOf(1, 4)}, "UI_ExampleRun", 0),
                    addExample({tileOf(3, 7), tileOf(0, 7), tileOf(2, 7)}, "UI_ExampleGroup", 1)});
    }

private:
    /// Gives back its words.
    std::shared_ptr<Label> addExample(const std::vector<Tile>& tiles, const char* words, int row) {
        // The last tile's y, step and height are used for the caption after the loop, so there
        // must be at least one tile.
        const Rect box = body();
        const double k = SizeManager::i().design_appScale();
        double x = std::round(box.x + 8 * k), y = 0, step = 0, height = 0;
        for (const Tile& tile : tiles) {
            const auto sprite = TilesContainer::i().stock.makeTile(tile);
            height = sprite->tileSize().height;
            // What two rows of tiles leave free above the button is shared as one gap above, one
            // between and half a gap below. With 500 free and tiles 150 high the gap is 80: the
            // rows begin at 80 and 310, and 40 remain above the button.
            const double gap = (art()->child("btn_ok")->boundsInParent().y - box.y - 2 * height) / 2.5;
            y = std::round(box.y + gap + row * (height + gap));
            sprite->setTouchable(false);
            sprite->setPosition({x, y});
            art()->add(sprite);
            step = sprite->tileSize().width + std::round(10 * k);
            x += step;
        }
        // Counts four tiles for the group of three, too, so that both captions begin at the same
        // x.
        const double left = box.x + 4 * step + 45 * k;  // below each other
        const double above = 0.15 * height;             // and below the tiles, for two lines
        // 1.3 times as high as a tile and begun 0.15 above it, so its middle is level with the
        // tiles'.
        auto caption = Label::make({.width = box.right() - left,
                                    .height = height + 2 * above,
                                    .font = Font::REGULAR,
                                    .size = 68 * k,
                                    .shrinks = true},
                                   {words});
        caption->setPosition({std::round(left), std::round(y - above)});
        art()->add(caption);
        return caption;
    }
};

/// How many points a first meld needs.
class InvalidInitialWindow final : public AlertWindow {
public:
    using AlertWindow::AlertWindow;

protected:
    void build() override {
        AlertWindow::build();
        addHeader({"UI_WrongInitialTitle"});
        const Rect box = body();
        const double width = 0.8 * box.width, k = SizeManager::i().design_appScale();
        // For the figure alone, which stands out from the words around it: at k = 0.5 its size is
        // 40 and theirs 36.
        const std::string look = "SIZE='" + toText(80 * k) + "' COLOR='#FFFF66' FACE='MyMyriadProBold'";
        // A label of its own, made from the key of the hidden text. It takes the middle 80% of the
        // body's width, begins a tenth below its top and leaves a fifth free at the bottom.
        auto words = Label::make({.width = width,
                                  .height = 0.7 * box.height,
                                  .font = Font::REGULAR,
                                  .size = 72 * k,
                                  .colour = 0xFFDCB5,
                                  .align = Align::Centre,
                                  .shrinks = true,
                                  .readsMarkup = true},
                                 {text()->words().key, {{"30", "+30", look}}});
        words->setPosition({std::round(box.centre().x - width / 2), std::round(box.y + 0.1 * box.height)});
        art()->add(words);
    }
};

/// The jester weeps, and the words stand beside him.
class PurchaseNotCompletedWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        text()->setTouchable(false);  // two taps would close it unanswered
        const NodePtr jester = art()->child("quenla_cry");
        jester->setVisible(true);
        art()->child("alert_icon")->setVisible(false);
        art()->child("divider_line")->setVisible(false);
        const Rect beside = jester->boundsInParent();
        // A fifth of the jester's width keeps the words off him: if he is 200 wide and ends at
        // 300, the place is 340.
        writeBeside(beside.right() + 0.2 * beside.width);
    }
};

/// While others are awaited, runs come to lie below the words, tile by tile.
class WaitingForPlayersWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        if (!TilesContainer::i().stock.art.isReady()) return;
        // The words give up 38% of their height for the tiles. This comes before layNext(), which
        // lays them at the text's lower edge. Without the art the words keep their full height.
        text()->setHeight(std::round(0.62 * text()->height()));
        art()->add(_run = std::make_shared<Node>());
        _run->setTouchable(false);
        layNext();
    }

private:
    // One step a second, five to a run: steps 0 to 3 lay a tile each, step 4 clears them, and step
    // 5 begins the next run.
    void layNext() {
        constexpr int LENGTH = 4, COLOURS = 4;
        constexpr double PAUSE = 1;  // second; what moves all the time would cost the device too much
        const int place = _laid % (LENGTH + 1), run = _laid / (LENGTH + 1);
        ++_laid;
        // Set before the return below, or the first clearing would be the last step.
        time().after(PAUSE, this, &WaitingForPlayersWindow::layNext);
        if (place == LENGTH) return _run->clear();
        // Run 0 is 1 to 4 in colour 0, run 1 is 2 to 5 in colour 1. The first number goes up to
        // 10, so the highest is 13, and then starts again at 1.
        const auto tile = TilesContainer::i().stock.makeTile(tileOf(run % COLOURS, 1 + run % 10 + place));
        const Size size = tile->tileSize();
        // The offsets are -2, -1, 0 and 1 widths, which puts the middle of the full run below the
        // middle of the words.
        tile->setPosition({std::round(text()->boundsInParent().centre().x + (place - LENGTH / 2.0) * size.width),
                           std::round(text()->boundsInParent().bottom())});
        tile->setAlpha(0);
        tween(tile, 0.05).to({.alpha = 1});
        _run->add(tile);
    }

    NodePtr _run;
    // Counts the clearing steps as well as the tiles, so that place and run both follow from it.
    int _laid = 0;
};

/// The seconds until the game, large, above the words.
class StartingGameWindow final : public Window {
public:
    using Window::Window;

protected:
    void build() override {
        Window::build();
        text()->setTouchable(false);  // two taps, as on the table below, would take away the price and the way out
        const Rect ground = art()->child("sss_raster_rec")->boundsInParent();
        const double k = SizeManager::i().design_appScale(), height = std::round(0.3947 * ground.height);
        // With a ground 1000 high whose middle is at 500, the figures reach from 158 to 553, and
        // the words begin at 554.
        put(countdown(),
            {.width = std::round(0.2142 * ground.width), .height = height, .size = 200 * k, .colour = 0xFFF600},
            ground.centre().y - 0.342 * ground.height);
        // The words end clear above the button, whose edge they would touch in some languages.
        const double top = ground.centre().y + 0.0539 * ground.height;
        const double end = art()->child("btn_cancel")->boundsInParent().y - 0.04 * ground.height;
        put(text(),
            {.width = std::round(0.857 * ground.width),
             .height = std::round(end - top),
             .size = 100 * k,
             .vertical = Vertical::Top},
            top);
    }
    /// A player who has not joined sees the same seconds in the results, which are silent.
    bool isHeard() const override { return isVisible() || openPopups().isOpen("resultsWindow"); }

private:
    void put(const std::shared_ptr<TextField>& field, const TextStyle& wanted, double top) {
        // Starts from the field's own style, so that whatever isn't set below, such as its font,
        // stays. The five values below are taken from wanted even where the caller left them out:
        // the words get the default colour of TextStyle.
        TextStyle style = field->style();
        style.width = wanted.width;
        style.height = wanted.height;
        style.size = wanted.size;
        style.colour = wanted.colour;
        style.vertical = wanted.vertical;
        field->setStyle(style);
        const double middle = art()->child("sss_raster_rec")->boundsInParent().centre().x;
        field->setPosition({std::round(middle - wanted.width / 2), std::round(top)});
    }
};

// Gives each kind a plain function of the same signature, so that its address fits into the table
// beside the makers for friends.
template <class Kind>
std::shared_ptr<Window> make(Message message) {
    return std::make_shared<Kind>(std::move(message));
}

}  // namespace

std::shared_ptr<Window> makeWindow(Message message) {
    // Built at the first call and kept. A name must match exactly, as it is spelled here.
    static const std::map<std::string_view, std::shared_ptr<Window> (*)(Message)> KINDS = {
        {"invalidSet", make<InvalidSetWindow>},
        {"invalidInitial", make<InvalidInitialWindow>},
        {"purchaseNotCompleted", make<PurchaseNotCompletedWindow>},
        {"WaitingForGameWindow", make<WaitingForPlayersWindow>},
        {"WaitingForGameWindowPWF", makeWaitingForFriends},
        {"friendIsOnlinePWF", makeFriendIsOnline},
        {"staringGame", make<StartingGameWindow>},
    };
    // Set before the message is moved on, so that special windows and plain ones both get it.
    // WaitingForGameWindowPWF isn't listed and gets false, unlike WaitingForGameWindow.
    message.isOverTable = std::ranges::find(OVER_TABLE, message.name) != std::end(OVER_TABLE);
    // Looked up while the message still has its name: below it is moved into the window.
    const auto kind = KINDS.find(message.name);
    return kind == KINDS.end() ? Window::make(std::move(message)) : kind->second(std::move(message));
}

}  // namespace tilvora
