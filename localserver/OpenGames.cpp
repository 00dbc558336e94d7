/*
 * Counts the open lines of running games and quits the loop when none is left. Each connection
 * makes a Line, which adds one when it is made and takes one off when it closes. Until
 * leaveWithTheLast() hands over its question, closing a line starts no timer and the program
 * stays.
 */
#include "localserver/OpenGames.h"

#include <utility>

#include "base/LocalServers.h"
#include "base/Loop.h"
#include "base/Time.h"

namespace tilvora::localserver {

class OpenGames::Line final : public ConnectionHandler {
public:
    explicit Line(OpenGames& games) : _games(games) { ++_games._count; }
    void onData(std::string_view) override {}
    void onClosed() override { _games.onClosed(); }

private:
    OpenGames& _games;
};

OpenGames::OpenGames(uint16_t port)
    : _port(Network::current().listen(port, [this](const std::shared_ptr<Peer>& peer) {
          peer->write(std::string(_isAnybodyAwaited ? LocalServers::GAMES_GREETING : LocalServers::GREETING));
          return std::make_unique<Line>(*this);
      })) {}

void OpenGames::leaveWithTheLast(std::function<bool()> isAnybodyAwaited) {
    _isAnybodyAwaited = std::move(isAnybodyAwaited);
    waitForGames();
}

void OpenGames::waitForGames() {
    constexpr double PATIENCE = 3;  // seconds; whoever closes the game by mistake opens it again
    time().restart(PATIENCE, this, &OpenGames::leaveIfAlone);
}

void OpenGames::onClosed() {
    --_count;
    // An empty function means that nobody asked to leave with the games; calling it in
    // leaveIfAlone() would throw.
    if (_isAnybodyAwaited) waitForGames();
}

void OpenGames::leaveIfAlone() {
    // No new timer is needed here, since the next line that closes starts one.
    if (_count > 0) return;
    _isAnybodyAwaited() ? waitForGames() : loop().quit();
}

}  // namespace tilvora::localserver
