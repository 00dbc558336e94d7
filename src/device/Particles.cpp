/*
 * Turns the XML text of a particle effect into a ParticleLook and flies particles by it.
 * Emitter::start sets the time to emit and joins the frame tick; while there is anything to do,
 * onTick ages the particles, drops the dead, lets out new ones and reports changed content. emit
 * draws a particle's start values and its changes per second from the look, so advance needs
 * nothing random. Places are in the node's own coordinates, and a look read from a file has its
 * source at their origin.
 */
#include "device/Particles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "base/Fields.h"
#include "base/Frames.h"

namespace tilvora {

namespace {

constexpr double DEGREE = std::numbers::pi / 180;

double numberIn(const Xml& xml, const char* name, const char* attribute = "value") {
    const double number = toReal(xml.child(name).attribute(attribute));
    // NaN and infinity become 0 here, so the clamp and the cast to int in readParticles meet only
    // finite numbers.
    return std::isfinite(number) ? number : 0;
}

ParticleLook::Spread spreadOf(const Xml& xml, const char* value, const char* variance) {
    return {numberIn(xml, value), numberIn(xml, variance)};
}

ParticleLook::Colour4 colourOf(const Xml& xml, const char* name) {
    return {numberIn(xml, name, "red"), numberIn(xml, name, "green"), numberIn(xml, name, "blue"),
            numberIn(xml, name, "alpha")};
}

/// In the files angles begin at the left.
Point onCircle(double angle, double radius) {
    return {-std::cos(angle) * radius, -std::sin(angle) * radius};
}

/// Calls `change(part of a, part of b)` for each of the four.
template <class Change>
ParticleLook::Colour4 each(const ParticleLook::Colour4& a, const ParticleLook::Colour4& b, Change change) {
    // The braces fix the order of the four calls from left to right. emit needs that, since its
    // `change` draws random numbers and one seed has to give the same particles.
    return {change(a.red, b.red), change(a.green, b.green), change(a.blue, b.blue), change(a.alpha, b.alpha)};
}

}  // namespace

std::optional<ParticleLook> readParticles(std::string_view text) {
    const std::optional<Xml> file = parseXml(text);
    if (!file || !file->child("maxParticles")) return std::nullopt;
    const Xml& xml = *file;
    constexpr double MOST = 2000, ONE = 1;  // ONE: what the file calls adding one's own light
    ParticleLook look;
    look.picture = xml.child("texture").attribute("name");
    look.isRadial = numberIn(xml, "emitterType") == 1;
    look.most = static_cast<int>(std::clamp(numberIn(xml, "maxParticles"), 0.0, MOST));
    look.x.variance = numberIn(xml, "sourcePositionVariance", "x");
    look.y.variance = numberIn(xml, "sourcePositionVariance", "y");
    look.life = spreadOf(xml, "particleLifeSpan", "particleLifespanVariance");
    look.angle = spreadOf(xml, "angle", "angleVariance");
    look.speed = spreadOf(xml, "speed", "speedVariance");
    look.startSize = spreadOf(xml, "startParticleSize", "startParticleSizeVariance");
    look.endSize = spreadOf(xml, "finishParticleSize",
                            xml.child("FinishParticleSizeVariance") ? "FinishParticleSizeVariance"  // both are found
                                                                    : "finishParticleSizeVariance");
    look.startRotation = spreadOf(xml, "rotationStart", "rotationStartVariance");
    look.endRotation = spreadOf(xml, "rotationEnd", "rotationEndVariance");
    look.gravity = {numberIn(xml, "gravity", "x"), numberIn(xml, "gravity", "y")};
    look.radial = spreadOf(xml, "radialAcceleration", "radialAccelVariance");
    look.tangential = spreadOf(xml, "tangentialAcceleration", "tangentialAccelVariance");
    look.largestRadius = spreadOf(xml, "maxRadius", "maxRadiusVariance");
    look.smallestRadius = spreadOf(xml, "minRadius", "minRadiusVariance");
    look.turning = spreadOf(xml, "rotatePerSecond", "rotatePerSecondVariance");
    look.startColour = colourOf(xml, "startColor");
    look.startColourVariance = colourOf(xml, "startColorVariance");
    look.endColour = colourOf(xml, "finishColor");
    look.endColourVariance = colourOf(xml, "finishColorVariance");
    look.isAdding = numberIn(xml, "blendFuncDestination") == ONE;
    return look;
}

Emitter::Emitter(ParticleLook itsLook, Texture picture, uint64_t seed)
    : look(std::move(itsLook)), _picture(std::move(picture)), _random(seed) {
    setTouchable(false);
}

void Emitter::onDestroyed() {
    _particles.clear();
    _picture = {};
}

void Emitter::start(double seconds) {
    // Only the time is replaced: flying particles and the fraction in _owed stay. Infinity less a
    // tick is still infinity, so the start without a time never runs out.
    _left = seconds;
    frames().listen(this, &Emitter::onTick);
}

void Emitter::start() {
    start(std::numeric_limits<double>::infinity());
}

double Emitter::any(const ParticleLook::Spread& spread) {
    // A draw from 0 to 1 becomes -1 to 1: value 50 and variance 10 with a draw of 0.25 give 50 +
    // 10 * -0.5 = 45.
    return spread.value + spread.variance * (_random.real() * 2 - 1);
}

void Emitter::emit() {
    Particle particle{};
    // At least 0.01 seconds, so that the divisions by life below stay finite.
    particle.left = std::max(any(look.life), 0.01);
    const double life = particle.left;
    particle.place = {any(look.x), any(look.y)};
    particle.angle = any(look.angle) * DEGREE;
    const double speed = any(look.speed);
    particle.speed = {speed * std::cos(particle.angle), speed * std::sin(particle.angle)};
    particle.radial = any(look.radial);
    particle.tangential = any(look.tangential);
    particle.radius = any(look.largestRadius);
    // Steps are per second and reach the end value just when the life is over: from radius 100 to
    // 20 in 2 seconds is -40.
    particle.radiusStep = (any(look.smallestRadius) - particle.radius) / life;
    particle.turning = any(look.turning) * DEGREE;
    if (look.isRadial) particle.place = onCircle(particle.angle, particle.radius);
    particle.size = std::max(any(look.startSize), 0.1);
    particle.sizeStep = (std::max(any(look.endSize), 0.1) - particle.size) / life;
    particle.rotation = any(look.startRotation) * DEGREE;
    particle.rotationStep = (any(look.endRotation) * DEGREE - particle.rotation) / life;
    // Both ends are clamped before the step is taken from them, so a colour stays within 0 to 1 on
    // its way, but for rounding.
    const auto spread = [this](double value, double variance) { return std::clamp(any({value, variance}), 0.0, 1.0); };
    particle.colour = each(look.startColour, look.startColourVariance, spread);
    const ParticleLook::Colour4 end = each(look.endColour, look.endColourVariance, spread);
    particle.colourStep = each(particle.colour, end, [=](double from, double to) { return (to - from) / life; });
    _particles.push_back(particle);
}

bool Emitter::advance(Particle& particle, double seconds) const {
    particle.left -= seconds;
    if (particle.left <= 0) return false;
    if (look.isRadial) {
        particle.angle += particle.turning * seconds;
        particle.radius += particle.radiusStep * seconds;
        particle.place = onCircle(particle.angle, particle.radius);
    } else {
        const double dx = particle.place.x, dy = particle.place.y;
        // The floor of 0.01 avoids a division by zero at the source, where the direction becomes
        // (0, 0) and neither radial nor tangential pull acts. (-outY, outX) is the way outwards
        // turned by a quarter.
        const double away = std::max(std::hypot(dx, dy), 0.01), outX = dx / away, outY = dy / away;
        particle.speed.x += seconds * (look.gravity.x + outX * particle.radial - outY * particle.tangential);
        particle.speed.y += seconds * (look.gravity.y + outY * particle.radial + outX * particle.tangential);
        particle.place.x += particle.speed.x * seconds;
        particle.place.y += particle.speed.y * seconds;
    }
    particle.size += particle.sizeStep * seconds;
    particle.rotation += particle.rotationStep * seconds;
    particle.colour =
        each(particle.colour, particle.colourStep, [=](double value, double step) { return value + step * seconds; });
    return true;
}

void Emitter::onTick() {
    // Stops listening only when no particle is left, one tick after the contentChanged that
    // reported the last one gone.
    if (_left <= 0 && _particles.empty()) return frames().unlisten(this, &Emitter::onTick);
    std::erase_if(_particles, [this](Particle& particle) { return !advance(particle, Frames::SECONDS); });
    // With `most` 100 and a life of 2 seconds, 50 are due each second and about 100 fly at a time.
    // New ones come after the others have moved, so they are first drawn where they were born.
    if (_left > 0) {
        _left -= Frames::SECONDS;
        // As many as keep the number steady.
        _owed += look.most / std::max(look.life.value, 0.01) * Frames::SECONDS;
        // The fraction below 1 waits in _owed for a later tick. When the number is full, due
        // particles are dropped and not saved up, so no burst follows.
        for (; _owed >= 1; --_owed) {
            if (static_cast<int>(_particles.size()) < look.most) emit();
        }
    }
    contentChanged();
}

Rect Emitter::paintBox() const {
    Rect box;
    for (const Particle& particle : _particles) {
        // Half the diagonal covers the square at any turn: size 10 reaches 7.07 from its middle.
        const double reach = particle.size * std::numbers::sqrt2 / 2;
        box = box.united({particle.place.x - reach, particle.place.y - reach, 2 * reach, 2 * reach});
    }
    return box;
}

void Emitter::paint(Painter& painter) const {
    for (const Particle& particle : _particles) {
        const double cosine = std::cos(particle.rotation), sine = std::sin(particle.rotation);
        const auto byte = [](double part) { return static_cast<uint32_t>(std::clamp(part, 0.0, 1.0) * 255 + 0.5); };
        const uint32_t rgb =
            byte(particle.colour.red) << 16 | byte(particle.colour.green) << 8 | byte(particle.colour.blue);
        const double size = std::max(particle.size, 0.0);
        // The box lies around (0, 0), so the matrix turns the picture about its middle and then
        // moves it to its place.
        painter.spark(_picture, {cosine, sine, -sine, cosine, particle.place.x, particle.place.y},
                      {-size / 2, -size / 2, size, size}, {rgb, std::clamp(particle.colour.alpha, 0.0, 1.0)},
                      look.isAdding);
    }
}

}  // namespace tilvora
