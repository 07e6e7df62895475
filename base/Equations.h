#pragma once

#include <vector>

namespace Base {

/// The real x with a x^3 + b x^2 + c x + d = 0, one for each different solution; `a` is not 0.
std::vector<float> SolveCubic(float a, float b, float c, float d);

} // namespace Base
