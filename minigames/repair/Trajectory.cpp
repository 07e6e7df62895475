#include "minigames/repair/Trajectory.h"

#include "base/Interpolation.h"
#include "minigames/framework/Bezier.h"

#include <algorithm>

namespace Minigames::Screws {

using Base::Vector3;

Vector3 TrajectoryBezier::GetInterpolated(float step) const {
    if (way.empty()) Measure();
    const auto last = std::ssize(way) - 1;
    if (InterpolationType == TypeOfInterpolation::Uneven) {
        const float at = Base::Clamp01(step) * float(last);
        const auto from = std::min<std::ptrdiff_t>(Base::Truncate(at), last - 1);
        return Base::Mix(way[std::size_t(from)], way[std::size_t(from) + 1], at - float(from));
    }
    const float passed = Base::Clamp01(step) * distances.back();
    const auto next =
        std::clamp<std::ptrdiff_t>(std::ranges::lower_bound(distances, passed) - distances.begin(), 1, last);
    const float from = distances[std::size_t(next) - 1], to = distances[std::size_t(next)];
    return Base::Mix(way[std::size_t(next) - 1], way[std::size_t(next)], to > from ? (passed - from) / (to - from) : 0);
}

void TrajectoryBezier::Measure() const {
    auto controls = points;
    if (controls.empty()) controls.push_back(Vector3::Up);
    if (controls.size() == 1) controls.push_back(Vector3::Right);
    way = Sample(controls);
    distances = {0};
    for (std::size_t i = 1; i < way.size(); ++i) distances.push_back(distances.back() + (way[i] - way[i - 1]).Length());
}

std::vector<Vector3> TrajectoryBezier::Sample(const std::vector<Vector3>& controls) const {
    const int count = static_cast<int>(controls.size());
    return QuonMinigames::Bezier(count, Steps * (count - 1) + 1).GetSplinePoints(controls);
}

std::vector<Vector3> TrajectoryBezierTangent::Sample(const std::vector<Vector3>& controls) const {
    struct Handles {
        Vector3 before, after;
    };
    // They lie on the tangent, each half as far as its neighbour is along it.
    const auto handlesOf = [&](std::size_t i) -> Handles {
        const Vector3 before = controls[i - 1] - controls[i], after = controls[i + 1] - controls[i];
        const Vector3 tangent = (before.Normalized() - after.Normalized()).Normalized();
        return {controls[i] + tangent * (Base::Dot(before, tangent) / 2),
                controls[i] + tangent * (Base::Dot(after, tangent) / 2)};
    };
    std::vector<Vector3> sampled{controls.front()};
    const std::size_t last = controls.size() - 1;
    for (std::size_t i = 0; i < last; ++i) {
        const Vector3 from = controls[i], to = controls[i + 1];
        Vector3 out = Base::Mix(from, to, 0.333f), in = Base::Mix(from, to, 0.666f);
        if (i > 0) out = handlesOf(i).after;
        if (i + 1 < last) in = handlesOf(i + 1).before;
        if (i == 0 && last > 1) out = (from + in) / 2;
        if (i + 1 == last && last > 1) in = (out + to) / 2;
        for (int step = 1; step <= Steps; ++step)
            sampled.push_back(Base::Bezier(from, out, in, to, float(step) / Steps));
    }
    return sampled;
}

} // namespace Minigames::Screws
