#include "base/Log.h"

#include <cstdio>
#include <string>

namespace tilvora {

void writeLog(std::string_view text) {
    std::string line(text);
    for (char& c : line) {
        const bool isControl = (c >= 0 && c < ' ' && c != '\n') || c == 127;
        if (isControl) c = '?';  // others wrote parts of it; a terminal would obey them
    }
    std::fprintf(stderr, "%s\n", line.c_str());
}

}  // namespace tilvora
