/*
 * Runs the measurements that the command line names, or all of them, and prints one line for each.
 * The figures enter themselves in a shared list while they are constructed; main sorts a copy of
 * it and measures each one in a forked child. A failure goes to the error output and into the exit
 * code, but does not stop the others.
 */
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "benchmarks/Figure.h"
#include "benchmarks/Scenes.h"

namespace tilvora {

Figure::Figure(std::string_view itsName, std::string_view itsUnit, double (*itsMeasure)())
    : name(itsName), unit(itsUnit), measure(itsMeasure) {
    // Keeps the address, so a figure must neither move nor end while the list is used.
    all().push_back(this);
}

std::vector<const Figure*>& Figure::all() {
    // Made at the first call, so static figures can register whatever the order in which files are
    // initialised.
    static std::vector<const Figure*> figures;
    return figures;
}

}  // namespace tilvora

/// In a process of its own: none finds threads, caches or a window that another one has left.
static bool print(const tilvora::Figure& figure) {
    const pid_t child = fork();
    if (child == 0) {
        const int width = int(figure.name.size());
        try {
            const double value = figure.measure();
            std::printf("%.*s %.4g %.*s\n", width, figure.name.data(), value, int(figure.unit.size()),
                        figure.unit.data());
            // _exit does not flush, so the line could be lost without this.
            std::fflush(stdout);
        } catch (const std::exception& error) {
            std::fprintf(stderr, "%.*s: %s\n", width, figure.name.data(), error.what());
            _exit(1);
        }
        _exit(0);
    }
    int code = 0;
    return waitpid(child, &code, 0) == child && code == 0;
}

int main(int count, char** arguments) {
    const std::vector<std::string_view> wanted(arguments + 1, arguments + count);
    if (wanted.size() == 3 && wanted[0] == "scene") return tilvora::showScene(arguments[2], std::atoi(arguments[3]));
    auto figures = tilvora::Figure::all();
    std::ranges::sort(figures, {}, &tilvora::Figure::name);
    int found = 0, failed = 0;
    for (const tilvora::Figure* figure : figures) {
        if (!wanted.empty() && std::ranges::find(wanted, figure->name) == wanted.end()) continue;
        ++found;
        failed += !print(*figure);
    }
    // Answers 1 when at least one figure failed, otherwise 0.
    if (found > 0) return failed > 0;
    std::fprintf(stderr, "Names of what can be measured; without one, all of it is:\n");
    for (const tilvora::Figure* figure : figures) std::fprintf(stderr, "%s\n", std::string(figure->name).c_str());
    return 1;
}
