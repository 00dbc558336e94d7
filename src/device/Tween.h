#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "base/Callback.h"
#include "base/Current.h"
#include "base/Loop.h"
#include "device/Easing.h"

namespace tilvora {

class Node;

enum class Property { X, Y, Width, Height, ScaleX, ScaleY, Rotation, Alpha, ClipWidth };

/// Where a tween leads; what is not named stays as it is.
struct TweenTo {
    std::optional<double> x, y, width, height, scale, scaleX, scaleY, rotation, alpha, clipWidth;
};

/// A movement; it can be told more until its first tick.
///
///     tween(tile, 0.35).delay(0.1).to({.x = 10, .y = 20}).ease(Ease::SineOut).then(this, &Board::onTileLanded);
///
/// Start values are read when it starts, after its delay. It then takes its properties over, for good, from whatever
/// moved them. It ends silently with its node.
class Tween {
public:
    Tween& delay(double seconds);
    Tween& to(const TweenTo& target);
    Tween& ease(Ease ease);
    /// There and back until it is stopped.
    Tween& forEver();

    template <class Class, class Member, class... Args>
    Tween& then(Class* owner, Member operation, Args... args) {
        return onEnd({owner, operation, args...});
    }
    /// After every step.
    template <class Class, class Member>
    Tween& each(Class* owner, Member operation) {
        return onStep({owner, operation});
    }

private:
    friend class Tweens;
    struct Motion;
    explicit Tween(std::shared_ptr<Motion> motion) : _motion(std::move(motion)) {}
    Tween& onEnd(Callback<> call);
    Tween& onStep(Callback<> call);

    std::shared_ptr<Motion> _motion;
};

/// All movements. They stand still while the display does, and go on from where they stood.
class Tweens : public LoopPart, public Current<Tweens> {
public:
    Tweens();
    ~Tweens();

    Tween move(Node* node, double seconds);
    Tween move(const Owner* owner, const Operation& setter, std::function<void(double)> set, double from, double to,
               double seconds);
    /// Moves nothing, but has an end: a delayed call that waits while the display stands still.
    Tween wait(const Owner* owner);
    void stop(const Owner* owner);
    void stop(const Node* node, Property property);
    void stop(const Owner* owner, const Operation& setter);
    /// How many times larger the movements under way will have made the node when they end; 1 for most.
    double growthOf(const Node& node) const;

    void pauseAll();
    void resumeAll();

    /// The display's own pace; 60 a second until it is known.
    void setStep(double seconds) { _step = seconds; }

    void turn() override;
    double rest() const override;

private:
    double now() const;
    Tween add(const Owner* owner, double seconds);
    void takeOver(const Tween::Motion& starter);

    std::vector<std::shared_ptr<Tween::Motion>> _motions;
    double _step = 1.0 / 60;
    double _next = 0;  // when the next step is due
    std::optional<double> _pausedAt;
    double _pauses = 0;  // seconds in all
};

inline Tweens& tweens() {
    return Tweens::current();
}

inline Tween tween(Node* node, double seconds) {
    return tweens().move(node, seconds);
}
template <class AnyNode>
Tween tween(const std::shared_ptr<AnyNode>& node, double seconds) {
    return tweens().move(node.get(), seconds);
}
/// Moves any plain number: calls `owner->setter(value)` at every step.
template <class Class, class Member>
Tween tween(Class* owner, Member setter, double from, double to, double seconds) {
    return tweens().move(owner, Operation(setter), [=](double value) { (owner->*setter)(value); }, from, to, seconds);
}

/// What it moves stays where it is, no end is told.
inline void stopTweens(const Owner* owner) {
    tweens().stop(owner);
}
inline void stopTweens(const Node* node, Property property) {
    tweens().stop(node, property);
}
template <class AnyNode>
void stopTweens(const std::shared_ptr<AnyNode>& node) {
    tweens().stop(node.get());
}
template <class AnyNode>
void stopTweens(const std::shared_ptr<AnyNode>& node, Property property) {
    tweens().stop(node.get(), property);
}
template <class Member>
    requires std::is_member_function_pointer_v<Member>
void stopTweens(const Owner* owner, Member setter) {
    tweens().stop(owner, Operation(setter));
}

}  // namespace tilvora
