/*
 * Writes moves as text, reads them back, and rewrites a move as its undo or as other players see
 * it. The text carries the entries but not `tiles`, so a parsed move has none and the grid builds
 * them from value and deck.
 */
#include "logic/rules/Move.h"

#include <utility>

#include "logic/rules/TileText.h"

namespace tilvora {

// A tile of value 17 and deck 0 that goes from rack cell (3,1) to table cell (5,2) becomes
// "17,0,1/3/1/5/2;".
std::string Move::moveToString() const {
    std::string text;
    const auto put = [&](int number, char after) { (text += std::to_string(number)) += after; };
    for (const Entry& entry : entries) {
        put(entry.value, ',');
        put(entry.deck, ',');
        put(entry.moveType, '/');
        put(entry.source.column, '/');
        put(entry.source.row, '/');
        put(entry.destination.column, '/');
        put(entry.destination.row, ';');
    }
    return text;
}

Move Move::parseTileMove(std::string_view text) {
    Move move;
    while (!text.empty()) {
        std::string_view entry = takeField(text, ';');
        std::string_view value = takeField(entry, ','), deck = takeField(entry, ','), rest = takeField(entry, ',');
        const auto next = [&rest] {
            std::string_view field = takeField(rest, '/');
            return takeNumber(field);
        };
        Entry read{.value = takeNumber(value), .deck = takeNumber(deck)};
        // Each call takes the next field off `rest`, so these lines must keep the order in which
        // moveToString writes.
        read.moveType = next();
        read.source.column = next();
        read.source.row = next();
        read.destination.column = next();
        read.destination.row = next();
        move.entries.push_back(read);
    }
    return move;
}

void Move::setUndoMove() {
    // The sum of both kinds less the one gives the other: 1 + 3 - 1 = 3. Moves within one grid
    // keep their kind and only swap cells.
    for (Entry& entry : entries) {
        if (entry.moveType == RACK_TO_TABLE || entry.moveType == TABLE_TO_RACK)
            entry.moveType = RACK_TO_TABLE + TABLE_TO_RACK - entry.moveType;
        std::swap(entry.source, entry.destination);
    }
}

void Move::setReverseMove() {
    for (Entry& entry : entries) {
        if (entry.moveType == RACK_TO_TABLE) entry.moveType = INSERT_TO_TABLE;
        if (entry.moveType == TABLE_TO_RACK) entry.moveType = REMOVE_FROM_TABLE;
    }
}

}  // namespace tilvora
