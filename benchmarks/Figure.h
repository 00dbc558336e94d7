#pragma once

#include <algorithm>
#include <chrono>
#include <string_view>
#include <vector>

namespace tilvora {

/// One figure of the benchmark program: a name, a unit, and what measures it.
///
///     FIGURE(event_ns, "ns") { return nanosecondsFor([&] { model.send(CLOSED); }); }
struct Figure {
    Figure(std::string_view itsName, std::string_view itsUnit, double (*itsMeasure)());
    static std::vector<const Figure*>& all();

    std::string_view name, unit;
    double (*measure)();
};

#define FIGURE(name, unit)                                                   \
    static double measure_##name();                                          \
    static const tilvora::Figure FIGURE_##name(#name, unit, measure_##name); \
    static double measure_##name()

inline double secondsSince(std::chrono::steady_clock::time_point start) {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The median of a few runs, in seconds. `prepare` is not counted.
template <class Prepare, class Work>
double medianSeconds(int runs, Prepare prepare, Work work) {
    std::vector<double> times;
    for (int i = 0; i < runs; ++i) {
        prepare();
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(secondsSince(start));
    }
    std::ranges::sort(times);
    return times[times.size() / 2];
}

/// What one call costs, measured over many: the median of nine rounds of about 10 ms.
template <class Work>
double nanosecondsFor(Work work) {
    int calls = 1;
    while (true) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < calls; ++i) work();
        if (secondsSince(start) > 0.01) break;
        calls *= 2;
    }
    return medianSeconds(
               9, [] {},
               [&] {
                   for (int i = 0; i < calls; ++i) work();
               }) /
           calls * 1e9;
}

}  // namespace tilvora
