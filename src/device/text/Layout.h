#pragma once

#include <string>
#include <vector>

#include "device/Bitmap.h"
#include "device/Geometry.h"
#include "device/Markup.h"

namespace tilvora {

/// What a text looks like and where its lines end; the same at every scale.
struct TextPlan {
    std::vector<TextRun> runs;
    double width = 0;  // where lines break; 0 is never
    int align = 0;     // left, centre, right
    double lineSpacing = 0, letterSpacing = 0;
    bool breaksWords = true;  // when one is wider than the line
    std::string language;
};

struct TextSize {
    double width = 0, height = 0;
    double left = 0;  // of the longest line, in a width that lines are aligned in
    bool isWrapped = false;
};
TextSize measure(const TextPlan& plan);

/// Begins to read the list of fonts, beside the game's thread: the first text would wait for it.
void readFontsAhead();

/// The least width that breaks the text into no more lines: they become about equally long, no word stands alone, and a
/// number stays with what it counts.
double evenWidth(const TextPlan& plan);

/// The text at that many pixels for a unit, and where its first pixel stands.
struct TextPicture {
    Bitmap bitmap;
    Point place;  // in pixels
};
TextPicture draw(const TextPlan& plan, double density);

}  // namespace tilvora
