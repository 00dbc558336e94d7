/*
 * Checks the HTTP client and what is built on addresses and connections: the reply reader,
 * fetching, screen counting and the raw socket. The fixture holds a scripted platform whose clock
 * moves only when a test advances it, so limits of many seconds pass at once. A test usually calls
 * serve to put a fixed answer on a port, then ask, then advances the clock, and only then looks at
 * replies, heard and connections. Requests and handlers share these fields of the fixture, so
 * tests with several cases clear or reset them between cases.
 */
#include "base/Http.h"

#include <gtest/gtest.h>

#include "base/Address.h"
#include "base/Clock.h"
#include "base/Fetch.h"
#include "base/HttpReader.h"
#include "base/MemoryNetwork.h"
#include "base/Platform.h"
#include "base/Reachability.h"
#include "base/Services.h"
#include "base/Socket.h"
#include "base/Time.h"

namespace tilvora {
namespace {

const std::string OK = "HTTP/1.1 200 OK\r\n";

TEST(HttpReaderTest, ReadsRepliesSplitAnywhere) {
    // Well-formed interim replies that never lead to a final one. The reader has to give up on
    // their total length, as no single one is too long.
    std::string interim;
    while (interim.size() < 70'000) interim += "HTTP/1.1 100 Continue\r\n\r\n";
    const struct {
        const char* what;
        std::string bytes;
        // Tells that the reply is complete, or known to be cut off, only when the connection ends.
        // Without it the reader must be done before end is called.
        bool endsWithConnection;
        HttpFailure failure;
        std::string body;
    } cases[] = {
        {"a length", OK + "content-LENGTH: 5\r\n\r\nhello rest", false, HttpFailure::None, "hello"},
        {"chunks", OK + "Transfer-Encoding: chunked\r\n\r\n3;x=1\r\nhel\r\n2\r\nlo\r\n0\r\nTrailer: 1\r\n\r\n", false,
         HttpFailure::None, "hello"},
        {"up to the end", OK + "\r\nhello", true, HttpFailure::None, "hello"},
        {"bare line breaks", "HTTP/1.0 200 OK\nA:b\n\nhello", true, HttpFailure::None, "hello"},
        {"an interim reply", "HTTP/1.1 100 Continue\r\n\r\n" + OK + "Content-Length: 1\r\n\r\nx", false,
         HttpFailure::None, "x"},
        {"nothing to come", "HTTP/1.1 204 No\r\n\r\n", false, HttpFailure::None, ""},
        {"cut off", OK + "Content-Length: 9\r\n\r\nhello", true, HttpFailure::BrokenOff, ""},
        {"cut off in a chunk", OK + "Transfer-Encoding: chunked\r\n\r\n9\r\nhello", true, HttpFailure::BrokenOff, ""},
        {"cut off in the head", "HTTP/1.1 200 OK\r\nA: b", true, HttpFailure::BrokenOff, ""},
        {"another protocol", "SSH-2.0-x\r\n\r\n", false, HttpFailure::NotHttp, ""},
        {"a bad chunk", OK + "Transfer-Encoding: chunked\r\n\r\nxyz\r\n", false, HttpFailure::NotHttp, ""},
        {"too long", OK + "Content-Length: 99999\r\n\r\n", false, HttpFailure::TooLarge, ""},
        {"a head without end", std::string(70'000, 'x'), false, HttpFailure::TooLarge, ""},
        {"interim replies without end", interim, false, HttpFailure::TooLarge, ""},
    };
    for (const auto& c : cases) {
        // Single bytes split each line break and number, seven bytes cut at shifting places, and
        // the last size gives all at once. The result must be the same for all three.
        for (const size_t piece : {size_t{1}, size_t{7}, c.bytes.size()}) {
            // The reader takes a body of up to 1000 bytes here, so an announced length of 99999 is
            // refused before a byte of the body has come.
            HttpReader reader(1000);
            for (size_t at = 0; at < c.bytes.size(); at += piece)
                reader.add(std::string_view(c.bytes).substr(at, piece));
            EXPECT_EQ(reader.isDone(), !c.endsWithConnection) << c.what;
            // Also called on a reader that is already done, where it must leave the failure and
            // the body as they were.
            reader.end();
            EXPECT_EQ(reader.reply().failure, c.failure) << c.what << " in pieces of " << piece;
            EXPECT_EQ(reader.reply().body, c.body) << c.what;
        }
    }
}

/// Answers every connection with the same bytes and remembers what it heard.
struct Answering : ConnectionHandler {
    Answering(std::shared_ptr<Peer> itsPeer, std::string itsAnswer, std::string* itsHeard)
        : peer(std::move(itsPeer)), answer(std::move(itsAnswer)), heard(itsHeard) {}
    void onData(std::string_view bytes) override {
        *heard += bytes;
        // Answers once for each piece of data, not for each request. A message that arrives in two
        // pieces is therefore answered twice, which the socket test relies on.
        peer->write(answer);
    }
    std::shared_ptr<Peer> peer;
    std::string answer;
    // Points into the fixture, which has to outlive the handler.
    std::string* heard;
};

struct HttpTest : testing::Test, Owner {
    void onReply(HttpReply& reply) {
        replies.push_back(reply);
        if (nextAddress.empty()) return;
        // The exchange empties nextAddress before the request leaves. The reply to it then finds
        // nothing more to ask, so the chain ends after one extra request.
        http().send({.address = std::exchange(nextAddress, "")}, static_cast<HttpTest*>(this), &HttpTest::onReply);
    }
    void onFetched(Fetched& fetched) { this->fetched = fetched; }
    void serve(uint16_t port, const std::string& answer) {
        // The answer is copied into the function, as connections come long after serve has
        // returned; the fixture itself is reached through this.
        ports.push_back(Network::current().listen(port, [=, this](std::shared_ptr<Peer> peer) {
            ++connections;
            return std::make_unique<Answering>(std::move(peer), answer, &heard);
        }));
    }
    void ask(HttpRequest request) { http().send(std::move(request), static_cast<HttpTest*>(this), &HttpTest::onReply); }

    // Declared before the ports and so destroyed after them, as they were obtained from the
    // network while this platform was in place.
    ScriptedPlatform platform;
    std::vector<std::unique_ptr<Network::Listening>> ports;
    int connections = 0;  // that servers have seen
    std::string heard, nextAddress;
    std::vector<HttpReply> replies;
    Fetched fetched;
};

TEST_F(HttpTest, ARequestGoesOutAsWritten) {
    serve(80, OK + "Content-Length: 2\r\n\r\nhi");
    ask({.method = "POST",
         .address = "http://a.b//x/1,2?q=%20&r",
         .headers = {{"Host", "a.b"}, {"X", "1"}},
         .body = "ü",
         .tag = "t"});
    platform.clock().advance(1);
    // The address is sent untouched, with its double slash and its escape. The length counts
    // bytes, and "ü" has two of them in UTF-8.
    EXPECT_EQ(heard, "POST //x/1,2?q=%20&r HTTP/1.1\r\nHost:a.b\r\nX:1\r\nContent-Length: 2\r\n\r\nü");
    ASSERT_EQ(replies.size(), 1u);
    EXPECT_EQ(replies[0].body + replies[0].tag, "hit");
}

TEST_F(HttpTest, EveryRequestEndsOnce) {
    serve(80, OK + "Content-Length: 9\r\n\r\nhi");
    // A silent port neither accepts nor refuses, so only the connect limit can end a request to
    // it. Port 99 has no server at all and fails at once.
    platform.network().silent = {81};
    serve(81, "");
    const struct {
        HttpRequest request;
        HttpFailure failure;
        // Seconds until the failure is due. A request that gets two of nine promised bytes is
        // given up after 30 seconds of silence, one with a connectLimit of 4 after 4.
        double after;
    } cases[] = {{{.address = "http://a/"}, HttpFailure::Silent, 30},
                 {{.address = "http://a:81/", .connectLimit = 4}, HttpFailure::NotConnected, 4},
                 {{.address = "http://a:99/"}, HttpFailure::NotConnected, 0},
                 {{.address = "ftp://a/"}, HttpFailure::BadRequest, 0},
                 {{.address = "http://a/ b"}, HttpFailure::BadRequest, 0},
                 {{.address = "http://a/", .headers = {{"A", "b\r\nC: d"}}}, HttpFailure::BadRequest, 0},
                 {{.address = "http://a/", .headers = {{"A", "b\x1B"}}}, HttpFailure::BadRequest, 0}};
    for (const auto& c : cases) {
        replies.clear();
        ask(c.request);
        // Even a request that is bad from the start is not answered inside send, so a caller never
        // gets its reply before send has returned.
        EXPECT_EQ(replies.size(), 0u);
        // Stops just short of the limit, at 29.9 of 30 seconds, to show that the failure doesn't
        // come early. The 100 seconds after that would show a second reply.
        if (c.after > 0) platform.clock().advance(c.after - 0.1);
        EXPECT_EQ(replies.size(), 0u) << c.request.address;
        platform.clock().advance(100);
        ASSERT_EQ(replies.size(), 1u) << c.request.address;
        EXPECT_EQ(replies[0].failure, c.failure) << c.request.address;
    }
    replies.clear();
    ask({.address = "http://a/"});
    platform.clock().advance(1);
    // The connection is lost after part of the body has come. This has to be reported as broken
    // off, not as silence.
    platform.network().breakAll();
    platform.clock().advance(100);
    ASSERT_EQ(replies.size(), 1u);
    EXPECT_EQ(replies[0].failure, HttpFailure::BrokenOff);
}

TEST_F(HttpTest, AReplyThatTricklesInEndsToo) {
    struct Trickle : ConnectionHandler, Owner {
        explicit Trickle(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {}
        void onData(std::string_view) override { drip(); }
        void drip() {
            peer->write(first);
            first = "x";
            // One more byte every 5 seconds keeps the connection from ever being silent for 30, so
            // only a limit on the whole time can end the request.
            time().after(5, this, &Trickle::drip);
        }
        std::shared_ptr<Peer> peer;
        std::string first = OK + "Content-Length: 999\r\n\r\n";
    };
    ports.push_back(
        Network::current().listen(80, [](std::shared_ptr<Peer> peer) { return std::make_unique<Trickle>(peer); }));
    ask({.address = "http://a/", .limit = 60});
    // In a test body this has the type of a class that TEST_F derives from HttpTest. The cast
    // gives it the class to which onReply belongs.
    reachability().probe("http://a/", 10, static_cast<HttpTest*>(this), &HttpTest::onReply);
    for (const size_t ended : {1, 2}) {
        // The clock goes to 19 and 21 seconds, then to 59 and 61. One reply must fall into each of
        // the two gaps, and the second gap encloses the limit of 60.
        platform.clock().advance(ended == 1 ? 19 : 38);
        EXPECT_EQ(replies.size(), ended - 1);
        platform.clock().advance(2);
        ASSERT_EQ(replies.size(), ended);
        EXPECT_EQ(replies.back().failure, HttpFailure::TooSlow);
    }
}

TEST_F(HttpTest, RedirectsAreFollowedButNotToWeakerPlaces) {
    serve(80, "HTTP/1.1 302 x\r\nLocation: //b:81/y\r\nContent-Length: 0\r\n\r\n");
    serve(81, OK + "Content-Length: 1\r\n\r\ny");
    serve(443, "HTTP/1.1 301 x\r\nLocation: http://b:81/y\r\nContent-Length: 0\r\n\r\n");
    // The header is meant for host a alone. The redirect to host b is followed, but the header
    // must not go along.
    ask({.address = "http://a/x", .headers = {{"Token", "secret"}}});
    // Leads from https to http, which must be refused.
    ask({.address = "https://a/x"});
    ask({.address = "http://a/x", .followsRedirects = false});
    // The same redirect that the first request follows is refused for a foreign address.
    ask({.address = "http://a/x", .isForeign = true});
    serve(82, "HTTP/1.1 307 x\r\nLocation: //b:81/y\r\nContent-Length: 0\r\n\r\n");
    // A 307 asks for the same method and body again, which would hand the password to another
    // host, so it is refused.
    ask({.method = "POST", .address = "http://a:82/x", .body = "password"});
    platform.clock().advance(1);
    ASSERT_EQ(replies.size(), 5u);
    int followed = 0, refused = 0, plain = 0;
    for (const HttpReply& reply : replies) {
        followed += reply.body == "y";
        refused += reply.failure == HttpFailure::Redirected;
        plain += reply.status == 302;
    }
    // Puts three counts into one number: 1 followed, 3 refused and 1 handed over as the plain 302
    // give 131.
    EXPECT_EQ(followed * 100 + refused * 10 + plain, 131);
    // The search begins at the redirected request, since the first one to host a rightly carries
    // the word.
    EXPECT_EQ(heard.find("secret", heard.find("GET /y")), std::string::npos);
}

TEST_F(HttpTest, AReplyMayAskForTheNext) {
    serve(80, OK + "Content-Length: 1\r\n\r\nx");
    // Makes onReply send a second request while the first reply is still being delivered.
    nextAddress = "http://a/2";
    ask({.address = "http://a/1"});
    platform.clock().advance(1);
    EXPECT_EQ(replies.size(), 2u);
}

TEST_F(HttpTest, AConnectionServesTheNextRequestWhileBothSidesWantThat) {
    const struct {
        const char* what;
        std::string answer;
        // Seconds between the first reply and the second request. With 0 the second is sent from
        // inside the reply handler, the earliest moment at which the connection could be used
        // again.
        double pause;
        int connections;
    } cases[] = {{"at once", OK + "Content-Length: 1\r\n\r\nx", 0, 1},
                 {"soon", OK + "Transfer-Encoding: chunked\r\n\r\n1\r\nx\r\n0\r\n\r\n", 2, 1},
                 {"the server may have had enough", OK + "Content-Length: 1\r\n\r\nx", 4, 2},
                 {"the server says so", OK + "connection: Close\r\nContent-Length: 1\r\n\r\nx", 0, 2},
                 {"an old one", "HTTP/1.0 200 OK\r\nContent-Length: 1\r\n\r\nx", 0, 2},
                 {"it says too much", OK + "Content-Length: 1\r\n\r\nxHTTP/1.1 200 OK", 0, 2}};
    uint16_t port = 80;
    for (const auto& c : cases) {
        connections = 0;
        replies.clear();
        // A port for each case keeps its answer and its idle connection away from the others.
        serve(++port, c.answer);
        const std::string address = "http://a:" + std::to_string(port);
        if (c.pause == 0) nextAddress = address;
        ask({.address = address});
        platform.clock().advance(c.pause);
        if (c.pause > 0) ask({.address = address});
        // Delivers what is due now without letting time pass, so the pause stays exactly that of
        // the case.
        platform.clock().advance(0);
        ASSERT_EQ(replies.size(), 2u) << c.what;
        EXPECT_EQ(replies[0].body + replies[1].body, "xx") << c.what;
        EXPECT_EQ(connections, c.connections) << c.what;
        platform.clock().advance(5);
        // A connection that nobody uses is closed within 5 seconds, so none piles up.
        EXPECT_EQ(platform.network().connections(), 0) << c.what;
    }
}

TEST_F(HttpTest, AConnectionBegunAheadServesTheNextRequest) {
    const struct {
        const char* what;
        double pause;
        // When false, the server starts only after the early attempt was refused. The request must
        // then connect anew instead of taking over that failure.
        bool isServed;  // when it is begun
        int connections;
    } cases[] = {{"connected", 0.5, true, 1},
                 {"still connecting", 0, true, 1},
                 {"forgotten", 4, true, 2},
                 {"refused at first", 0.5, false, 1}};
    // Connecting now takes time, so with a pause of 0 the request comes while the early connection
    // is still on its way. It has to wait for that one and not open a second.
    platform.network().latency = 0.05;
    uint16_t port = 80;
    for (const auto& c : cases) {
        connections = 0;
        replies.clear();
        ++port;
        if (c.isServed) serve(port, OK + "Content-Length: 1\r\n\r\nx");
        const std::string address = "http://a:" + std::to_string(port);
        // Only the host and port matter for a connection, so the path here may differ from that of
        // the request.
        http().connectAhead(address + "/any");
        platform.clock().advance(c.pause);
        if (!c.isServed) serve(port, OK + "Content-Length: 1\r\n\r\nx");
        ask({.address = address});
        platform.clock().advance(1);
        ASSERT_EQ(replies.size(), 1u) << c.what;
        EXPECT_EQ(replies[0].body, "x") << c.what;
        EXPECT_EQ(connections, c.connections) << c.what;
    }
    platform.network().silent = {port};
    // Lets the idle connection of the last case lapse, as it would otherwise serve the request
    // below.
    platform.clock().advance(4);
    http().connectAhead("http://a:" + std::to_string(port));
    // The request joins an early connection that never gets through, yet its own connectLimit of 2
    // must still end it within the 3 seconds that follow.
    ask({.address = "http://a:" + std::to_string(port), .connectLimit = 2});
    platform.clock().advance(3);
    ASSERT_EQ(replies.size(), 2u);
    EXPECT_EQ(replies[1].failure, HttpFailure::NotConnected);
}

TEST_F(HttpTest, NothingIsHeardAfterTheOwnersEnd) {
    struct Gone : Owner {
        void onReply(HttpReply&) { ADD_FAILURE(); }
        void onFetched(Fetched&) { ADD_FAILURE(); }
    };
    serve(80, OK + "Content-Length: 1\r\n\r\nx");
    auto gone = std::make_unique<Gone>();
    http().send({.address = "http://a/"}, gone.get(), &Gone::onReply);
    fetch("http://a/", gone.get(), &Gone::onFetched);
    fetch("Config.xml", gone.get(), &Gone::onFetched);
    // The owner goes before the clock has moved, with a request and two fetches under way. No
    // handler may then run on the destroyed object, and the connections are given up too.
    gone.reset();
    platform.clock().advance(5);
    EXPECT_EQ(platform.network().connections(), 0);
}

TEST_F(HttpTest, AScreenIsCountedForAProperty) {
    serve(80, OK + "Content-Length: 0\r\n\r\n");
    Analytics analytics;
    // Dropped because no address is set yet, as is the next view because it has no property. Both
    // screens begin with "/no", so one search at the end covers them.
    analytics.screenView({.property = "P-1", .screen = "/nowhere"});
    analytics.setAddress("http://a/hit");
    analytics.screenView({.screen = "/nobody"});
    analytics.screenView({.property = "P-1", .screen = "/home&x"});
    platform.clock().advance(1);
    EXPECT_TRUE(heard.starts_with("GET /hit?v=1&t=screenview&tid=P-1&cid=")) << heard;
    // The slash and the ampersand are encoded, or "&x" would read as a parameter of its own. The
    // blank ends the request target, so the screen comes last.
    EXPECT_NE(heard.find("&cd=%2Fhome%26x "), std::string::npos) << heard;
    EXPECT_EQ(heard.find("/no"), std::string::npos) << heard;
}

TEST_F(HttpTest, WhatFailsToComeHasNoBytes) {
    serve(80, "HTTP/1.1 404 Not Found\r\nContent-Length: 15\r\n\r\n<h1>Sorry!</h1>");
    const struct {
        const char* what;
        Fetched::Result result;
    } cases[] = {{"nowhere.xml?version=1", Fetched::InputOutputError},
                 {"http://a/", Fetched::InputOutputError},
                 {"http://a:99/", Fetched::InputOutputError},
                 {"file:///etc/passwd", Fetched::Refused}};
    for (const auto& c : cases) {
        // Set to the opposite of what is expected, so that a fetch that never reports can't pass
        // with the result of the case before.
        fetched.result = Fetched::Completed;
        fetch(c.what, static_cast<HttpTest*>(this), &HttpTest::onFetched);
        platform.clock().advance(100);
        EXPECT_EQ(fetched.result, c.result) << c.what;
        // The 404 does come with a body, but an error page must not be taken for the content that
        // was asked for.
        EXPECT_EQ(fetched.bytes, "") << c.what;
    }
}

TEST_F(HttpTest, ASocketHearsOnlyItsNewestConnection) {
    struct Channel : Owner {
        std::string log;
        Socket socket{this,
                      {.connected = &Channel::onConnected,
                       .data = &Channel::onData,
                       .closed = &Channel::onClosed,
                       .failed = &Channel::onFailed}};
        void onConnected() { log += "connected "; }
        void onData(std::string_view bytes) { log += std::string(bytes) + " "; }
        void onClosed() {
            log += "closed ";
            socket.connect("a", 99);
        }
        void onFailed() { log += "failed "; }
    } channel;
    serve(5, "pong");
    // There is no connection yet, so these bytes are dropped and not kept for a later one.
    channel.socket.write("lost");
    channel.socket.connect("a", 5);
    // Replaces the attempt just begun. Only one "connected" may be logged, although two
    // connections were asked for.
    channel.socket.connect("a", 5);
    platform.clock().advance(1);
    // Cuts what is sent into pieces of 3 bytes. "ping" arrives as "pin" and "g", the server
    // answers both with "pong", and each answer comes back as "pon" and "g".
    platform.network().pieceSize = 3;
    channel.socket.write("ping");
    platform.clock().advance(1);
    EXPECT_EQ(channel.log, "connected pon g pon g ");
    EXPECT_EQ(heard, "ping");
    channel.log.clear();
    channel.socket.write("late");
    // What was written before closing still reaches the server, but neither its answer nor the end
    // of the connection is told to the owner.
    channel.socket.close();
    platform.clock().advance(1);
    EXPECT_EQ(channel.log, "");
    EXPECT_EQ(heard, "pinglate");
}

TEST(AddressTest, PartsAndNextPlaces) {
    const auto address = parseAddress("HTTPS://me:pw@host:81/a/b?c#d");
    ASSERT_TRUE(address);
    // The scheme may have capitals. The name and password and the part after # are left out of
    // what is sent.
    EXPECT_EQ(address->hostAndPort() + " " + address->target, "host:81 /a/b?c");
    EXPECT_EQ(parseAddress("http://h?x")->target, "/?x");
    // Keeps only what may be shown: no login, no query and no fragment. An @ in the path does not
    // count as the end of a login.
    EXPECT_EQ(publicPart("https://me:pw@host:81/a/@b?token=7#d"), "https://host:81/a/@b");
    EXPECT_EQ(follow(*address, "e?f")->target, "/a/e?f");
    // The "://" stands in the query, so this is still a path on the same host and not a full
    // address.
    EXPECT_EQ(follow(*address, "/e?u=http://x")->host, "host");
    for (const char* bad : {"h", "http://", "http://h:x/", "javascript://x"}) EXPECT_FALSE(parseAddress(bad)) << bad;
}

}  // namespace
}  // namespace tilvora
