/*
 * Plays short games while a Distorter swaps numbers in what the servers send, and demands that no
 * uncaught error turns up. HTTP replies are changed on their way back through Passing, game
 * messages in the listener for MESSAGE_RECEIVED, and both ways end in distort. Each change is
 * noted in done, which is printed when a seed fails.
 */
#include <gtest/gtest.h>

#include <cctype>

#include "base/Errors.h"
#include "base/Http.h"
#include "base/Random.h"
#include "tests/TestClient.h"

namespace tilvora {
namespace {

/// Now and then puts another number in the place of one that a server sent.
class Distorter : public Http, public Owner {
public:
    Distorter(uint64_t seed, Http& real) : _chance(seed), _real(real) {
        LogicProtocol::instance().listen(ProtocolEvent::MESSAGE_RECEIVED, this, &Distorter::onMessage);
        errors().listen(UNCAUGHT_ERROR, this, &Distorter::onError);
    }

    std::string done;  // what was changed, and the errors that nobody caught
    bool hasFailed = false;

private:
    struct Passing : Owner {
        void onReply(HttpReply& reply) {
            distorter->distort(reply.body, reply.tag);
            done(reply);
        }
        Distorter* distorter;
        Callback<HttpReply> done;
    };

    // The request keeps a bare pointer to its Passing until the reply comes, so each one is held
    // by unique_ptr: its address stays the same when the vector grows. The tag is overwritten with
    // the address so that the notes can name the source.
    void start(HttpRequest request, Callback<HttpReply> done) override {
        _passing.push_back(std::make_unique<Passing>());
        _passing.back()->distorter = this;
        _passing.back()->done = std::move(done);
        request.tag = request.address;
        _real.send(std::move(request), _passing.back().get(), &Passing::onReply);
    }
    void onMessage(ProtocolEvent& event) {
        for (MethodParam& param : event.method.methodParams) {
            if (param.name != "Result") distort(param.value, event.methodName() + " " + param.name);
        }
    }
    void onError(UncaughtError& error) {
        hasFailed = true;
        done += error.text + "\n" + error.stack + "\n";
    }

    void distort(std::string& text, const std::string& where) {
        const auto isDigit = [&](size_t at) { return std::isdigit(static_cast<unsigned char>(text[at])) != 0; };
        // About one text in twelve is touched, so that most of the traffic still makes sense and
        // the game gets somewhere.
        if (text.empty() || _chance.whole(0, 11) != 0) return;
        // From a random place it goes on to the next digit, then back to where that number begins.
        // In "id=120;x" a start at the 2 replaces all of 120. A sign is not part of the number, so
        // "-5" can become "--1".
        size_t start = static_cast<size_t>(_chance.whole(0, static_cast<int>(text.size()) - 1));
        while (start < text.size() && !isDigit(start)) ++start;
        while (start > 0 && start < text.size() && isDigit(start - 1)) --start;
        if (start == text.size()) return;
        size_t end = start;
        while (end < text.size() && isDigit(end)) ++end;
        constexpr const char* NUMBERS[] = {"2147483647", "-2147483648", "4294967295", "1e300", "0", "-1"};
        const std::string number = NUMBERS[_chance.whole(0, 5)];
        done += where + ": ..." + text.substr(start - std::min<size_t>(start, 30), 30) + " " + number + "\n";
        text.replace(start, end - start, number);
    }

    Random _chance;
    Http& _real;
    std::vector<std::unique_ptr<Passing>> _passing;
};

TEST(NonsenseTest, NoNumberOfAServerDoesHarm) {
    for (uint64_t seed = 1; seed <= 30; ++seed) {
        TestClient client({.rules = {.countdown = 5, .robotPause = 1, .robots = 2, .seed = seed}});
        Distorter distorter(seed, http());
        SCOPED_TRACE(seed);
        // Nothing is asserted here, since a changed number may well keep the client out of a room
        // or game.
        if (client.enterRoom() && client.beginGame()) client.playTurns(6);
        client.wait(30);
        EXPECT_FALSE(distorter.hasFailed) << distorter.done;
        client.end();
    }
}

}  // namespace
}  // namespace tilvora
