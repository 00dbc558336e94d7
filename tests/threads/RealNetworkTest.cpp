/*
 * Tests sockets, HTTP, TLS and background work with the real system beneath a Platform. Each test
 * builds its Platform before it uses the loop, the network or the files. Servers are mostly
 * handlers made for each connection in the same process, while a Client collects what comes back
 * in its log. Every loop().run() here returns because a Client has counted its waits down to zero
 * or has given up, and only then are the results compared.
 */
#include <gmock/gmock.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/resource.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>

#include "base/Background.h"
#include "base/Files.h"
#include "base/Http.h"
#include "base/Network.h"
#include "base/Platform.h"
#include "base/Socket.h"
#include "base/Time.h"
#include "tests/threads/TlsServer.h"

// The thin layer that scripted platforms do without: the system's sockets and the worker threads.

namespace tilvora {
namespace {

/// A client that ends the loop when it has heard enough, or after a while.
struct Client : Owner {
    // The timer keeps a test from hanging: when answers stay away, the log gets "too late" or
    // waits stays above zero, and the comparison after the loop fails.
    explicit Client(int itsWaits) : waits(itsWaits) { time().after(10, this, &Client::giveUp); }
    void giveUp() {
        log += "too late";
        loop().quit();
    }
    void heardOne(const std::string& what) {
        log += what + " ";
        // Quits at exactly zero; a further event makes the count negative and doesn't quit again.
        if (--waits == 0) loop().quit();
    }
    void onReply(HttpReply& reply) { heardOne(reply.failure == HttpFailure::None ? reply.body : "failed"); }
    void onSum(int& sum) { heardOne(std::to_string(sum)); }

    std::string log;
    int waits;
};

/// The first reply makes it ask for the next.
struct Asker : Client {
    using Client::Client;
    // Sends the next request from within the first reply's callback, before that reply is logged,
    // so the connection just used may serve again. With waits at 2, the first reply leaves 1 and
    // the second ends the loop.
    void onFirst(HttpReply& reply) {
        http().send(next, static_cast<Client*>(this), &Client::onReply);
        onReply(reply);
    }
    HttpRequest next;
};

struct Echo : ConnectionHandler {
    explicit Echo(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {}
    void onData(std::string_view bytes) override {
        // Written before the close, so that the piece with "bye" is echoed as well.
        peer->write(bytes);
        if (bytes.ends_with("bye")) peer->close();
    }
    std::shared_ptr<Peer> peer;
};

// The folder is the same for each Platform made from these options, and what is stored outlives
// the Platform: the certificate test stores a file under one and names it to the next.
PlatformOptions options() {
    return {.storageDirectory = testing::TempDir() + "tilvora-threads"};
}

TEST(RealNetworkTest, BytesGoBothWaysAndCloseIsHeard) {
    Platform platform(options());
    // Port 0 lets the system choose a free one, which port->port() then tells.
    const auto port = Network::current().listen(
        0, [](std::shared_ptr<Peer> peer) { return std::make_unique<Echo>(std::move(peer)); });
    struct Talker : Client {
        using Client::Client;
        Socket socket{this,
                      {.connected = &Talker::onConnected,
                       .data = &Talker::onData,
                       .closed = &Talker::onClosed,
                       .failed = &Talker::onFailed}};
        size_t received = 0;
        // 3,000,000 bytes and the 3 of "bye" make the 3,000,003 expected back. So much seldom fits
        // into the socket buffers at once, so both sides have to go on writing while they read.
        void onConnected() { socket.write(std::string(3'000'000, 'x').append("bye")); }
        void onData(std::string_view bytes) { received += bytes.size(); }
        void onClosed() { heardOne("closed"); }
        void onFailed() { heardOne("failed"); }
    } talker(1), refused(1);
    talker.socket.connect("localhost", port->port());
    loop().run();
    EXPECT_EQ(talker.log, "closed ");
    EXPECT_EQ(talker.received, 3'000'003u);

    // What listen returns is dropped at the end of this statement, so only the number remains and
    // nobody listens there.
    const uint16_t nobody = Network::current().listen(0, {})->port();
    refused.socket.connect("127.0.0.1", nobody);
    loop().run();
    EXPECT_EQ(refused.log, "failed ");
    // The first port is still held, so its number can't be taken twice.
    EXPECT_THROW(Network::current().listen(port->port(), {}), std::system_error);
}

/// As on a line that has died: it would arrive when its client has long gone another way.
TEST(RealNetworkTest, WhatNobodyHasTakenSoonAfterTheCloseIsForgotten) {
    Platform platform(options());
    // A plain system socket stands in for the other side, since it must leave the bytes unread.
    // The system completes the connection from the backlog, so the client is connected long before
    // accept is called.
    const int door = ::socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    ASSERT_EQ(::bind(door, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(::listen(door, 1), 0);
    ::getsockname(door, reinterpret_cast<sockaddr*>(&address), &size);
    struct Talker : Client {
        using Client::Client;
        Socket socket{this, {.connected = &Talker::onConnected}};
        void onConnected() {
            // Far more than the system's buffers hold while nobody reads, so a good part is still
            // unsent at the close.
            socket.write(std::string(30'000'000, 'x'));
            socket.close();
            // Keeps the loop turning for a while after the close, so that the unsent rest can be
            // given up before the loop ends.
            time().after(1.3, this, &Talker::onLater);
        }
        void onLater() { heardOne("later"); }
    } talker(1);
    talker.socket.connect("127.0.0.1", ntohs(address.sin_port));
    loop().run();
    const int caller = ::accept(door, nullptr, nullptr);
    // With no events asked for, poll still reports errors and hang-ups. It therefore sleeps
    // through readable bytes and wakes for the reset.
    pollfd reset{.fd = caller, .events = 0, .revents = 0};
    ::poll(&reset, 1, 20'000);  // a busy machine takes longer
    std::string bytes(1'000'000, ' ');
    // Bytes that arrived before the reset may still be queued and are read first; starting at 1
    // lets the loop begin.
    ssize_t count = 1;
    while (count > 0) count = ::recv(caller, bytes.data(), bytes.size(), MSG_DONTWAIT);
    // A count of 0 would be an orderly end, and EAGAIN a connection still open. Only the reset
    // shows that the rest was thrown away.
    EXPECT_TRUE(count < 0 && errno == ECONNRESET) << count << " " << errno;
    ::close(caller);
    ::close(door);
}

TEST(RealNetworkTest, TheLastDescriptorsAreForFiles) {
    Platform platform(options());
    const auto port = Network::current().listen(
        0, [](std::shared_ptr<Peer> peer) { return std::make_unique<Echo>(std::move(peer)); });
    sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port->port()), .sin_addr = {htonl(INADDR_LOOPBACK)}};
    // Connecting and sending succeed without a turn of the loop, because the system queues the
    // connection and its bytes until the server accepts.
    const auto call = [&] {
        const int caller = ::socket(AF_INET, SOCK_STREAM, 0);
        EXPECT_EQ(::connect(caller, reinterpret_cast<const sockaddr*>(&address), sizeof address), 0);
        EXPECT_EQ(::send(caller, "hello", 5, 0), 5);
        return caller;
    };
    // Turns the loop so that the server can accept and echo, then looks without blocking. No bytes
    // yet is "nothing", bytes are "an answer", and an end or any other error is "the end".
    const auto hear = [](int caller) {
        char bytes[8];
        loop().turn();
        loop().turn();
        const ssize_t count = ::recv(caller, bytes, sizeof bytes, MSG_DONTWAIT);
        // Kept at once, since close may change errno.
        const int error = errno;
        ::close(caller);
        return count < 0 && error == EAGAIN ? "nothing" : count > 0 ? "an answer" : "the end";
    };
    // Called before the limit falls, so that the caller's own descriptor is already open.
    const int caller = call();
    rlimit usual{};
    getrlimit(RLIMIT_NOFILE, &usual);
    // dup gives the lowest free descriptor number, which shows how many are taken up to there.
    const int free = dup(0);
    ::close(free);
    // The limit is one above the highest number allowed: if 12 is free, it becomes 28 and the
    // numbers 12 to 27 remain. The server must then hang up on the caller, yet storing a file must
    // still work.
    const rlimit few{static_cast<rlim_t>(free) + 16, usual.rlim_max};
    setrlimit(RLIMIT_NOFILE, &few);
    EXPECT_STREQ(hear(caller), "the end");
    EXPECT_TRUE(files().store("players", "all"));
    setrlimit(RLIMIT_NOFILE, &usual);
    // The same listener has to serve again once the limit is back.
    EXPECT_STREQ(hear(call()), "an answer");
}

/// A server that says why before it hangs up is heard, although it no longer listens to us.
TEST(RealNetworkTest, LastWordsAreHeardWhileWeStillSpeak) {
    struct Refusing : ConnectionHandler {
        explicit Refusing(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {}
        void onData(std::string_view) override {
            // Answers and closes at the first bytes, while most of the 20,000,000 are still on
            // their way.
            peer->write("full");
            peer->close();
        }
        std::shared_ptr<Peer> peer;
    };
    struct Talker : Client {
        using Client::Client;
        Socket socket{this, {.connected = &Talker::speak, .data = &Talker::onData, .failed = &Talker::onFailed}};
        void speak() { socket.write(std::string(20'000'000, 'x')); }
        // Goes straight into the log without counting as a wait, so "full" may come in pieces.
        // Then " failed" and the space from heardOne make "full failed ".
        void onData(std::string_view bytes) { log += bytes; }
        void onFailed() { heardOne(" failed"); }
    };
    Platform platform(options());
    const auto port = Network::current().listen(
        0, [](std::shared_ptr<Peer> peer) { return std::make_unique<Refusing>(std::move(peer)); });
    Talker talker(1);
    talker.socket.connect("127.0.0.1", port->port());
    loop().run();
    EXPECT_EQ(talker.log, "full failed ");
}

/// Answers the first request of each connection, and ends the connection at once or when it has read the next one.
struct Hasty : ConnectionHandler {
    Hasty(std::shared_ptr<Peer> itsPeer, bool isReadingOn, std::string& itsHeard)
        : peer(std::move(itsPeer)), readsOn(isReadingOn), heard(itsHeard) {}
    void onData(std::string_view bytes) override {
        // Keeps only the start of the request line, such as "GET /first". The string belongs to
        // the test and is shared by its connections, whereas hasAnswered is new for each.
        heard += bytes.substr(0, bytes.find(" HTTP"));
        if (!std::exchange(hasAnswered, true)) peer->write("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi");
        if (!readsOn || heard.ends_with("next")) peer->close();
    }
    std::shared_ptr<Peer> peer;
    bool readsOn, hasAnswered = false;
    std::string& heard;
};

TEST(RealNetworkTest, NoRequestIsSentTwiceUnlessItMayBe) {
    // In the first case the server reads /next on the old connection and closes without an answer,
    // so the request fails. In the second it may be repeated, and a new connection answers it, so
    // /next is heard twice. In the third the server closes right after the first answer, so /next
    // is read only on a new connection.
    const struct {
        bool readsOn, isRepeatable;
        const char *told, *heard;
    } cases[] = {{true, false, "hi failed ", "GET /firstGET /next"},
                 {true, true, "hi hi ", "GET /firstGET /nextGET /next"},
                 {false, false, "hi hi ", "GET /firstGET /next"}};
    for (const auto& c : cases) {
        Platform platform(options());
        std::string heard;
        const auto port = Network::current().listen(
            0, [&](std::shared_ptr<Peer> peer) { return std::make_unique<Hasty>(std::move(peer), c.readsOn, heard); });
        const std::string address = "http://127.0.0.1:" + std::to_string(port->port());
        Asker asker(2);
        asker.next = {.address = address + "/next", .isRepeatable = c.isRepeatable};
        http().send({.address = address + "/first"}, &asker, &Asker::onFirst);
        loop().run();
        EXPECT_EQ(asker.log, c.told);
        EXPECT_EQ(heard, c.heard);
    }
}

TEST(RealNetworkTest, CertificatesAreChecked) {
    const TlsServer server("HTTP/1.1 200 OK\r\nContent-Length: 2\r\n\r\nhi");
    const std::string address = "https://localhost:" + std::to_string(server.port()) + "/";
    PlatformOptions trusting = options();
    {
        // This Platform isn't told of the server's authority, so the same address that works below
        // must fail here, with the reason on stderr.
        Platform platform(options());
        files().store("authority.pem", server.certificate());
        trusting.authorities = files().storageDirectory() + "/authority.pem";
        Client client(1);
        testing::internal::CaptureStderr();
        http().send({.address = address}, &client, &Client::onReply);
        loop().run();
        EXPECT_EQ(client.log, "failed ");
        EXPECT_THAT(testing::internal::GetCapturedStderr(),
                    testing::MatchesRegex("localhost:[0-9]+ can't be reached: .*certificate.*\n"));
    }
    Platform platform(trusting);
    Client client(1);
    http().send({.address = "https://127.0.0.1:" + std::to_string(server.port())}, &client,
                &Client::onReply);  // another name
    loop().run();
    EXPECT_EQ(client.log, "failed ");
    Asker asker(2);
    asker.next = {.address = address};
    http().send({.address = address}, &asker, &Asker::onFirst);
    loop().run();
    EXPECT_EQ(asker.log, "hi hi ");
    // Both answers to the asker came over one connection, and the two refused attempts don't
    // count.
    EXPECT_EQ(server.connections(), 1);

    std::raise(SIGPIPE);  // as a secret connection does that breaks while it writes; nobody must die of it
}

TEST(BackgroundTest, WorkersHandOverToTheLoop) {
    Platform platform(options());
    Client client(200);
    std::string expected;
    for (int i = 0; i < 200; ++i) {
        inBackground(
            [i] {
                int sum = 0;
                // The work grows with i, from no rounds at all to 19,900, so workers may finish in
                // another order than they began.
                for (int j = 0; j < i * 100; ++j) sum += j % 7;
                return sum;
            },
            &client, &Client::onSum);
    }
    {
        // Destroyed at the end of this block, before the loop runs, so its sum must be dropped and
        // not handed to a dead object.
        Client gone(1);
        inBackground([] { return 1; }, &gone, &Client::onSum);
    }
    loop().run();
    EXPECT_EQ(client.waits, 0);
    // The client is destroyed before the platform, as it was declared later, so the sum may find
    // neither.
    inBackground([] { return 1; }, &client, &Client::onSum);  // still working when the platform ends
}

TEST(BackgroundTest, WorkersMayStoreUnderOneName) {
    Platform platform(options());
    Client client(50);
    for (int i = 1; i <= 50; ++i) {
        inBackground(
            [i, place = &files()] {
                // Each worker writes one character of its own over a length of its own: 997 for i
                // = 1, 49,850 for i = 50. A mixture of two contents would show a second character.
                const std::string content(static_cast<size_t>(i * 997 % 50'000), static_cast<char>(i));
                place->store("shared", content);
                const std::optional<std::string> read = place->readStored("shared");
                // Another worker's content is fine as long as it is whole. 1 stands for a missing
                // or mixed one, so a good log holds only zeros.
                return read && read->find_first_not_of(read->front()) == std::string::npos ? 0 : 1;
            },
            &client, &Client::onSum);
    }
    loop().run();
    EXPECT_EQ(client.log.find('1'), std::string::npos);  // nobody ever reads a mixture
}

}  // namespace
}  // namespace tilvora
