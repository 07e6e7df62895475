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
    bool IsOn() const { return path != nullptr; }

    void Advance(DeltaTime dTime) { flown = std::min(flown + dTime, duration); }
    bool HasArrived() const { return flown >= duration; }
    float Seconds() const { return flown.FloatSeconds(); }
    DeltaTime Flown() const { return flown; }
    DeltaTime Duration() const { return duration; }
    /// Share of the duration that has passed.
    float Share() const { return duration > DeltaTime::Zero ? flown.FloatSeconds() / duration.FloatSeconds() : 1; }

    /// Position and direction at this moment. `speed` gives the share of the path over time; without it the speed is
    /// constant.
    Base::Vector2 Place(const Base::Curve& speed = {}) const { return ToVector(path->GetPos(At(speed))); }
    Base::Vector2 Way(const Base::Curve& speed = {}) const { return ToVector(path->GetDir(At(speed))); }

private:
    Fixed At(const Base::Curve& speed) const {
        return path->GetLength() * Fixed(speed ? std::clamp(speed.At(Share()), 0.0f, 1.0f) : Share());
    }

    std::shared_ptr<const IPath> path; // null: not flying
    DeltaTime flown, duration;
};

} // namespace Puzzle::Match3
