#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/Files.h"
#include "base/Loop.h"
#include "device/ArtGroup.h"
#include "device/Desktop.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"

// Shows a symbol of assets/art/ as the game would, with the boxes of its named parts, in a window or as a PNG.

namespace tilvora {
namespace {

struct Wish {
    std::string name, png;
    double height = 1440;  // of the screen that it is drawn for
    double width = 0;      // of the symbol, to see it stretched
    bool showsParts = false;
};

class Viewer : public Owner {
public:
    explicit Viewer(const Wish& wish) : _wish(wish) {
        Symbol art = symbol(wish.name);
        if (!art) return;
        const double k = wish.height / 1440;
        art.scale(k);
        if (wish.width > 0) {
            for (const std::string& name : art.childNames()) {
                if (art.child(name).canStretch()) art.child(name).setWidth(wish.width);
            }
        }
        _group.add(art, wish.name);
        _isFound = true;
        _group.draw(this, &Viewer::onArt);
    }
    bool isFound() const { return _isFound; }

private:
    void onArt(bool isReady) {
        if (!isReady) {
            std::fprintf(stderr, "%s cannot be drawn.\n", _wish.name.c_str());
            return loop().quit(1);
        }
        const NodePtr& root = stage().root();
        root->add(std::make_shared<Pad>(Size{stage().width(), stage().height()}, Colour{0x6E86B8}));
        const NodePtr art = _group.make(_wish.name);
        root->add(art);
        const Rect box = art->boundsInParent();
        art->setPosition({std::round((stage().width() - box.width) / 2 - box.x),
                          std::round((stage().height() - box.height) / 2 - box.y)});
        if (_wish.showsParts) mark(*art, 0);
        if (_wish.png.empty()) return;
        const bool isWritten = writePng(stage().picture(), _wish.png);
        loop().quit(isWritten ? 0 : 1);
    }

    void mark(const Node& node, int depth) {
        const Rect box = node.stageBounds();
        if (!node.name().empty()) {
            std::printf("%*s%s  %g, %g  %g x %g\n", depth * 2, "", node.name().c_str(), box.x, box.y, box.width,
                        box.height);
            const auto frame =
                std::make_shared<Frame>(Size{box.width, box.height}, std::nullopt, Frame::Border{1, {0xFF2020, 0.8}});
            frame->setPosition({box.x, box.y});
            stage().top()->add(frame);
        }
        for (const NodePtr& child : node.children()) mark(*child, depth + 1);
    }

    Wish _wish;
    ArtGroup _group;
    bool _isFound = false;
};

int run(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--parts") {
            wish.showsParts = true;
        } else if (word == "--height" && i + 1 < count) {
            wish.height = std::atof(words[++i]);
        } else if (word == "--width" && i + 1 < count) {
            wish.width = std::atof(words[++i]);
        } else if (word == "--png" && i + 1 < count) {
            wish.png = words[++i];
        } else {
            wish.name = word;
        }
    }
    if (wish.name.empty()) {
        std::puts(
            "artviewer NAME [--height 1440] [--width W] [--parts] [--png FILE]\n"
            "A symbol of assets/art/, drawn for a screen of that height; --width stretches its parts.");
        return 2;
    }
    if (!wish.png.empty()) setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Desktop desktop({}, {.title = wish.name, .width = 1280, .height = 720});
    Viewer viewer(wish);
    if (!viewer.isFound()) {
        std::fprintf(stderr, "There is no assets/art/%s.svg, or it cannot be read.\n", wish.name.c_str());
        return 1;
    }
    return loop().run();
}

}  // namespace
}  // namespace tilvora

int main(int count, char** words) {
    try {
        return tilvora::run(count, words);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
