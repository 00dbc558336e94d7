#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Random.h"
#include "device/Node.h"
#include "device/Painter.h"

namespace tilvora {

/// An effect as a Particle Designer file describes it. Values come with how much they differ from particle to particle.
struct ParticleLook {
    struct Spread {
        double value = 0, variance = 0;
    };
    struct Colour4 {
        double red = 1, green = 1, blue = 1, alpha = 1;
    };
    std::string picture;    // the name of each particle's
    bool isRadial = false;  // on circles around the source instead of thrown
    int most = 100;
    Spread x, y;  // around the source
    Spread life{1, 0}, angle, speed;
    Spread startSize{32, 0}, endSize, startRotation, endRotation;  // degrees
    Point gravity;
    Spread radial, tangential;                      // accelerations, when thrown
    Spread largestRadius, smallestRadius, turning;  // when radial; degrees a second
    Colour4 startColour, startColourVariance{0, 0, 0, 0}, endColour, endColourVariance{0, 0, 0, 0};
    bool isAdding = false;  // its light is added to what lies below
};

/// None when the text is no such file.
std::optional<ParticleLook> readParticles(std::string_view xml);

/// Lets particles fly. It has neither size nor touch; it moves with the frame tick. The same seed gives the same
/// particles.
class Emitter : public Node {
public:
    Emitter(ParticleLook look, Texture picture, uint64_t seed = 1);

    /// Lets new ones out for that long, or without end; starting again restarts the time.
    void start(double seconds);
    void start();
    bool isEmitting() const { return _left > 0; }
    size_t count() const { return _particles.size(); }

    /// Its look may be changed while it emits: what is born from then on has it.
    ParticleLook look;

    void onTick();

protected:
    void onDestroyed() override;
    void paint(Painter& painter) const override;
    Rect paintBox() const override;

private:
    struct Particle {
        Point place, speed;
        double radial, tangential, radius, radiusStep, angle, turning;
        double size, sizeStep, rotation, rotationStep;
        ParticleLook::Colour4 colour, colourStep;
        double left;  // seconds to live
    };

    void emit();
    bool advance(Particle& particle, double seconds) const;
    double any(const ParticleLook::Spread& spread);

    Texture _picture;
    Random _random;
    std::vector<Particle> _particles;
    double _left = 0, _owed = 0;  // seconds to emit, and particles that are due
};

}  // namespace tilvora
