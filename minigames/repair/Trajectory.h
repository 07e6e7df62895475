#pragma once

#include "base/BezierSampler.h"
#include "base/EnumNames.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Minigames::Screws {

using Bezier = Base::BezierSampler;

/// A curve that is asked for by the share of its steps, from 0 to 1.
class BezierPath {
public:
    BezierPath(int controlPointsCount, int pathPointsCount) : bezier(controlPointsCount, pathPointsCount) {}

    void SetControlPoints(std::span<const Base::Vector3> controlPoints) {
        pathPoints = bezier.GetSpline(controlPoints);
    }
    bool Initialized() const { return !pathPoints.empty(); }
    Base::Vector3 GetPoint(float step) const;
    float GetPathLength() const;

private:
    Bezier bezier;
    std::vector<Base::Vector3> pathPoints;
};

/// A way in the space of its object: one curve that its control points draw to themselves, each as much as all others.
/// There are always two of them or more.
class TrajectoryBezier : public Engine::Component {
public:
    /// Evenly along its length, or as fast as the control points stand apart.
    enum class TypeOfInterpolation : std::uint8_t { Uniform, Uneven };
    friend ENUM_NAMES(TypeOfInterpolation, Uniform, Uneven);
    TypeOfInterpolation InterpolationType = TypeOfInterpolation::Uniform;

    /// So far along it, from 0 to 1.
    Base::Vector3 GetInterpolated(float step) const;
    Base::Vector3 GetInterpolatedUniform(float step) const;
    Base::Vector3 GetInterpolatedUneven(float step) const;
    /// So many points from end to end.
    std::vector<Base::Vector3> GetPath(int pointsCount) const;
    float BezierLength() const { return distances.back(); }

    // --- for those who draw it

    /// These keep their places when a point is moved.
    bool FreezeXMovement = false, FreezeYMovement = false, FreezeZMovement = false;
    const std::vector<Base::Vector3>& Points() const { return points; }
    /// Whether it was moved. Neither this nor the next one changes the way before RecreateBezier().
    bool SetPoint(Base::Vector3 point, int index);
    /// Mirrors the axes that are 1; those at 0.5 become flat.
    void InvertAxis(Base::Vector3 invertedAxis);
    /// As far again as from the one before it.
    void AddPointAtEnd();
    void RemoveLastPoint();
    void ValidatePoints();
    void RecreateBezier();

    void Describe(Base::Fields& f) override {
        FIELDS(f, InterpolationType, points, FreezeXMovement, FreezeYMovement, FreezeZMovement);
    }

protected:
    void Created() override { ValidatePoints(); }
    /// Between two control points there are so many steps.
    static constexpr int Steps = 19;
    virtual std::vector<Base::Vector3> Sample(const std::vector<Base::Vector3>& controls) const;

private:
    std::vector<Base::Vector3> points;
    std::vector<Base::Vector3> way;
    std::vector<float> distances{0}; // from the beginning
};

/// A smooth way through all of its points.
class TrajectoryBezierTangent final : public TrajectoryBezier {
protected:
    std::vector<Base::Vector3> Sample(const std::vector<Base::Vector3>& controls) const override;
};

} // namespace Minigames::Screws
