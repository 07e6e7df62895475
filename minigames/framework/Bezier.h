#pragma once

#include "base/Interpolation.h"

#include <stdexcept>
#include <vector>

namespace QuonMinigames {

/// A curve that any number of points pull at, in so many even steps. Their shares are worked out once for all curves.
class Bezier {
public:
    Bezier(int pointsCount, int precission) : mullers(std::size_t(precission)) {
        for (std::size_t step = 0; step < mullers.size(); ++step) {
            const float t = float(step) / float(precission - 1);
            // Each point takes over from the one before it.
            std::vector<float>& shares = mullers[step];
            shares.assign(std::size_t(pointsCount), 0);
            shares[0] = 1;
            for (std::size_t last = 1; last < shares.size(); ++last)
                for (std::size_t k = last + 1; k-- > 0;)
                    shares[k] = shares[k] * (1 - t) + (k > 0 ? shares[k - 1] * t : 0);
        }
    }

    std::vector<Base::Vector3> GetSplinePoints(const std::vector<Base::Vector3>& nodes) const {
        std::vector<Base::Vector3> points;
        for (const std::vector<float>& shares : mullers) {
            if (nodes.size() != shares.size()) throw std::invalid_argument("Wrong points count!");
            Base::Vector3& point = points.emplace_back();
            for (std::size_t k = 0; k < nodes.size(); ++k) point += nodes[k] * shares[k];
        }
        return points;
    }

    /// How something turns that looks along the curve. The ends look like their neighbours.
    static std::vector<Base::Quaternion> GetRotationsAsQuaternions(const std::vector<Base::Vector3>& spline) {
        if (spline.size() < 3) return {};
        std::vector<Base::Quaternion> rotations;
        for (std::size_t i = 0; i < spline.size(); ++i) {
            const std::size_t middle = std::clamp<std::size_t>(i, 1, spline.size() - 2);
            const auto ahead = [&](std::size_t from) {
                const Base::Vector3 way = spline[from + 1] - spline[from];
                return Base::Quaternion::Euler({-std::atan2(way.y, std::hypot(way.x, way.z)) * Base::RadiansToDegrees,
                                                std::atan2(way.x, way.z) * Base::RadiansToDegrees, 0});
            };
            rotations.push_back(Base::Slerp(ahead(middle - 1), ahead(middle), 0.5f));
        }
        return rotations;
    }

private:
    std::vector<std::vector<float>> mullers; // by step, then by point
};

} // namespace QuonMinigames
