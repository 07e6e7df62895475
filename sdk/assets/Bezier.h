#pragma once

#include "base/Math.h"

#include <vector>

namespace Modules::General::Bezier {

using Base::Vector3;

/// At `t` from 0 to 1. Pivots are control points: the curve leans towards them.
Vector3 GetLinearPoint(Vector3 start, Vector3 end, float t);
Vector3 GetQuadraticPoint(Vector3 start, Vector3 end, Vector3 pivot, float t);
Vector3 GetCubicPoint(Vector3 start, Vector3 end, Vector3 pivot1, Vector3 pivot2, float t);

/// Points in equal steps of `t`. The last one is the end; the start is not among them.
std::vector<Vector3> GetLinearCurve(Vector3 start, Vector3 end, int pointsCount);
std::vector<Vector3> GetQuadraticCurve(Vector3 start, Vector3 end, Vector3 pivot, int pointsCount);
/// A bow to the right of the way, seen from above, or to the left when `curviness` is below 0.
std::vector<Vector3> GetQuadraticCurve(Vector3 start, Vector3 end, float curviness, int pointsCount);
std::vector<Vector3> GetCubicCurve(Vector3 start, Vector3 end, Vector3 pivot1, Vector3 pivot2, int pointsCount);

} // namespace Modules::General::Bezier
