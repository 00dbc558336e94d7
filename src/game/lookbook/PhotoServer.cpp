/*
 * Serves four pictures over HTTP from this machine. The constructor starts to listen and points
 * the shared resource manager at the port; address() builds on that setting. For each connection a
 * PhotoRequest collects bytes, answers with a PNG and closes.
 */
#include "game/lookbook/PhotoServer.h"

#include "base/Files.h"
#include "base/TextTools.h"
#include "device/FlatPicture.h"
#include "device/Picture.h"
#include "framework/resources/BasicResourceManager.h"

namespace tilvora {

namespace {

constexpr const char* PLAYERS[] = {"avatar_girl_1", "avatar_boy_1", "avatar_girl_2", "avatar_boy_2"};

/// Answers "GET /avatar_girl_1" with that symbol as a PNG.
struct PhotoRequest : ConnectionHandler {
    explicit PhotoRequest(std::shared_ptr<Peer> itsPeer) : peer(std::move(itsPeer)) {}

    void onData(std::string_view bytes) override {
        request += bytes;
        // A request may arrive in several pieces, so nothing is answered before the blank line
        // that ends its headers.
        if (!contains(request, "\r\n\r\n")) return;
        for (const char* player : PLAYERS) {
            if (contains(request, std::string("/") + player)) answer(player);
        }
        // A request that names none of the players is closed without an answer.
        peer->close();
    }
    void answer(const std::string& player) const {
        const std::string place = player + ".png";
        writePng(bitmapOf(symbol(player).scale(2)), files().storageDirectory() + "/" + place);
        const std::string png = files().readStored(place).value_or("");
        peer->write("HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(png.size()) + "\r\n\r\n" + png);
    }

    std::shared_ptr<Peer> peer;
    std::string request;
};

}  // namespace

PhotoServer::PhotoServer()
    : _port(Network::current().listen(
          0, [](std::shared_ptr<Peer> peer) { return std::make_unique<PhotoRequest>(std::move(peer)); })) {
    // Port 0 leaves the choice to the system, so the address is known only after listening has
    // begun.
    BasicResourceManager::instance().setRestURL("http://127.0.0.1:" + std::to_string(_port->port()));
}

std::string PhotoServer::address(int player) const {
    // Numbers beyond the last player start again: 5 % 4 = 1 gives avatar_boy_1.
    return BasicResourceManager::instance().restURL() + "/" + PLAYERS[static_cast<size_t>(player) % std::size(PLAYERS)];
}

}  // namespace tilvora
