#pragma once

#include "base/Interpolation.h"

#include <algorithm>
#include <span>
#include <stdexcept>
#include <vector>

namespace Base {

/// Bézier curves with any fixed number of control points. Each curve is returned as `precission` points, its ends
/// included. The weights of the control points are computed once, for all curves.
class BezierSampler {
public:
    BezierSampler(int pointsCount, int precission) : mullers(std::size_t(precission)) {
        for (std::size_t step = 0; step < mullers.size(); ++step) {
            const float t = step == 0 ? 0 : float(step) / float(precission - 1);
            // De Casteljau's algorithm, applied to the weights instead of points.
            std::vector<float>& weights = mullers[step];
            weights.assign(std::size_t(std::max(pointsCount, 0)), 0);
            if (weights.empty()) continue;
            weights[0] = 1;
            for (std::size_t degree = 1; degree < weights.size(); ++degree)
                for (std::size_t k = degree + 1; k-- > 0;)
                    weights[k] = weights[k] * (1 - t) + (k > 0 ? weights[k - 1] * t : 0);
        }
    }

    /// Returns the points of the curve. Throws if `nodes` has another number of control points than this sampler.
    std::vector<Vector3> GetSpline(std::span<const Vector3> nodes) const {
        std::vector<Vector3> points;
        for (const std::vector<float>& weights : mullers) {
            if (nodes.size() != weights.size()) throw std::invalid_argument("Wrong points count!");
            Vector3& point = points.emplace_back();
            for (std::size_t k = 0; k < nodes.size(); ++k) point += nodes[k] * weights[k];
        }
        return points;
    }
    std::vector<Vector3> GetSplinePoints(const std::vector<Vector3>& nodes) const { return GetSpline(nodes); }

    /// Returns, for each point of the curve, the rotation of an object that looks along the curve. The first and the
    /// last point have the rotation of their neighbour. Empty if there are fewer than 3 points.
    static std::vector<Quaternion> GetRotationsAsQuaternions(std::span<const Vector3> spline) {
        if (spline.size() < 3) return {};
        const auto segmentRotation = [&](std::size_t from) {
            const Vector3 direction = spline[from + 1] - spline[from];
            return Quaternion::Euler({-std::atan2(direction.y, std::hypot(direction.x, direction.z)) * RadiansToDegrees,
                                      std::atan2(direction.x, direction.z) * RadiansToDegrees, 0});
        };
        std::vector<Quaternion> rotations;
        for (std::size_t i = 0; i < spline.size(); ++i) {
            const std::size_t middle = std::clamp<std::size_t>(i, 1, spline.size() - 2);
            rotations.push_back(Slerp(segmentRotation(middle - 1), segmentRotation(middle), 0.5f));
        }
        return rotations;
    }

    static std::vector<Vector4> GetRotationsAsVec4(std::span<const Vector3> spline) {
        std::vector<Vector4> rotations;
        for (const Quaternion q : GetRotationsAsQuaternions(spline)) rotations.push_back({q.x, q.y, q.z, q.w});
        return rotations;
    }

    static float Factorial(int n) { return n < 2 ? 1 : float(n) * Factorial(n - 1); }

private:
    std::vector<std::vector<float>> mullers; // weights: by step, then by control point
};

} // namespace Base
