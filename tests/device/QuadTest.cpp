/*
 * Checks that gatherSheets brings quads of one sheet together, which saves draw calls, without
 * changing which of two overlapping quads lies on top. Each quad carries its first place in the
 * list as its colour, so the order afterwards can be compared with the one before. A neat row
 * shows the gain, a random heap with a fixed seed the rule.
 */
#include "device/render/Quad.h"

#include <gtest/gtest.h>

#include <random>

namespace tilvora {
namespace {

/// Its number stands in the colour.
Quad quadAt(float x, float y, float size, GLuint sheet, uint32_t number) {
    return {sheet,
            {{{x, y, 0, 0, number},
              {x + size, y, 0, 0, number},
              {x, y + size, 0, 0, number},
              {x + size, y + size, 0, 0, number}}},
            {}};
}

size_t callsFor(const std::vector<Quad>& quads) {
    size_t calls = 1;
    for (size_t i = 1; i < quads.size(); ++i) calls += quads[i].sheet != quads[i - 1].sheet;
    return calls;
}

TEST(Quads, OfOneSheetAreDrawnTogetherAndNothingComesToLieOverAnother) {
    std::vector<Quad> row;
    // Two quads share each x: for i = 6 and 7 a tile of 10 on sheet 1 and a figure of 4 on sheet
    // 2, both at 30.
    for (uint32_t i = 0; i < 20; ++i) row.push_back(quadAt(float(i / 2) * 10, 0, i % 2 ? 4 : 10, 1 + i % 2, i));
    gatherSheets(row);
    EXPECT_EQ(callsFor(row), 2u);  // ten tiles, then their ten figures

    std::mt19937 random(5);
    const auto any = [&](float most) { return std::uniform_real_distribution<float>(0, most)(random); };
    std::vector<Quad> heap;
    for (uint32_t i = 0; i < 300; ++i) heap.push_back(quadAt(any(300), any(300), 5 + any(40), 1 + random() % 4, i));
    gatherSheets(heap);
    ASSERT_EQ(heap.size(), 300u);
    for (size_t over = 0; over < heap.size(); ++over) {
        for (size_t under = 0; under < over; ++under) {
            const auto &a = heap[over].corners, &b = heap[under].corners;
            // Corners 0 and 3 are opposite ones. Quads that merely share an edge may change their
            // order.
            const bool doMeet = a[0].x < b[3].x && b[0].x < a[3].x && a[0].y < b[3].y && b[0].y < a[3].y;
            EXPECT_TRUE(!doMeet || a[0].colour > b[0].colour);
        }
    }
}

}  // namespace
}  // namespace tilvora
