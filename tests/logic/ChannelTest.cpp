#include "framework/protocol/FrameReader.h"
#include "tests/logic/GameTest.h"

namespace tilvora {
namespace {

/// A router that has one answer to everything.
struct Parrot final : ConnectionHandler {
    Parrot(std::shared_ptr<Peer> itsPeer, std::string itsAnswer)
        : peer(std::move(itsPeer)), answer(std::move(itsAnswer)) {}
    void onData(std::string_view) override { peer->write(answer); }
    std::shared_ptr<Peer> peer;
    std::string answer;
};

TEST_F(GameTest, ARouterThatIsNoneIsGivenUp) {
    const struct {
        const char* name;
        std::string answer;
    } cases[] = {
        {"sends us away", frameOf("RouterError;x=1120;y=busy")},
        {"is in trouble", frameOf("RouterError;x=7;y=")},
        {"talks of other things", frameOf("220 mail service ready")},
        {"never stops", std::string(FrameReader::LIMIT + 1, 'x')},
        {"says nothing", ""},
    };
    for (const auto& c : cases) {
        int connections = 0;
        servers.gamePort.reset();
        servers.gamePort = Network::current().listen(7700, [&](std::shared_ptr<Peer> peer) {
            ++connections;
            return std::make_unique<Parrot>(std::move(peer), c.answer);
        });
        logic().entry.goToRoom(1);
        const std::string way = wait(120);
        EXPECT_TRUE(way.ends_with("home ")) << c.name << ": " << way;
        EXPECT_LE(connections, 5) << c.name;
        logic().home.navigateToReferencePage();
    }
    servers.gamePort.reset();
}

TEST_F(GameTest, MessagesComeInPiecesAndCompressed) {
    desktop.platform.network().pieceSize = 7;
    enterRoom();
    logic().protocol().setCommpressionMode();
    desktop.clock().advance(8);
    EXPECT_TRUE(logic().protocol().isCompressionMode);
    EXPECT_TRUE(models().game.isGameProgressStatus());
}

TEST_F(GameTest, AConnectionThatStandsIsNotReplacedByALateOne) {
    enterRoom();
    desktop.platform.network().breakAll();
    desktop.clock().advance(1);
    EXPECT_FALSE(logic().protocol().isConnected());
    logic().protocol().connect();
    EXPECT_EQ(wait(10), "game ");  // once
    desktop.platform.network().breakAll();
    desktop.clock().advance(1);
    logic().protocol().disconnect();
    desktop.clock().advance(10);
    EXPECT_FALSE(logic().protocol().isConnected());
}

}  // namespace
}  // namespace tilvora
