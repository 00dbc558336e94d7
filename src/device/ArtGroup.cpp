/*
 * Plans symbols into drawings, has them drawn as one set, and builds node trees from the finished
 * pictures. Each art has a `drawn` state that copies are made from and a `next` state that is
 * still being drawn; a drawing moves from one to the other only when its whole set has settled
 * without failure. Each node built is remembered weakly with the art it came from, so that a newer
 * drawing can replace its picture in place and the group's end can destroy it.
 */
#include "device/ArtGroup.h"

#include <algorithm>
#include <utility>

#include "base/Errors.h"
#include "base/TextTools.h"
#include "base/Time.h"
#include "device/Stage.h"
#include "device/art/ArtNodes.h"

namespace tilvora {

namespace {

/// Pixels for a unit of the stage; one at least, also in a smaller window.
double neededDensity() {
    return Stage::exists() ? std::max(1.0, stage().scale()) : 1;
}

}  // namespace

ArtGroup::ArtGroup(std::string label) : _label(std::move(label)) {}

ArtGroup::~ArtGroup() {
    for (const Made& made : _made) {
        if (const NodePtr node = made.node.lock()) node->destroy();
    }
}

void ArtGroup::add(const Symbol& symbol, const std::string& alias) {
    if (symbol) {
        // Adding an alias again replaces the entire entry, including its finished or running
        // drawing, so it cannot be made until the next draw is done.
        _arts[alias] = {.symbol = symbol.copy()};
    } else {
        // Nothing sets this back: one missing symbol keeps isReady false for the rest of the
        // group's life.
        _isIncomplete = true;
        errors().report({.name = "missing art", .text = "No symbol for " + alias + " in " + _label});
    }
}

void ArtGroup::start(Callback<bool> done) {
    _waiting.push_back(std::move(done));
    // An art whose drawing failed has neither `drawn` nor `next`, so a further draw tries it
    // again.
    drawThose([](const Art& art) { return !art.drawn && !art.next; });
    if (Stage::exists()) stage().listen(SCALE_CHANGED, this, &ArtGroup::onScaleChanged);
}

void ArtGroup::onScaleChanged() {
    drawThose([](const Art& art) {
        // The density asked for last is what counts, so a change during a drawing is noticed too.
        // With 1 drawn, a scale of 0.8 still needs 1 and draws nothing; 1.5 draws anew. Arts that
        // have neither state are left to start.
        const auto& last = art.next ? art.next : art.drawn;
        return last && last->density != neededDensity();
    });
}

template <class Condition>
void ArtGroup::drawThose(Condition isWanted) {
    std::vector<Drawing> drawings;
    std::vector<std::shared_ptr<DrawnArt>> arts;
    for (auto& [alias, art] : _arts) {
        if (!isWanted(art)) continue;
        const auto next = std::make_shared<DrawnArt>();
        next->density = neededDensity();
        // Where this art's drawings begin in the common list: after one art with 3 drawings, the
        // second starts at 3.
        next->first = drawings.size();
        const Symbol& symbol = art.symbol;
        const Flat flat = contains(alias, "stop_raster") ? Flat::Yes : Flat::No;
        std::vector<Drawing> own;
        next->root = plan(*symbol._file, *symbol._root, *symbol._piece, flat, next->density, own);
        next->root.name = alias;
        for (Drawing& drawing : own) {
            // The origin has to be read before the next line moves the drawing away.
            next->origins.push_back(drawing.origin);
            drawings.push_back(std::move(drawing));
        }
        // A drawing still running for an older scale is dropped here; when its set settles, this
        // art is judged by the new one.
        art.next = next;
        arts.push_back(next);
    }
    const std::shared_ptr<ArtSet> set = ArtSet::of(std::move(drawings));
    // The set exists only once all arts are planned. `Art` sees its drawings as const, hence the
    // separate list of pointers to fill it in.
    for (const auto& art : arts) art->set = set;
    if (set->isSettled()) {
        // The art can be made in this very step, while the callbacks still hear of it in a later
        // turn.
        takeDrawn();
        time().after(0, this, &ArtGroup::onSettled);
    } else {
        set->listen(ART_SETTLED, this, &ArtGroup::onSettled);
    }
}

void ArtGroup::onSettled() {
    takeDrawn();
    // Several draws may overlap; all their callbacks wait until no art is being drawn, and then
    // get the same kind of answer.
    if (std::ranges::any_of(_arts, [](const auto& art) { return art.second.next != nullptr; })) return;
    const std::weak_ptr<const void> self = life();
    // The list is emptied first, so a callback that starts another draw is queued for the next
    // round. A callback may also destroy the group, so its life is checked before each call.
    for (const Callback<bool>& done : std::exchange(_waiting, {})) {
        if (!self.expired()) done(isReady());
    }
}

/// What is ready takes the place of what was there; what could not be drawn changes nothing.
void ArtGroup::takeDrawn() {
    std::map<std::shared_ptr<const DrawnArt>, std::shared_ptr<const DrawnArt>> newer;
    for (auto& [alias, art] : _arts) {
        if (!art.next || !art.next->set->isSettled()) continue;
        const auto next = std::exchange(art.next, nullptr);
        // `next` is already cleared: the older drawing stays in use, and one failure holds back
        // all arts of that set.
        if (next->set->hasFailed()) continue;
        if (art.drawn) newer[art.drawn] = next;
        art.drawn = next;
    }
    if (newer.empty()) return;
    for (Made& made : _made) {
        // Looked up by the drawing the node came from, not by alias. Its picture number is used
        // again in the new art, so planning a symbol must number its pictures alike at every
        // density.
        const auto found = newer.find(made.art);
        if (found == newer.end() || made.node.expired()) continue;
        made.art = found->second;
        if (made.picture) made.picture->show(made.art->picture(made.number));
    }
}

bool ArtGroup::isReady() const {
    // Without the check for emptiness a group with nothing in it would count as ready, as it does
    // count as cached in isCached.
    return !_isIncomplete && !_arts.empty() &&
           std::ranges::all_of(_arts, [](const auto& art) { return art.second.drawn != nullptr; });
}

bool ArtGroup::isCached() const {
    return std::ranges::all_of(_arts,
                               [](const auto& art) { return art.second.drawn && art.second.drawn->set->isCached(); });
}

NodePtr ArtGroup::make(const std::string& alias, const std::vector<std::string>& parts) {
    const auto found = _arts.find(alias);
    const bool isKnown = found != _arts.end();
    if (isKnown && found->second.drawn) {
        NodePtr made = build(found->second.drawn->root, found->second.drawn, parts);
        for (const std::string& part : parts) made->child(part);  // tells of a missing one
        return made;
    }
    errors().report({.name = "missing art", .text = _label + (isKnown ? " has not drawn " : " has no ") + alias});
    // This node is not in `_made`, so the group's end does not destroy it.
    return std::make_shared<Node>();
}

/// `parts` are those wanted of the children; none means all.
NodePtr ArtGroup::build(const ArtPart& part, const std::shared_ptr<const DrawnArt>& art,
                        const std::vector<std::string>& parts) {
    NodePtr node;
    ArtPicture* picture = nullptr;
    if (part.picture >= 0) {
        const auto made = std::make_shared<ArtPicture>(part.box);
        made->show(art->picture(part.picture));
        if (part.slices) std::apply([&](auto... widths) { made->setSlices(widths...); }, *part.slices);
        picture = made.get();
        node = made;
    } else if (!part.box.isEmpty()) {
        node = std::make_shared<ArtFrame>(part.box);
    } else {
        node = std::make_shared<Node>();
    }
    // Dead entries are cleared only when the list would have to grow. With 8 of 8 places used and
    // 5 nodes gone, 3 remain and nothing is reallocated.
    if (_made.size() == _made.capacity()) std::erase_if(_made, [](const Made& made) { return made.node.expired(); });
    _made.push_back({node, picture, art, part.picture});
    node->setName(part.name);
    node->setPosition(part.place);
    node->setAlpha(part.alpha);
    node->setVisible(part.isVisible);
    for (const ArtPart& child : part.children) {
        if (parts.empty() || std::ranges::find(parts, child.name) != parts.end()) node->add(build(child, art, {}));
    }
    return node;
}

}  // namespace tilvora
