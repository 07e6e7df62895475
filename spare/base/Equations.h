#pragma once

#include <vector>

namespace Base {

/// Cuts off all digits after the first `tail` decimal places.
float Cut(float value, int tail);

/// Returns all different real solutions of a x^3 + b x^2 + c x + d = 0. `a` must not be 0.
std::vector<float> SolveCubic(float a, float b, float c, float d);

/// Returns the four solutions of x^4 + b x^3 + c x^2 + d x + e = 0. Those that are not real are NaN.
std::vector<float> SolveQuartic(float b, float c, float d, float e);

} // namespace Base
