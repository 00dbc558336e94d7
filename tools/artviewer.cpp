#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/Loop.h"
#include "device/ArtGroup.h"
#include "device/Desktop.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/TextField.h"

// Shows a symbol of assets/art/ as the game would, with its named parts marked, in a window or as a PNG.

namespace tilvora {
namespace {

constexpr const char* USAGE =
    "artviewer NAME [--height 1440] [--width W] [--tint RRGGBB] [--part NAME] [--parts] [--png FILE]\n"
    "  --height  of the screen that it is drawn for\n"
    "  --width   of its parts that can stretch\n"
    "  --tint    as the client colours it\n"
    "  --part    shows only that part, however deep it lies\n"
    "  --parts   marks and lists all named parts";

struct Wish {
    std::string name, png, part, tint;
    double height = 1440, width = 0;
    bool showsParts = false;
};

Wish read(int count, char** words) {
    Wish wish;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--parts") {
            wish.showsParts = true;
        } else if (!word.starts_with("--")) {
            wish.name = word;
        } else if (++i == count) {
            return {};
        } else if (word == "--height") {
            wish.height = std::atof(words[i]);
        } else if (word == "--width") {
            wish.width = std::atof(words[i]);
        } else if (word == "--tint") {
            wish.tint = words[i];
        } else if (word == "--part") {
            wish.part = words[i];
        } else if (word == "--png") {
            wish.png = words[i];
        } else {
            return {};
        }
    }
    return wish;
}

/// The symbol as the wish has it; empty when there is none.
Symbol wished(const Wish& wish) {
    Symbol art = symbol(wish.name);
    if (!art) return art;
    art.scale(wish.height / 1440);
    for (const std::string& name : art.childNames()) {
        if (wish.width > 0 && art.child(name).canStretch()) art.child(name).setWidth(wish.width);
    }
    return art;
}

class Viewer : public Owner {
public:
    explicit Viewer(const Wish& wish) : _wish(wish) {
        _group.add(wished(wish), wish.name);
        _group.draw(this, &Viewer::onArt);
    }

private:
    void onArt(bool isReady) {
        if (!isReady) {
            std::fprintf(stderr, "%s cannot be drawn.\n", _wish.name.c_str());
            return loop().quit(1);
        }
        const NodePtr& root = stage().root();
        root->add(std::make_shared<ColourBox>(Size{stage().width(), stage().height()}, Colour{0x6E86B8}));
        NodePtr art = _group.make(_wish.name);
        root->add(art);
        if (!_wish.part.empty()) {
            const NodePtr part = stage().find(_wish.name + "/" + _wish.part);
            if (!part) {
                std::fprintf(stderr, "%s has no part %s.\n", _wish.name.c_str(), _wish.part.c_str());
                return loop().quit(1);
            }
            root->add(part);
            art->destroy();
            art = part;
        }
        const Rect box = art->stageBounds();
        art->setPosition({std::round(art->x() + (stage().width() - box.width) / 2 - box.x),
                          std::round(art->y() + (stage().height() - box.height) / 2 - box.y)});
        if (!_wish.tint.empty())
            art->setFilter(Filter().tint(static_cast<uint32_t>(std::strtoul(_wish.tint.c_str(), nullptr, 16)), 1));
        if (_wish.showsParts) mark(*art, 0);
        if (!_wish.png.empty()) loop().quit(writePng(stage().picture(), _wish.png) ? 0 : 1);
    }

    void mark(const Node& node, int depth) {
        const Rect box = node.stageBounds();
        if (!node.name().empty()) {
            std::printf("%*s%s  %g, %g  %g x %g\n", depth * 2, "", node.name().c_str(), box.x, box.y, box.width,
                        box.height);
            const Colour colour{depth % 2 == 0 ? 0xFF2020u : 0xFFE000u, 0.9};
            const auto frame =
                std::make_shared<BorderBox>(Size{box.width, box.height}, std::nullopt, BorderBox::Border{1, colour});
            frame->setPosition({box.x, box.y});
            stage().top()->add(frame);
            const auto name = TextField::make({.font = Font::LABELS, .size = 13, .colour = colour.rgb}, node.name());
            name->setPosition({box.x + 3, box.y + 2});
            stage().top()->add(name);
        }
        for (const NodePtr& child : node.children()) mark(*child, depth + 1);
    }

    Wish _wish;
    ArtGroup _group;
};

int run(const Wish& wish) {
    Size size;
    {
        const Platform platform;
        const Symbol art = wished(wish);
        if (!art) {
            std::fprintf(stderr, "There is no assets/art/%s.svg, or it cannot be read.\n", wish.name.c_str());
            return 1;
        }
        size = {art.width(), art.height()};
    }
    if (!wish.png.empty()) setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const auto withMargin = [](double length) { return static_cast<int>(length) + 40; };
    const Desktop desktop({}, {.title = wish.name,
                               .width = std::max(640, withMargin(size.width)),
                               .height = std::max(360, withMargin(size.height))});
    const Viewer viewer(wish);
    return loop().run();
}

}  // namespace
}  // namespace tilvora

int main(int count, char** words) {
    const tilvora::Wish wish = tilvora::read(count, words);
    if (wish.name.empty()) {
        std::puts(tilvora::USAGE);
        return 2;
    }
    try {
        return tilvora::run(wish);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
