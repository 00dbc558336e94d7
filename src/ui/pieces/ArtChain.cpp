#include "ui/pieces/ArtChain.h"

#include <ranges>

#include "device/Tween.h"

namespace tilvora {

void ArtChain::start(const std::vector<ArtPiece*>& pieces, double limit, Callback<bool> done) {
    stop();
    _done = std::move(done);
    for (ArtPiece* piece : pieces | std::views::reverse) _waiting.emplace_back(piece->life(), piece);
    tweens().wait(this).delay(limit).then(this, &ArtChain::end, false);
    next();
}

void ArtChain::stop() {
    ++_round;
    _waiting.clear();
    _done = {};
    stopTweens(this);
}

void ArtChain::next() {
    if (_waiting.empty()) return end(true);
    const auto [life, piece] = _waiting.back();
    _waiting.pop_back();
    if (life.expired()) return end(false);
    piece->prepare({this, &ArtChain::onPiece, _round});
}

void ArtChain::onPiece(int round, bool isReady) {
    if (round != _round) return;
    isReady ? next() : end(false);
}

void ArtChain::end(bool isReady) {
    const Callback<bool> done = _done;
    stop();
    done(isReady);
}

}  // namespace tilvora
