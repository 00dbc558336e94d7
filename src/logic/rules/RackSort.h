#pragma once

#include <optional>

#include "logic/rules/Matrix.h"

namespace tilvora {

// Sorts put the sets that a rack holds first, each behind an empty cell, then all other tiles. They answer the points
// of the sets; a joker in a run counts 0.

struct RackSort {
    int score = 0;
    Matrix rack;  // as it would stand
};

/// For beginners, jokers make sets of tiles that lack one.
enum class Jokers { StayAside, CompleteSets };
/// Runs of one colour.
RackSort sortByColor(const Matrix& rack, Jokers jokers = Jokers::StayAside);
/// Groups of one number.
RackSort sortByNumber(const Matrix& rack, Jokers jokers = Jokers::StayAside);

/// The move that brings every tile from its cell in one rack to its cell in the other.
Move rearrangement(const Matrix& before, const Matrix& after);

}  // namespace tilvora
