/*
 * Solves cubic and quartic equations by closed formulas, and cuts numbers to some decimal places.
 * SolveQuartic takes the first solution of SolveCubic as a helper value, so it depends on that
 * list never being empty.
 */
#include "spare/base/Equations.h"

#include "base/Math.h"
#include "base/Numbers.h"

namespace Base {

float Cut(float value, int tail) {
    // Cut(2.789, 2) scales to 278.9, drops the fraction and returns 2.78.
    const float factor = std::pow(10.0f, static_cast<float>(tail));
    return static_cast<float>(Truncate(value * factor)) / factor;
}

std::vector<float> SolveCubic(float a, float b, float c, float d) {
    b /= a;
    c /= a;
    d /= a;
    const float middle = -b / 3;
    const float q = (b * b - 3 * c) / 9, r = (2 * b * b * b - 9 * b * c + 27 * d) / 54;
    const float discriminant = r * r - q * q * q;
    if (discriminant < 0) {
        // Three different solutions. q is positive here, because q^3 is greater than r^2, so the
        // roots and the division are defined.
        const float angle = std::acos(r / std::sqrt(q * q * q)) / 3, third = 2 * Pi / 3, size = -2 * std::sqrt(q);
        return {size * std::cos(angle) + middle, size * std::cos(angle + third) + middle,
                size * std::cos(angle - third) + middle};
    }
    const float s = std::copysign(std::cbrt(std::abs(r) + std::sqrt(discriminant)), -r), t = s == 0 ? 0 : q / s;
    // Equal parts mean a double solution, listed once: x^3 - 3x + 2 has q = r = 1 and s = t = -1,
    // which gives -2 and 1.
    if (s != 0 && s == t) return {s + t + middle, middle - s};
    return {s + t + middle};
}

std::vector<float> SolveQuartic(float b, float c, float d, float e) {
    const float q = b * b * b / 8 - b * c / 2 + d;
    if (q == 0) { // symmetric around -b / 4: a quadratic of the square of the distance from there
        const float middle = -b / 4, p = c - 3 * b * b / 8;
        const float constantTerm = e - b * d / 4 + b * b * c / 16 - 3 * b * b * b * b / 256;
        // For x^4 - 5x^2 + 4, p is -5 and the root 3, so the distances are 2 and 1.
        const float root = std::sqrt(p * p - 4 * constantTerm);
        const float far = std::sqrt((root - p) / 2), near = std::sqrt((-p - root) / 2);
        return {middle + far, middle - far, middle + near, middle - near};
    }
    // Ferrari's method: a solution `y` of the resolvent cubic splits the quartic into two quadratics.
    const float y = SolveCubic(1, -c, b * d - 4 * e, -(d * d + (b * b - 4 * c) * e)).front();
    // With q = 0, s could be 0 and m / s undefined, hence the separate case above.
    const float s = std::sqrt(b * b / 4 - c + y), k = b * b / 2 - c - y, m = 2 * q;
    const float first = std::sqrt(k - m / s), second = std::sqrt(k + m / s);
    return {(-b / 2 + s + first) / 2, (-b / 2 + s - first) / 2, (-b / 2 - s + second) / 2, (-b / 2 - s - second) / 2};
}

} // namespace Base
