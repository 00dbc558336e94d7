#include "benchmarks/Memory.h"

#include "benchmarks/QuickGame.h"

using namespace tilvora;

/// Of a game at the table, with both servers in its process, when all art had to be drawn.
FIGURE(table_memory_mb, "MB") {
    QuickGame game;
    game.beginTurn();
    return proportionalMemory(getpid());
}
