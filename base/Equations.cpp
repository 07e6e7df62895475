#include "base/Equations.h"

#include "base/Math.h"

namespace Base {

std::vector<float> SolveCubic(float a, float b, float c, float d) {
    b /= a;
    c /= a;
    d /= a;
    const float middle = -b / 3;
    const float q = (b * b - 3 * c) / 9, r = (2 * b * b * b - 9 * b * c + 27 * d) / 54;
    const float rest = r * r - q * q * q;
    if (rest < 0) {
        const float angle = std::acos(r / std::sqrt(q * q * q)) / 3, third = 2 * Pi / 3, size = -2 * std::sqrt(q);
        return {size * std::cos(angle) + middle, size * std::cos(angle + third) + middle,
                size * std::cos(angle - third) + middle};
    }
    const float s = std::copysign(std::cbrt(std::abs(r) + std::sqrt(rest)), -r), t = s == 0 ? 0 : q / s;
    if (s != 0 && s == t) return {s + t + middle, middle - s};
    return {s + t + middle};
}

} // namespace Base
