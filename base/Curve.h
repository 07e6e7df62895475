#pragma once

#include <vector>

namespace Base {

/// Key of a curve, with the slopes before and after it. Next to an infinite slope, the curve keeps the value of the
/// earlier key until the later one.
struct CurveKey {
    float time = 0, value = 0;
    float inTangent = 0, outTangent = 0;

    friend bool operator==(const CurveKey&, const CurveKey&) = default;
};

/// Smooth curve through its keys; constant before the first and after the last one. A curve without keys means "no
/// curve": it tests false, and its value is 0.
class Curve {
public:
    Curve() = default;
    explicit Curve(std::vector<CurveKey> keys);

    static Curve Constant(float value);
    static Curve Linear(CurveKey from = {0, 0}, CurveKey to = {1, 1});
    static Curve EaseInOut(CurveKey from = {0, 0}, CurveKey to = {1, 1});

    explicit operator bool() const { return !keys.empty(); }
    float At(float time) const;
    /// Returns the time of the last key.
    float Duration() const { return keys.empty() ? 0 : keys.back().time; }

    /// Sorted by time.
    const std::vector<CurveKey>& Keys() const { return keys; }

    friend bool operator==(const Curve&, const Curve&) = default;

private:
    std::vector<CurveKey> keys;
};

} // namespace Base
