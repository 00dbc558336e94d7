/*
 * Moves properties of nodes, or plain numbers through a setter, along an easing curve, and makes
 * calls after a delay. A new motion is listed at once, and the Tween handed back shares it, so
 * delay, targets and calls can still be set before its first step. Each due turn shows the running
 * motions at the current time and then drops those that are over. Time here leaves out the pauses.
 */
#include "device/Tween.h"

#include <algorithm>
#include <cmath>

#include "base/Clock.h"
#include "base/Errors.h"
#include "device/Node.h"

namespace tilvora {

namespace {

struct Handle {
    double (Node::*get)() const;
    void (Node::*set)(double);
};
// Property's values are the indexes into this table, so both must keep the same order. ClipWidth
// has no entry and is dealt with before the table is used.
constexpr Handle HANDLES[] = {{&Node::x, &Node::setX},
                              {&Node::y, &Node::setY},
                              {&Node::width, &Node::setWidth},
                              {&Node::height, &Node::setHeight},
                              {&Node::scaleX, &Node::setScaleX},
                              {&Node::scaleY, &Node::setScaleY},
                              {&Node::rotation, &Node::setRotation},
                              {&Node::alpha, &Node::setAlpha}};

double valueOf(const Node& node, Property property) {
    if (property == Property::ClipWidth) return node.clip() ? node.clip()->width : node.ownBounds().width;
    const Handle& handle = HANDLES[static_cast<int>(property)];
    return (node.*handle.get)();
}

void setValue(Node& node, Property property, double value) {
    if (property == Property::ClipWidth) {
        // A node without a clip starts from its own bounds, so only the width changes what is
        // seen.
        Rect clip = node.clip().value_or(node.ownBounds());
        clip.width = value;
        node.setClip(clip);
    } else {
        // In two steps: builds with sanitizers stop at a single one.
        const Handle& handle = HANDLES[static_cast<int>(property)];
        (node.*handle.set)(value);
    }
}

}  // namespace

struct Tween::Motion {
    struct Track {
        Property property = Property::X;
        double from = 0, to = 0;
    };

    const Owner* owner = nullptr;
    // Owner and node are bare pointers; once this has expired they must not be followed.
    std::weak_ptr<const void> life;
    Node* node = nullptr;  // or a plain number:
    std::optional<Operation> setter;
    std::function<void(double)> set;
    double from = 0, to = 0;

    double start = 0;  // on the clock of the tweens
    double seconds = 0;
    Ease ease = Ease::QuadOut;
    std::vector<Track> tracks;
    Callback<> onStep, onEnd;
    bool hasStarted = false, isForEver = false, isOver = false;

    void begin() {
        hasStarted = true;
        // Read at the first step and not when the tween is made, so after a delay it sets out from
        // where the node is by then.
        for (Track& track : tracks) track.from = valueOf(*node, track.property);
    }

    void show(double part) {
        const double way = eased(ease, part);
        const auto between = [way](double start, double end) { return way == 1 ? end : start + (end - start) * way; };
        if (set) set(between(from, to));
        // Counted by index against the current size, because a setter may stop a property and so
        // erase tracks during the loop.
        for (size_t i = 0; i < tracks.size(); ++i)
            setValue(*node, tracks[i].property, between(tracks[i].from, tracks[i].to));
    }
};

Tween& Tween::delay(double seconds) {
    _motion->start += seconds;
    return *this;
}

Tween& Tween::to(const TweenTo& target) {
    const auto add = [this](Property property, const std::optional<double>& to) {
        if (to) _motion->tracks.push_back({property, 0, *to});
    };
    add(Property::X, target.x);
    add(Property::Y, target.y);
    add(Property::Width, target.width);
    add(Property::Height, target.height);
    // A common scale wins over the single ones.
    add(Property::ScaleX, target.scale ? target.scale : target.scaleX);
    add(Property::ScaleY, target.scale ? target.scale : target.scaleY);
    add(Property::Rotation, target.rotation);
    add(Property::Alpha, target.alpha);
    add(Property::ClipWidth, target.clipWidth);
    return *this;
}

Tween& Tween::ease(Ease ease) {
    _motion->ease = ease;
    return *this;
}

Tween& Tween::forEver() {
    _motion->isForEver = true;
    return *this;
}

Tween& Tween::onEnd(Callback<> call) {
    _motion->onEnd = std::move(call);
    return *this;
}

Tween& Tween::onStep(Callback<> call) {
    _motion->onStep = std::move(call);
    return *this;
}

Tweens::Tweens() {
    loop().join(Phase::Frame, this);
}

Tweens::~Tweens() {
    loop().leave(this);
}

double Tweens::now() const {
    // Paused at 10 with 2 seconds of earlier pauses, this stands at 8. Resumed at 15, the pauses
    // add up to 7 and it goes on from 8, so no motion jumps.
    return _pausedAt.value_or(Clock::current().seconds()) - _pauses;
}

Tween Tweens::add(const Owner* owner, double seconds) {
    auto motion = std::make_shared<Tween::Motion>();
    motion->owner = owner;
    motion->life = owner->life();
    motion->start = now();
    motion->seconds = seconds;
    _motions.push_back(motion);
    return Tween(std::move(motion));
}

Tween Tweens::move(Node* node, double seconds) {
    Tween tween = add(node, seconds);
    tween._motion->node = node;
    return tween;
}

Tween Tweens::move(const Owner* owner, const Operation& setter, std::function<void(double)> set, double from, double to,
                   double seconds) {
    Tween tween = add(owner, seconds);
    Tween::Motion& motion = *tween._motion;
    motion.setter = setter;
    motion.set = std::move(set);
    motion.from = from;
    motion.to = to;
    return tween;
}

Tween Tweens::wait(const Owner* owner) {
    // With a length of 0 its first step is also its last, which leaves just the delay and the call
    // at the end.
    return add(owner, 0);
}

void Tweens::stop(const Owner* owner) {
    // Only marked, since this may be called from a step while turn is at work. A stopped motion
    // does not call onEnd.
    for (const auto& motion : _motions) motion->isOver |= motion->owner == owner;
}

void Tweens::stop(const Node* node, Property property) {
    const auto isIt = [property](const auto& track) { return track.property == property; };
    for (const auto& motion : _motions) {
        // The other properties go on; the motion is over when this took its last one.
        if (motion->node == node && std::erase_if(motion->tracks, isIt) > 0 && motion->tracks.empty())
            motion->isOver = true;
    }
}

void Tweens::stop(const Owner* owner, const Operation& setter) {
    for (const auto& motion : _motions) motion->isOver |= motion->owner == owner && motion->setter == setter;
}

double Tweens::growthOf(const Node& node) const {
    double growth = 1;
    for (const auto& motion : _motions) {
        if (motion->node != &node || motion->isOver || motion->isForEver || motion->start > now()) continue;
        for (const Tween::Motion::Track& track : motion->tracks) {
            // Halfway from 0 to 1, at a scale of 0.5, the node has still to grow by 2.
            if (track.property == Property::ScaleX && node.scaleX() != 0) growth = std::abs(track.to / node.scaleX());
        }
    }
    return growth;
}

void Tweens::pauseAll() {
    if (!_pausedAt) _pausedAt = Clock::current().seconds();
}

void Tweens::resumeAll() {
    if (!_pausedAt) return;
    _pauses += Clock::current().seconds() - *_pausedAt;
    _pausedAt.reset();
}

void Tweens::takeOver(const Tween::Motion& starter) {
    for (const auto& motion : _motions) {
        // Two motions of one property would pull it to and fro, so the one that starts takes it
        // from those already under way. These keep their other properties and still call onEnd at
        // their time. One that waits is left alone and takes over when it starts itself.
        if (motion.get() == &starter || !motion->hasStarted || motion->owner != starter.owner) continue;
        if (starter.setter && motion->setter == starter.setter) motion->set = nullptr;
        std::erase_if(motion->tracks, [&](const auto& track) {
            return std::ranges::find(starter.tracks, track.property, &Tween::Motion::Track::property) !=
                   starter.tracks.end();
        });
    }
}

void Tweens::turn() {
    if (_pausedAt || _motions.empty() || Clock::current().seconds() < _next) return;
    _next = Clock::current().seconds() + _step;
    const double time = now();
    const auto motions = _motions;  // a step may make new ones, which wait for the next tick
    for (const auto& motion : motions) {
        if (motion->isOver || motion->start > time) continue;
        if (motion->life.expired()) {
            motion->isOver = true;
            continue;
        }
        if (!motion->hasStarted) {
            motion->begin();
            takeOver(*motion);
        }
        double part = motion->seconds > 0 ? (time - motion->start) / motion->seconds : 1;
        // A motion for ever without a length ends after one step, as it has nothing to swing
        // through.
        const bool isLast = part >= 1 && !(motion->isForEver && motion->seconds > 0);
        if (isLast) {
            part = 1;
        } else if (motion->isForEver) {
            // There and back again: 1.25 lengths show 0.75, and 2.25 show 0.25.
            part = std::fmod(part, 2);
            part = part > 1 ? 2 - part : part;
        }
        // Each of the three may stop the movement or end what it moves.
        guarded([&] { motion->show(part); });
        // Also called for the last step, before onEnd.
        if (!motion->isOver && !motion->life.expired()) guarded(motion->onStep);
        if (!isLast || motion->isOver || motion->life.expired()) continue;
        motion->isOver = true;
        guarded(motion->onEnd);
    }
    std::erase_if(_motions, [](const auto& motion) { return motion->isOver; });
}

double Tweens::rest() const {
    if (_pausedAt) return FOREVER;
    double next = FOREVER;
    for (const auto& motion : _motions) {
        if (!motion->isOver && !motion->life.expired()) next = std::min(next, motion->start - now());
    }
    // A running motion started in the past and gives a negative number, so the time to the next
    // step decides. One that waits 2 seconds lets the loop rest that long.
    return next == FOREVER ? FOREVER : std::max(next, _next - Clock::current().seconds());
}

}  // namespace tilvora
