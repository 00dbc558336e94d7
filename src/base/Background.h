#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"
#include "base/Errors.h"
#include "base/Loop.h"
#include "base/Owner.h"

namespace tilvora {

/// Workers for what takes long: drawing art, decoding, files. They only compute and hand over; the game's thread does
/// the rest. Without workers (in tests) the work is done in the loop's next turn.
class Background : public Owner, public LoopPart, public Current<Background> {
public:
    explicit Background(int workers);
    ~Background();

    struct Job {
        std::function<void()> work;     // on a worker
        std::function<void()> deliver;  // on the game's thread
    };
    void start(Job job);

    void turn() override;
    double rest() const override;

private:
    void work();
    void giveMemoryBack();

    mutable std::mutex _mutex;  // guards the fields up to _isEnding
    std::condition_variable _hasWork;
    std::deque<std::unique_ptr<Job>> _waiting;
    std::vector<std::unique_ptr<Job>> _done;
    bool _isEnding = false;

    std::vector<std::thread> _workers;
};

/// Runs `work()` on a worker and hands its result to `owner->done(result)` in a later turn; nothing when the owner has
/// ended. `work` holds values only, nothing of the game's. If it throws, the error is reported and `done` gets an empty
/// result.
template <class Work, class Class, class Member>
void inBackground(Work work, Class* owner, Member done) {
    using Result = std::invoke_result_t<Work>;
    const auto result = std::make_shared<std::optional<Result>>();
    const auto error = std::make_shared<std::optional<UncaughtError>>();
    Background::current().start({
        [work = std::move(work), result, error]() mutable {
            try {
                result->emplace(work());
            } catch (...) {
                *error = currentError();
            }
        },
        [done = Callback<Result>(owner, done), result, error] {
            if (*error) errors().report(**error);
            if (!*result) result->emplace();
            done(**result);
        },
    });
}

}  // namespace tilvora
