#pragma once

#include <vector>

namespace tilvora {

/// From now on a crash writes to the log which calls have led to it. The program then ends by its signal as ever, so
/// the system's own reports of crashes go on working.
void logCrashes();

/// Room for telling that a thread has used up its own stack. Each thread that may do so holds one.
class SpareStack {
public:
    SpareStack();
    ~SpareStack();
    SpareStack(const SpareStack&) = delete;

private:
    std::vector<char> _room;  // empty where somebody else has given the thread one
};

}  // namespace tilvora
