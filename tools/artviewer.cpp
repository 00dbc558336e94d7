/*
 * Draws one named symbol in a window or into a PNG file. The words of the command line become a
 * Wish; run() measures the symbol, chooses the size of the window and leaves the rest to Viewer.
 * Its drawing happens in a callback once the art group is ready, so the loop must run before
 * anything appears. A failure ends with a message and an exit code other than 0.
 */
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <stdexcept>
#include <string>
#include <vector>

#include "base/Loop.h"
#include "base/Loose.h"
#include "base/Switches.h"
#include "device/ArtGroup.h"
#include "device/Desktop.h"
#include "device/Picture.h"
#include "device/Shapes.h"
#include "device/Stage.h"
#include "device/TextField.h"

namespace tilvora {
namespace {

// The defaults change nothing: 1440 is the height at which the scale is 1, a width of 0 leaves the
// parts unstretched, and an empty png means a window.
struct Wish {
    std::string name, png, part, tint;
    double height = 1440, width = 0;
    bool showsParts = false;
};

constexpr Switch<Wish> SWITCHES[] = {
    {"--height", "1440", "of the screen that it is drawn for",
     [](Wish& wish, const std::string& word) { wish.height = toReal(word); }},
    {"--width", "W", "of its parts that can stretch",
     [](Wish& wish, const std::string& word) { wish.width = toReal(word); }},
    {"--tint", "RRGGBB", "as the client colours it", [](Wish& wish, const std::string& word) { wish.tint = word; }},
    {"--part", "NAME", "shows only that part, however deep it lies",
     [](Wish& wish, const std::string& word) { wish.part = word; }},
    {"--parts", "", "marks and lists all named parts", [](Wish& wish, const std::string&) { wish.showsParts = true; }},
    {"--png", "FILE", "writes a picture in place of a window",
     [](Wish& wish, const std::string& word) { wish.png = word; }},
};

// Takes a word as the symbol's name, but only once. A second name or a word with a leading dash
// throws, which main() turns into exit code 2.
void readName(Wish& wish, const std::string& word) {
    if (word.starts_with('-') || !wish.name.empty()) throw std::invalid_argument("Nothing is known of " + word);
    wish.name = word;
}

std::string usage() {
    return "artviewer NAME [SWITCHES]\n"
           "  Shows a symbol of assets/art/ as the game would, in a window or as a picture.\n\n" +
           manual(SWITCHES);
}

/// The symbol as the wish has it; empty when there is none.
Symbol wished(const Wish& wish) {
    Symbol art = symbol(wish.name);
    if (!art) return art;
    // A height of 720 gives a scale of 0.5. An empty symbol has already gone back to the caller,
    // who must check for it.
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
        // The wish and the group are both set before this, because onArt() uses them.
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
            // The path starts at the symbol's own name, as the art was added to the root under it.
            const NodePtr part = stage().find(_wish.name + "/" + _wish.part);
            if (!part) {
                std::fprintf(stderr, "%s has no part %s.\n", _wish.name.c_str(), _wish.part.c_str());
                return loop().quit(1);
            }
            // The part moves to the root before the rest is destroyed, so it doesn't go down with
            // its parent. From here on it takes the place of the whole symbol.
            root->add(part);
            art->destroy();
            art = part;
        }
        // The drawn box needn't begin at the node's position, so box.x is taken off. With a stage
        // of 640, a box of 100 at 10 and a node at 0, the node moves to 0 + 270 - 10 = 260 and the
        // box to 270.
        const Rect box = art->stageBounds();
        art->setPosition({std::round(art->x() + (stage().width() - box.width) / 2 - box.x),
                          std::round(art->y() + (stage().height() - box.height) / 2 - box.y)});
        // The digits are read as base 16, so 00FF00 gives 65280; reading stops at the first
        // character that is no such digit.
        if (!_wish.tint.empty())
            art->setFilter(Filter().tint(static_cast<uint32_t>(std::strtoul(_wish.tint.c_str(), nullptr, 16)), 1));
        // The marks are placed by stage bounds, so the art has to be in its final position first.
        if (_wish.showsParts) mark(*art, 0);
        // With a window the loop simply goes on; only a picture ends the program here.
        if (_wish.png.empty()) return;
        const bool isWritten = writePng(stage().picture(), _wish.png);
        if (!isWritten) std::fprintf(stderr, "%s can't be written.\n", _wish.png.c_str());
        loop().quit(isWritten ? 0 : 1);
    }

    // Prints and frames each named node, then goes down to its children. Nodes without a name are
    // passed over but still count as a level, so the indent shows the true depth. The frames and
    // labels go to the top of the stage and not into the art, whose children are being walked
    // through.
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
        // The symbol is measured on a bare platform first, because the window's size depends on
        // it. The platform is gone at the end of this block, before the desktop is made.
        const Platform platform;
        const Symbol art = wished(wish);
        if (!art) {
            std::fprintf(stderr, "There is no assets/art/%s.svg, or it cannot be read.\n", wish.name.c_str());
            return 1;
        }
        size = {art.width(), art.height()};
    }
    const char* const driver = std::getenv("SDL_VIDEODRIVER");
    // A video driver that is set decides alone, and only "offscreen" is refused. Without one,
    // either of these two variables counts as a display. A wish for a picture passes in any case.
    const bool isDisplay = std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");
    if (wish.png.empty() && (driver ? std::string(driver) == "offscreen" : !isDisplay)) {
        std::fputs("There is no display to show it on. With --png FILE it becomes a picture.\n", stderr);
        return 1;
    }
    // Has to come before the desktop is made, and replaces a driver that is already set.
    if (!wish.png.empty()) setenv("SDL_VIDEODRIVER", "offscreen", 1);
    // Fractions are dropped and 40 is added: 700.6 becomes 740. A width of 100 becomes 140 and is
    // then raised to the least width, 640.
    const auto withMargin = [](double length) { return static_cast<int>(length) + 40; };
    const Desktop desktop({}, {.title = wish.name,
                               .width = std::max(640, withMargin(size.width)),
                               .height = std::max(360, withMargin(size.height))});
    // Made after the desktop, whose stage it uses, and destroyed before it.
    const Viewer viewer(wish);
    return loop().run();
}

}  // namespace
}  // namespace tilvora

int main(int count, char** words) {
    const std::vector<std::string> wishes(words + 1, words + count);
    // Help wins wherever it stands, even beside words that would otherwise be refused.
    if (std::ranges::count(wishes, "--help") > 0) {
        std::fputs(tilvora::usage().c_str(), stdout);
        return 0;
    }
    try {
        tilvora::Wish wish;
        tilvora::readSwitches(wishes, tilvora::SWITCHES, wish, tilvora::readName);
        if (wish.name.empty()) throw std::invalid_argument("A symbol's name is missing");
        // Wrong words give exit code 2 and other failures 1. The handler for invalid_argument must
        // stay first, since the general one would catch it too.
        return tilvora::run(wish);
    } catch (const std::invalid_argument& error) {
        std::fprintf(stderr, "%s. See artviewer --help.\n", error.what());
        return 2;
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
}
