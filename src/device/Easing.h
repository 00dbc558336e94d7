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
    BackOut,  // these overshoot: once, a little
    ElasticOut,
    ElasticInOut,
};

/// How far a movement is when that part of its time has passed; both from 0 to 1.
double eased(Ease ease, double time);

}  // namespace tilvora
