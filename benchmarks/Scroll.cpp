/*
 * Measures the processor time of dragging a long list, drawn over a picture, a dark cover and a
 * window frame. The window builds all of that once and puts a finger down on the list; each scroll
 * moves this same finger, draws a frame and waits until the graphics library is done. The figure
 * first takes some steps that are not counted, then divides the processor time of the counted ones
 * by their number.
 */
#include <GLES3/gl3.h>

#include <cmath>
#include <ctime>

#include "benchmarks/Figure.h"
#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "device/FlatPicture.h"
#include "device/Image.h"
#include "device/Shapes.h"
#include "device/Symbols.h"
#include "device/TextField.h"
#include "device/Touches.h"
#include "ui/list/List.h"

using namespace tilvora;

namespace {

struct Friend {
    std::string name, coins;
    bool operator==(const Friend&) const = default;
};

/// A ground, a photo, two texts and a button.
class FriendRow final : public RowOf<Friend> {
public:
    FriendRow(Friend data, Texture photo, Texture button)
        : RowOf(std::move(data)), _photo(std::move(photo)), _button(std::move(button)) {}

protected:
    // Reads the row's size, so setRow has to come first.
    void init() override {
        const double height = rowHeight();
        // One unit less than the row, which leaves a thin gap before the next one.
        add(std::make_shared<ColourBox>(Size{rowWidth(), height - 1}, Colour{0x193340}));
        put(std::make_shared<Image>(_photo), 12);
        put(TextField::make({.font = Font::FIGURES, .size = 26}, data().name), 70);
        put(TextField::make({.font = Font::FIGURES, .size = 26, .colour = 0xFFA300}, data().coins), 420);
        put(std::make_shared<Image>(_button), rowWidth() - 140);
    }

private:
    void put(const NodePtr& node, double x) {
        // Centred in the height and rounded to a whole unit: a button of 40 in a row of 56 starts
        // at 8.
        node->setPosition({x, std::round((rowHeight() - node->height()) / 2)});
        add(node);
    }

    Texture _photo, _button;
};

Texture pictureOf(const char* name, double height) {
    return Texture::of(bitmapOf(symbol(name).scaleToHeight(height)));
}

/// A window with a hundred friends over a screen that is covered with darkness.
class Window {
public:
    Window() {
        const NodePtr& root = _desktop.stage->root();
        root->add(std::make_shared<Image>(pictureOf("worldImg2", 720)));
        root->add(std::make_shared<ColourBox>(Size{1280, 720}, Colour{0, 0.6}));
        const auto frame = std::make_shared<Image>(Texture::of(bitmapOf(symbol("window_mc").scaleToHeight(680))));
        frame->setPosition({std::round((1280 - frame->width()) / 2), 20});
        root->add(frame);

        // Made once and handed to all the rows, so that no row has to draw its symbols again.
        const Texture photo = pictureOf("avatar_girl_1", 44), button = pictureOf("obj_Right_Button_Undo", 40);
        std::vector<List::RowPtr> rows;
        for (int i = 0; i < 200; ++i) {
            const std::string number = std::to_string(i);
            rows.push_back(std::make_shared<FriendRow>(Friend{"Friend " + number, number + ",480"}, photo, button));
            rows.back()->setRow(900, 56);
        }
        _list->setParams(900, 520, 900);
        _list->generateList(rows);
        _list->setPosition({190, 80});
        root->add(_list);
        // The press comes after the list is on the stage and lands inside it: 640, 340, while the
        // list begins at 190, 80. The finger is not lifted, so every later move continues one
        // drag.
        touch().down(_finger);
    }

    void scroll(double distance) {
        // A positive distance moves the finger up. Over a whole measurement it travels 20 * 10 +
        // 300 * 11 = 3500 units, far less than the 11,200 of 200 rows of 56.
        _finger.y -= distance;
        touch().move(_finger);
        _desktop.stage->drawNow();
        glFinish();  // nobody shows the frame, so it would not be drawn at all
    }

private:
    // Declared first, so that it is made before the list and goes after it.
    Desktop _desktop{{}, hiddenWindow()};
    std::shared_ptr<List> _list = std::make_shared<List>();
    Point _finger{640, 340};
};

}  // namespace

/// What the processor spends on a step of a scrolling list, on all its threads.
FIGURE(scroll_ms, "ms") {
    constexpr int STEPS = 300;
    Window window;
    for (int i = 0; i < 20; ++i) window.scroll(10);
    const std::clock_t start = std::clock();
    for (int i = 0; i < STEPS; ++i) window.scroll(11);
    // std::clock counts processor time, not time that passes: 0.6 seconds of it over 300 steps are
    // 2 ms a step.
    return 1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / STEPS;
}
