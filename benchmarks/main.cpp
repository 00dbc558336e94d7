#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>

#include "benchmarks/Figure.h"
#include "benchmarks/Scenes.h"

namespace tilvora {

Figure::Figure(std::string_view itsName, std::string_view itsUnit, double (*itsMeasure)())
    : name(itsName), unit(itsUnit), measure(itsMeasure) {
    all().push_back(this);
}

std::vector<const Figure*>& Figure::all() {
    static std::vector<const Figure*> figures;
    return figures;
}

}  // namespace tilvora

int main(int count, char** arguments) {
    const std::vector<std::string_view> wanted(arguments + 1, arguments + count);
    if (wanted.size() == 3 && wanted[0] == "scene") return tilvora::showScene(arguments[2], std::atoi(arguments[3]));
    auto figures = tilvora::Figure::all();
    std::ranges::sort(figures, {}, &tilvora::Figure::name);
    int printed = 0;
    for (const tilvora::Figure* figure : figures) {
        if (!wanted.empty() && std::ranges::find(wanted, figure->name) == wanted.end()) continue;
        std::printf("%.*s %.4g %.*s\n", int(figure->name.size()), figure->name.data(), figure->measure(),
                    int(figure->unit.size()), figure->unit.data());
        std::fflush(stdout);
        ++printed;
    }
    if (printed > 0) return 0;
    std::fprintf(stderr, "There is no such figure. Without a name all are measured.\n");
    return 1;
}
