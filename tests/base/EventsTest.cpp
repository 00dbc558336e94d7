/*
 * Checks how events reach their listeners while listeners, senders and handlers change or fail in
 * mid-send. Listener methods append the listener's letter to the shared string heard, so the order
 * of calls can be compared as text, such as "ab". The fixture empties that string before each test
 * and supplies a fresh Model to send from. Some handlers change the list, send again, destroy a
 * listener or the sender, or throw, and the tests then look at who was still heard.
 */
#include "base/Events.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "base/Errors.h"

namespace tilvora {
namespace {

struct Balance {
    int coins = 0;
    int raised = 0;
};
constexpr EventType<Balance> BALANCE{"balance"};
constexpr EventType<> CLOSED{"closed"};

struct Model : EventSource {};

std::string heard;  // who heard, in order

/// The program in which an error was thrown. A build by clang does not know, see ThrowPlace.cpp.
#ifdef __clang__
constexpr const char* THROWN_AT = "";
#else
constexpr const char* THROWN_AT = "test_base";
#endif

struct Listener : Owner {
    explicit Listener(char itsName, Model* itsModel = nullptr) : name(itsName), model(itsModel) {}

    void onBalance(Balance& balance) {
        heard += name;
        // The event's data comes by reference, so the sender can read this count after the send:
        // two listeners leave raised at 2.
        ++balance.raised;
    }
    void onClosed() { heard += name; }
    void stop() {
        heard += name;
        model->unlisten(CLOSED, other, &Listener::onClosed);
    }
    void join() {
        heard += name;
        model->listen(CLOSED, other, &Listener::onClosed);
    }
    void again() {
        heard += name;
        // This limit ends the recursion. The first send grows heard to "a", "aa" and "aaa" and
        // stops there; a later send finds it full and adds just one more letter.
        if (heard.size() < 3) model->send(CLOSED);
    }
    void endOther() { ended.reset(); }
    void fail() { throw std::runtime_error("no"); }

    char name;
    Model* model;
    Listener* other = nullptr;
    // Owned here so that endOther can destroy a listener while the send that would reach it is
    // still running.
    std::unique_ptr<Listener> ended;
};

struct Events : testing::Test {
    // The string is global and outlives a test, so letters of the test before would otherwise be
    // counted too.
    Events() { heard.clear(); }
    Model model;
};

TEST_F(Events, AreHeardInOrderOnceAndCanBeChanged) {
    Listener a('a'), b('b');
    model.listen(BALANCE, &a, &Listener::onBalance);
    model.listen(BALANCE, &b, &Listener::onBalance);
    // The same listener with the same method a second time adds nothing: the send gives "ab", not
    // "aba".
    model.listen(BALANCE, &a, &Listener::onBalance);
    Balance balance{.coins = 3};
    model.send(BALANCE, balance);
    EXPECT_EQ(heard, "ab");
    EXPECT_EQ(balance.raised, 2);
    model.unlisten(BALANCE, &a, &Listener::onBalance);
    model.send(BALANCE, {.coins = 4});
    EXPECT_EQ(heard, "abb");
}

TEST_F(Events, EndWithTheirListener) {
    {
        Listener a('a');
        model.listen(CLOSED, &a, &Listener::onClosed);
        EXPECT_TRUE(model.hasListener(CLOSED));
    }
    EXPECT_FALSE(model.hasListener(CLOSED));
    model.send(CLOSED);
    EXPECT_EQ(heard, "");
}

TEST_F(Events, ListenersMayStopJoinAndEndDuringASend) {
    const struct {
        const char* what;
        void (Listener::*first)();
        bool isOtherListening;
        // A change made during a send counts at once for those who leave but later for those who
        // join. A stopped b is not heard in the running send, while a newly joined b is first
        // heard in the next: "a", then "aab".
        const char *then, *next;  // heard in this send, and after the next one too
    } cases[] = {{"stops another", &Listener::stop, true, "a", "aa"},
                 {"brings a new one", &Listener::join, false, "a", "aab"},
                 {"sends again", &Listener::again, false, "aaa", "aaaa"}};
    for (const auto& c : cases) {
        heard.clear();
        Model source;
        Listener a('a', &source), b('b', &source);
        a.other = &b;
        source.listen(CLOSED, &a, c.first);
        if (c.isOtherListening) source.listen(CLOSED, &b, &Listener::onClosed);
        source.send(CLOSED);
        EXPECT_EQ(heard, c.then) << c.what;
        source.send(CLOSED);
        EXPECT_EQ(heard, c.next) << c.what;
    }
}

TEST_F(Events, ASenderOrListenerMayEndInsideItsOwnEvent) {
    struct Ender : Owner {
        std::unique_ptr<Model> source = std::make_unique<Model>();
        // Destroys the sender inside its own send. The send must then touch nothing of the source
        // and must not go on to the listener z.
        void onClosed() { source.reset(); }
    } ender;
    Listener last('z');
    ender.source->listen(CLOSED, &ender, &Ender::onClosed);
    ender.source->listen(CLOSED, &last, &Listener::onClosed);
    ender.source->send(CLOSED);
    EXPECT_EQ(heard, "");

    Listener a('a');
    a.ended = std::make_unique<Listener>('b');
    model.listen(CLOSED, &a, &Listener::endOther);
    model.listen(CLOSED, a.ended.get(), &Listener::onClosed);
    model.send(CLOSED);
    EXPECT_EQ(heard, "");
}

TEST_F(Events, AnErrorGoesToTheHookAndTheOthersStillHear) {
    Errors errors;
    struct Observer : Owner {
        std::string text;
        void onError(UncaughtError& error) {
            text = error.text + ", " + error.stack;
            // The hook fails as well. That must not keep b from hearing the event for which the
            // first error was reported.
            throw std::runtime_error("ends here");
        }
    } observer;
    errors.listen(UNCAUGHT_ERROR, &observer, &Observer::onError);
    Listener a('a'), b('b');
    model.listen(CLOSED, &a, &Listener::fail);
    model.listen(CLOSED, &b, &Listener::onClosed);
    model.send(CLOSED);
    EXPECT_EQ(heard, "b");
    EXPECT_NE(observer.text.find("no, "), std::string::npos);
    EXPECT_NE(observer.text.find(THROWN_AT), std::string::npos) << observer.text;
}

TEST_F(Events, ADebugBuildStopsAtAnError) {
    Listener a('a');
    model.listen(CLOSED, &a, &Listener::fail);
    // The statement runs in a child process, so stopAtErrors does not change how later tests in
    // this process treat errors.
    EXPECT_DEATH(
        {
            stopAtErrors();
            model.send(CLOSED);
        },
        std::string("runtime_error: no\n.*") + THROWN_AT);
}

}  // namespace
}  // namespace tilvora
