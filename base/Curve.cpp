/*
 * Evaluates piecewise cubic curves. The constructor sorts the keys once, and At() relies on that
 * order to find the two keys around a time by binary search, then blends their values and slopes.
 */
#include "base/Curve.h"

#include <algorithm>
#include <cmath>

namespace Base {

namespace {

bool Earlier(const CurveKey& a, const CurveKey& b) { return a.time < b.time; }

float Hermite(const CurveKey& a, const CurveKey& b, float time) {
    if (std::isinf(a.outTangent) || std::isinf(b.inTangent)) return a.value;
    const float length = b.time - a.time;
    // Slopes are per unit of time, so they are multiplied by the length to fit `t`, which runs
    // from 0 to 1.
    const float t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * a.value + (t3 - 2 * t2 + t) * length * a.outTangent + (3 * t2 - 2 * t3) * b.value +
           (t3 - t2) * length * b.inTangent;
}

} // namespace

Curve::Curve(std::vector<CurveKey> unordered) : keys(std::move(unordered)) {
    std::stable_sort(keys.begin(), keys.end(), Earlier);
}

Curve Curve::Constant(float value) { return Curve({{0, value}}); }

Curve Curve::Linear(CurveKey from, CurveKey to) {
    const float slope = from.time == to.time ? 0 : (to.value - from.value) / (to.time - from.time);
    return Curve({{from.time, from.value, slope, slope}, {to.time, to.value, slope, slope}});
}

Curve Curve::EaseInOut(CurveKey from, CurveKey to) { return Curve({{from.time, from.value}, {to.time, to.value}}); }

float Curve::At(float time) const {
    if (keys.empty()) return 0;
    // Finds the first key later than `time`, so the two keys given to Hermite() differ in time and
    // the length is above 0.
    const auto next = std::upper_bound(keys.begin(), keys.end(), CurveKey{time}, Earlier);
    if (next == keys.begin()) return next->value;
    return next == keys.end() ? keys.back().value : Hermite(next[-1], *next, time);
}

} // namespace Base
