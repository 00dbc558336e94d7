#pragma once

namespace tilvora {

enum class Ease {
    Linear,
    SineIn,
    SineOut,
    SineInOut,
    QuadIn,
    QuadOut,
    CubicOut,
    CubicInOut,
    QuintOut,
    ElasticOut,  // these two overshoot
    ElasticInOut,
};

/// How far a movement is when that part of its time has passed; both from 0 to 1.
double eased(Ease ease, double time);

}  // namespace tilvora
