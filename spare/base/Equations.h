#pragma once

#include <vector>

namespace Base {

/// Leaves so many digits behind the point, and cuts the rest off.
float Cut(float value, int tail);

/// The real x with a x^3 + b x^2 + c x + d = 0, one for each different solution; `a` is not 0.
std::vector<float> SolveCubic(float a, float b, float c, float d);

/// The four x with x^4 + b x^3 + c x^2 + d x + e = 0; those that are not real are not-a-number.
std::vector<float> SolveQuartic(float b, float c, float d, float e);

} // namespace Base
