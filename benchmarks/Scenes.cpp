/*
 * Draws one of three scenes without end, so that a tool outside can measure the process. The
 * desktop has to exist before a scene does, because the scenes reach for stage() while they are
 * being built. A loop then alternates a step of the scene with a drawing of the stage. Each scene
 * works out its positions or texts from the frame's number alone, so every run goes through the
 * same sequence.
 */
#include "benchmarks/Scenes.h"

#include <SDL.h>

#include <cmath>
#include <csignal>

#include "benchmarks/GameTable.h"
#include "device/Desktop.h"
#include "device/FlatPicture.h"
#include "device/Image.h"
#include "device/Symbols.h"
#include "device/TextField.h"
#include "game/board/TilesContainer.h"

namespace tilvora {

namespace {

/// The game's table, with one tile that goes round.
class Table {
public:
    void step(int frame) {
        const double angle = frame * 0.05;
        const double x = stage().width() / 2, y = stage().height() / 2;
        // Swings between 20 and 80 % of the width and between 25 and 75 % of the height; at 0.05
        // radians a frame, one round takes about 126 frames.
        _tile->setPosition({x * (1 + 0.6 * std::cos(angle)), y * (1 + 0.5 * std::sin(angle))});
    }

private:
    GameTable _game;
    // Members are initialised in the order of their declaration, so the game's table is there
    // before its tile is looked up.
    NodePtr _tile = TilesContainer::i().stock.find(tileOf(0, 13));
};

/// 2,000 sprites of 200 pictures, all of them moving.
class Sprites {
public:
    Sprites() {
        Symbol tile = symbol("obj_tile1");
        tile.scaleToHeight(88 * _k);
        const Bitmap picture = bitmapOf(tile);
        std::vector<Texture> pictures;
        for (int i = 0; i < 200; ++i) pictures.push_back(Texture::of(picture));
        for (size_t i = 0; i < 2000; ++i) {
            _sprites.push_back(std::make_shared<Image>(pictures[i % pictures.size()]));
            stage().root()->add(_sprites.back());
        }
    }
    void step(int frame) {
        for (size_t i = 0; i < _sprites.size(); ++i) {
            const int number = static_cast<int>(i);
            // The remainder is taken before scaling: at frame 0, sprite 100 stands at 3700 % 1200
            // = 100 and 6100 % 640 = 340. Only x depends on the frame.
            _sprites[i]->setPosition({(number * 37 + frame) % 1200 * _k, number * 61 % 640 * _k});
        }
    }

private:
    double _k = stage().width() / 1280;
    std::vector<NodePtr> _sprites;
};

/// 20 labels, each with another number in each frame.
class Labels {
public:
    Labels() {
        const double k = stage().width() / 1280;
        for (int i = 0; i < 20; ++i) {
            _labels.push_back(TextField::make({.size = 16 * k}));
            _labels.back()->setPosition({(40 + i % 5 * 200) * k, (40 + i / 5 * 60) * k});
            stage().root()->add(_labels.back());
        }
    }
    void step(int frame) {
        int number = frame * 7;
        for (const auto& label : _labels) {
            // Keeps to four digits, 1000 to 9999.
            label->setText("Score " + std::to_string(number % 9000 + 1000));
            number += 131;
        }
    }

private:
    std::vector<std::shared_ptr<TextField>> _labels;
};

template <class Scene>
[[noreturn]] void show() {
    Scene scene;
    // Without this, drawing could wait for the display's refresh.
    SDL_GL_SetSwapInterval(0);
    for (const int stop : {SIGINT, SIGTERM}) std::signal(stop, SIG_DFL);  // they would become events that nobody reads
    for (int frame = 0;; ++frame) {
        scene.step(frame);
        stage().drawNow();
    }
}

}  // namespace

int showScene(const std::string& name, int width) {
    const Desktop desktop({}, {.width = width, .height = width * 9 / 16});
    if (name == "table") show<Table>();
    if (name == "sprites") show<Sprites>();
    if (name == "text") show<Labels>();
    return 2;
}

}  // namespace tilvora
