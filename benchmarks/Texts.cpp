#include "benchmarks/Figure.h"
#include "device/Desktop.h"
#include "device/TextField.h"

using namespace tilvora;

namespace {

struct Field : TextField {
    using TextField::paint;
    using TextField::TextField;
};

/// Draws nowhere.
struct Nowhere : Painter {
    void image(const Texture&, const Rect&, const Rect&, const Colour&) override {}
    void box(const Rect&, const Corners&) override {}
    void spark(const Texture&, const Affine&, const Rect&, const Colour&, bool) override {}
    double density() const override { return 1; }
};

/// A label whose text is never the same twice.
double microsecondsFor(const std::string& start, const std::string& end, const std::string& font) {
    const ScriptedDesktop desktop;
    Field field({.width = 400, .height = 100, .font = font, .size = 30, .shrinks = true});
    Nowhere painter;
    int number = 10'000;
    return nanosecondsFor([&] {
               field.setText(start + std::to_string(++number) + end);
               field.paint(painter);
           }) /
           1000;
}

}  // namespace

/// A new sentence: its lines, its size and its picture.
FIGURE(sentence_us, "us") {
    return microsecondsFor("Would you like shorter or longer turns? ", " seconds", Font::REGULAR);
}

FIGURE(sentence_japanese_us, "us") {
    return microsecondsFor("番の時間を短く、または長くしますか？", "設定で選べます。", Font::SANS);
}

/// A counter that goes on.
FIGURE(counter_us, "us") {
    return microsecondsFor("", "", Font::FIGURES);
}
