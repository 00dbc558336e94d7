#include "ui/pieces/ArtPiece.h"

#include <algorithm>
#include <cmath>

#include "base/Loose.h"
#include "device/Stage.h"
#include "device/Tween.h"

namespace tilvora {

Symbol ArtPiece::add(const std::string& name, const std::string& alias, double scale) {
    _drafts.push_back({tilvora::symbol(name).scale(scale), alias});
    return _drafts.back().symbol;
}

void ArtPiece::add(const std::vector<Row>& table, double scale) {
    for (const Row& row : table) add(row.symbol, row.alias, row.scale * scale);
}

Symbol ArtPiece::symbol(const std::string& alias) const {
    const auto found = std::ranges::find(_drafts, alias, &Draft::alias);
    return found == _drafts.end() ? Symbol() : found->symbol;
}

void ArtPiece::prepare(Callback<bool> then) {
    if (then) _then.push_back(std::move(then));
    if (_state == State::Drawing) return;
    if (_state == State::Ready) return tellLater(&ArtPiece::tellOthers, true);
    _state = State::Drawing;
    _group = std::make_unique<ArtGroup>(_label);
    _draw();
    for (const Draft& draft : _drafts) _group->add(draft.symbol, draft.alias);
    _drafts.clear();
    _group->draw(this, &ArtPiece::onDrawn);
}

void ArtPiece::onDrawn(bool isReady) {
    const std::weak_ptr<const void> self = life();
    if (!stage().isRunning()) _onUnseen();
    if (!self.expired() && _state == State::Drawing) tellLater(&ArtPiece::tell, isReady);
}

/// The time of tweens stands still in the background.
void ArtPiece::tellLater(void (ArtPiece::*tell)(bool), bool isReady) {
    stopTweens(this);
    tweens().wait(this).then(this, tell, isReady);
}

void ArtPiece::tell(bool isReady) {
    _state = isReady ? State::Ready : State::None;
    const std::weak_ptr<const void> self = life();
    _onArt(isReady);
    if (!self.expired()) tellOthers(isReady);
}

void ArtPiece::tellOthers(bool isReady) {
    for (const Callback<bool>& call : std::exchange(_then, {})) call(isReady);
}

void ArtPiece::release() {
    stopTweens(this);
    _state = State::None;
    _then.clear();
    _group.reset();
}

double scaleToHeight(const std::string& name, double height) {
    return roundToHundredths(std::round(height) / symbol(name).height());
}

double scaleToWidth(const std::string& name, double width) {
    return roundToHundredths(std::round(width) / symbol(name).width());
}

}  // namespace tilvora
