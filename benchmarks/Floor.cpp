/*
 * Measures three basic services by themselves: sending an event to listeners, arming and running a
 * delayed call, and saving a local store. Each figure builds its state first and times only the
 * repeated work. The listeners just add up numbers, so that nearly all the time is the service's
 * own.
 */
#include "base/Events.h"
#include "base/LocalStore.h"
#include "base/Platform.h"
#include "base/Time.h"
#include "benchmarks/Figure.h"

using namespace tilvora;

namespace {

struct Coins {
    int count = 0;
};
constexpr EventType<Coins> COINS{"coins"};

struct Model : EventSource {};

struct Counter : Owner {
    int heard = 0;
    void onCoins(Coins& coins) { heard += coins.count; }
    void onDue(int by) { heard += by; }
};

}  // namespace

/// An event with ten listeners.
FIGURE(event_ns, "ns") {
    Model model;
    Counter counters[10];
    for (Counter& counter : counters) model.listen(COINS, &counter, &Counter::onCoins);
    return nanosecondsFor([&] { model.send(COINS, {.count = 1}); });
}

/// Arming a delayed call and running it, with a hundred others waiting.
FIGURE(call_ns, "ns") {
    ScriptedPlatform platform;
    Counter counter, waiting;
    // Nothing advances the scripted clock here, so these stay waiting through all rounds.
    for (int i = 0; i < 100; ++i) time().after(1000 + i, &waiting, &Counter::onDue, 1);
    return nanosecondsFor([&] {
        // With no delay the call is due at once, and the turn runs it, so the queue does not grow
        // from round to round.
        time().after(0, &counter, &Counter::onDue, 1);
        time().turn();
    });
}

/// Writing out a store with 10,000 entries.
FIGURE(store_save_ms, "ms") {
    ScriptedPlatform platform;
    LocalStore store("bench");
    for (int i = 0; i < 10'000; ++i)
        store.set("user_" + std::to_string(i), Value::Record{{"val", "a setting"}, {"storeTime", Moment{i}}});
    // The change is made in the uncounted step, so only the save is timed.
    return 1000 * medianSeconds(9, [&] { store.set("changed", 1); }, [&] { store.save(); });
}
