#pragma once

#include "base/EnumNames.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Minigames::Screws {

/// A way in the space of its object: one curve that its control points draw to themselves, each as much as all others.
class TrajectoryBezier : public Engine::Component {
public:
    /// Evenly along its length, or as fast as the control points stand apart.
    enum class TypeOfInterpolation : std::uint8_t { Uniform, Uneven };
    friend ENUM_NAMES(TypeOfInterpolation, Uniform, Uneven);
    TypeOfInterpolation InterpolationType = TypeOfInterpolation::Uniform;

    /// So far along it, from 0 to 1.
    Base::Vector3 GetInterpolated(float step) const;

    void Describe(Base::Fields& f) override { FIELDS(f, InterpolationType, points); }

protected:
    /// Between two control points there are so many steps.
    static constexpr int Steps = 19;
    virtual std::vector<Base::Vector3> Sample(const std::vector<Base::Vector3>& controls) const;

private:
    void Measure() const;

    std::vector<Base::Vector3> points;

    // Made when they are first asked for.
    mutable std::vector<Base::Vector3> way;
    mutable std::vector<float> distances; // from the beginning
};

/// A smooth way through all of its points.
class TrajectoryBezierTangent final : public TrajectoryBezier {
protected:
    std::vector<Base::Vector3> Sample(const std::vector<Base::Vector3>& controls) const override;
};

} // namespace Minigames::Screws
