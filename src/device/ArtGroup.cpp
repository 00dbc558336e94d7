#include "device/ArtGroup.h"

#include <algorithm>
#include <utility>

#include "base/Errors.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/art/ArtNodes.h"
#include "device/art/ArtPlan.h"
#include "device/art/ArtSet.h"

namespace tilvora {

ArtGroup::ArtGroup(std::string label) : _label(std::move(label)) {}

ArtGroup::~ArtGroup() {
    for (const std::weak_ptr<Node>& made : _made) {
        if (const NodePtr node = made.lock()) node->destroy();
    }
}

void ArtGroup::add(const Symbol& symbol, const std::string& alias) {
    if (!symbol) {
        _isIncomplete = true;
        errors().report({.name = "missing art", .text = "No symbol for " + alias + " in " + _label});
        return;
    }
    const Flat flat = contains(alias, "stop_raster") ? Flat::Yes : Flat::No;
    ArtPart root = plan(*symbol._file, *symbol._root, *symbol._piece, flat, _drawings);
    root.name = alias;
    _arts[alias] = {std::make_unique<const ArtPart>(std::move(root)), nullptr};
}

void ArtGroup::start(Callback<bool> done) {
    _waiting.push_back(std::move(done));
    const std::shared_ptr<ArtSet> set = ArtSet::of(std::exchange(_drawings, {}));
    for (auto& [alias, art] : _arts) {
        if (!art.set) art.set = set;
    }
    if (set->isSettled()) {
        time().after(0, this, &ArtGroup::onSettled);
    } else {
        set->listen(ART_SETTLED, this, &ArtGroup::onSettled);
    }
}

void ArtGroup::onSettled() {
    const auto isWaiting = [](const auto& art) { return art.second.set && !art.second.set->isSettled(); };
    if (std::ranges::any_of(_arts, isWaiting)) return;
    const std::weak_ptr<const void> self = life();
    for (const Callback<bool>& done : std::exchange(_waiting, {})) {
        if (!self.expired()) done(isReady());
    }
}

bool ArtGroup::isReady() const {
    const auto isThere = [](const auto& art) {
        return art.second.set && art.second.set->isSettled() && !art.second.set->hasFailed();
    };
    return !_isIncomplete && !_arts.empty() && std::ranges::all_of(_arts, isThere);
}

bool ArtGroup::isCached() const {
    return std::ranges::all_of(_arts, [](const auto& art) { return art.second.set && art.second.set->isCached(); });
}

NodePtr ArtGroup::make(const std::string& alias, const std::vector<std::string>& parts) {
    const auto found = _arts.find(alias);
    const bool isKnown = found != _arts.end();
    if (isKnown && found->second.set && found->second.set->isSettled() && !found->second.set->hasFailed()) {
        NodePtr made = build(*found->second.root, *found->second.set, parts);
        for (const std::string& part : parts) made->child(part);  // tells of a missing one
        return made;
    }
    errors().report({.name = "missing art", .text = _label + (isKnown ? " has not drawn " : " has no ") + alias});
    return std::make_shared<Node>();
}

/// `parts` are those wanted of the children; none means all.
NodePtr ArtGroup::build(const ArtPart& part, const ArtSet& set, const std::vector<std::string>& parts) {
    NodePtr node;
    if (part.picture >= 0) {
        const auto& [texture, place] = set.picture(static_cast<size_t>(part.picture));
        const Point corner{place.x - part.fraction.x, place.y - part.fraction.y};
        const auto piece = std::make_shared<ArtPicture>(texture, corner, part.box);
        if (part.slices) std::apply([&](auto... widths) { piece->setSlices(widths...); }, *part.slices);
        node = piece;
    } else if (!part.box.isEmpty()) {
        node = std::make_shared<ArtFrame>(part.box);
    } else {
        node = std::make_shared<Node>();
    }
    if (_made.size() == _made.capacity()) std::erase_if(_made, [](const auto& made) { return made.expired(); });
    _made.push_back(node);
    node->setName(part.name);
    node->setPosition(part.place);
    node->setAlpha(part.alpha);
    node->setVisible(part.isVisible);
    for (const ArtPart& child : part.children) {
        if (parts.empty() || std::ranges::find(parts, child.name) != parts.end()) node->add(build(child, set, {}));
    }
    return node;
}

}  // namespace tilvora
