/*
 * Turns linear progress into eased progress, by formula or by a designer's curve. At() splits the
 * number of a kind into a family and a form, and derives the three forms from the family's single
 * "in" formula. CurveNamed() samples At() for every kind on its first call and hands out copies
 * after that.
 */
#include "engine/motion/Ease.h"

#include "base/Math.h"

#include <algorithm>
#include <cmath>

namespace Engine {

namespace {

// Four parabolas. The first reaches 1 at t = 1 / 2.75, because the strength is 2.75 squared; the
// later ones dip to 0.75, 0.9375 and 0.984375 between their touches of 1.
float Bounce(float t) { // the "out" form
    constexpr float strength = 7.5625f, part = 2.75f;
    if (t < 1 / part) return strength * t * t;
    if (t < 2 / part) return t -= 1.5f / part, strength * t * t + 0.75f;
    if (t < 2.5f / part) return t -= 2.25f / part, strength * t * t + 0.9375f;
    return t -= 2.625f / part, strength * t * t + 0.984375f;
}

enum class Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce }; // in the order of Ease::Kind

/// Each family has one formula, for its "in" form; "out" is the same seen from the end.
float In(Family family, float t, float overshoot) {
    switch (family) {
    case Family::Sine: return 1 - std::cos(t * Base::Pi / 2);
    case Family::Quad: return t * t;
    case Family::Cubic: return t * t * t;
    case Family::Quart: return t * t * t * t;
    case Family::Quint: return t * t * t * t * t;
    // The formula alone would give about 0.001 at the start instead of 0.
    case Family::Expo: return t <= 0 ? 0 : std::exp2(10 * (t - 1));
    case Family::Circ: return 1 - std::sqrt(1 - t * t);
    case Family::Back: return t * t * ((overshoot + 1) * t - overshoot);
    case Family::Elastic:
        return t <= 0 || t >= 1 ? t : -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Base::Pi / 0.3f);
    case Family::Bounce: break;
    }
    return 1 - Bounce(1 - t);
}

} // namespace

// Copies of this ease share one copy of the curve. At() asks the curve first, so `kind` has no
// effect here.
Ease::Ease(const Base::Curve& curve) : curve(std::make_shared<Base::Curve>(curve)) {}

Ease Ease::Named(std::string_view name) { return Base::ValueOf<Kind>(name).value_or(OutQuad); }

static Base::Curve CurveOf(const Ease& ease) {
    constexpr int steps = 24;
    constexpr float interval = 1.0f / steps, delta = interval / 16;
    std::vector<Base::CurveKey> keys;
    for (int i = 0; i <= steps; ++i) {
        const float time = interval * static_cast<float>(i);
        // The slope is measured across a small distance on both sides of the key. At 0 and 1 one
        // side is cut off, hence the division by the actual distance.
        const float before = std::max(time - delta, 0.0f), after = std::min(time + delta, 1.0f);
        const float slope = (ease.At(after) - ease.At(before)) / (after - before);
        keys.push_back({time, ease.At(time), slope, slope});
    }
    return Base::Curve(std::move(keys));
}

std::optional<Base::Curve> Ease::CurveNamed(std::string_view name) {
    static const auto curves = [] { // made only once, since many components have such curves
        std::vector<Base::Curve> result;
        for (int kind = Linear; kind <= InOutBounce; ++kind) result.push_back(CurveOf(static_cast<Kind>(kind)));
        return result;
    }();
    const auto kind = Base::ValueOf<Kind>(name);
    // The kind serves as index, since the list was filled in enum order from Linear = 0.
    return kind ? std::optional(curves[*kind]) : std::nullopt;
}

float Ease::At(float progress) const {
    if (curve) return curve->At(progress);
    if (kind == Linear) return progress;
    // OutBack is 23: 22 / 3 gives 7, which is Back, and the remainder 1 means "out".
    const auto family = static_cast<Family>((kind - 1) / 3);
    switch ((kind - 1) % 3) {
    case 0: return In(family, progress, overshoot);
    case 1: return 1 - In(family, 1 - progress, overshoot);
    default:
        // A movement that overshoots at both ends does so a little more at each.
        const float scaledOvershoot = overshoot * 1.525f;
        // Each half is the "in" form at double speed and half height: InOutQuad gives 0.125 at
        // 0.25 and 0.875 at 0.75.
        return progress < 0.5f ? In(family, 2 * progress, scaledOvershoot) / 2
                               : 1 - In(family, 2 - 2 * progress, scaledOvershoot) / 2;
    }
}

} // namespace Engine
