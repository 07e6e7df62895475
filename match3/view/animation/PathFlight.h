#pragma once

#include "base/Curve.h"
#include "match3/view/animation/Vectors.h"
#include "puzzle/movement/Path.h"
#include "puzzle/values/Time.h"

#include <algorithm>
#include <memory>

namespace Puzzle::Match3 {

/// Flight along a path that the rules have chosen.
class PathFlight {
public:
    void Start(std::shared_ptr<const IPath> newPath, DeltaTime newDuration) {
        path = std::move(newPath);
        duration = newDuration;
        flown = DeltaTime::Zero;
    }
    void Stop() { path = nullptr; }
    bool IsFlying() const { return path != nullptr; }

    void Advance(DeltaTime dTime) { flown = std::min(flown + dTime, duration); }
    bool HasArrived() const { return flown >= duration; }
    float FlownSeconds() const { return flown.FloatSeconds(); }
    DeltaTime Flown() const { return flown; }
    DeltaTime Duration() const { return duration; }
    /// Fraction of the duration that has passed, from 0 to 1.
    float Progress() const { return duration > DeltaTime::Zero ? flown.FloatSeconds() / duration.FloatSeconds() : 1; }

    /// Position and direction at this moment, in the coordinates of the path. Only valid while IsFlying(). `speed`
    /// gives the covered fraction of the path over time; without it the speed is constant.
    Base::Vector2 Position(const Base::Curve& speed = {}) const { return ToVector(path->GetPos(DistanceAt(speed))); }
    Base::Vector2 Direction(const Base::Curve& speed = {}) const { return ToVector(path->GetDir(DistanceAt(speed))); }

private:
    Fixed DistanceAt(const Base::Curve& speed) const {
        return path->GetLength() * Fixed(speed ? std::clamp(speed.At(Progress()), 0.0f, 1.0f) : Progress());
    }

    std::shared_ptr<const IPath> path; // null: not flying
    DeltaTime flown, duration;
};

} // namespace Puzzle::Match3
