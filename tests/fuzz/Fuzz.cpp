#ifndef TILVORA_LIBFUZZER

#include "tests/fuzz/Fuzz.h"

#include <chrono>
#include <ctime>

#include "base/Random.h"

namespace tilvora {

namespace {

constexpr std::chrono::milliseconds FOR_ALL{700};
constexpr std::clock_t FOR_ONE = CLOCKS_PER_SEC / 2;  // of the processor: far more than any honest reader needs
constexpr size_t LONGEST = 100'000;

/// A text of the pool with a few changes: bytes turned, taken out, doubled, or joined with another text.
std::string grown(Random& random, const std::vector<std::string>& pool) {
    const auto any = [&](size_t count) { return static_cast<size_t>(random.whole(0, static_cast<int>(count) - 1)); };
    std::string text = pool[any(pool.size())];
    for (int changes = random.whole(1, 8); changes > 0; --changes) {
        const size_t at = any(text.size() + 1);
        const size_t count = std::min(text.size() - at, any(1 + (1ul << random.whole(0, 10))));
        switch (random.whole(0, 5)) {
            case 0: text.insert(at, 1, static_cast<char>(random.whole(0, 255))); break;
            case 1: text.erase(at, count); break;
            case 2: text.insert(at, text.substr(at, count)); break;
            case 3: text.insert(at, pool[any(pool.size())]); break;
            case 4:
                for (int i = random.whole(1, 12); i > 0 && text.size() < LONGEST; --i) text += text.substr(at, count);
                break;
            default:
                if (at < text.size()) text[at] ^= static_cast<char>(1 << random.whole(0, 7));
        }
    }
    text.resize(std::min(text.size(), LONGEST));
    return text;
}

}  // namespace

void fuzz(void (*read)(std::string_view), const std::vector<std::string>& seeds) {
    using Clock = std::chrono::steady_clock;
    Random random(1);  // a failure comes again in the next run
    std::vector<std::string> pool = seeds;
    pool.emplace_back();
    const auto end = Clock::now() + FOR_ALL;
    for (int number = 0; Clock::now() < end; ++number) {
        const std::string text =
            number < static_cast<int>(pool.size()) ? pool[static_cast<size_t>(number)] : grown(random, pool);
        const std::vector<char> exact(text.begin(), text.end());  // a string has a 0 behind it, which hides faults
        const std::clock_t start = std::clock();
        read({exact.data(), exact.size()});
        ASSERT_LT(std::clock() - start, FOR_ONE) << "text " << number << ", " << text.size() << " bytes";
        if (pool.size() < 500 && random.whole(0, 3) == 0) pool.push_back(text);
    }
}

}  // namespace tilvora

#endif
