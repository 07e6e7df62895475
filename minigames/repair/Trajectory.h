#pragma once

#include "base/BezierSampler.h"
#include "base/EnumNames.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Minigames::Screws {

using Bezier = Base::BezierSampler;

/// Bezier curve. A point on it is found by the fraction of the curve's steps, from 0 to 1, not of its length.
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

/// Curve in the local space of its object. It is attracted by all of its control points, of which there are always at
/// least two.
class TrajectoryBezier : public Engine::Component {
public:
    /// Whether a fraction of the curve is measured by its length, or by its steps, which are longer where control
    /// points are far apart.
    enum class TypeOfInterpolation : std::uint8_t { Uniform, Uneven };
    friend ENUM_NAMES(TypeOfInterpolation, Uniform, Uneven);
    TypeOfInterpolation InterpolationType = TypeOfInterpolation::Uniform;

    /// Returns the point at a fraction of the curve, from 0 to 1.
    Base::Vector3 GetInterpolated(float step) const;
    Base::Vector3 GetInterpolatedUniform(float step) const;
    Base::Vector3 GetInterpolatedUneven(float step) const;
    /// Returns so many points from one end to the other.
    std::vector<Base::Vector3> GetPath(int pointsCount) const;
    float BezierLength() const { return distances.back(); }

    // --- for editing

    /// Axes that SetPoint() doesn't change.
    bool FreezeXMovement = false, FreezeYMovement = false, FreezeZMovement = false;
    const std::vector<Base::Vector3>& Points() const { return points; }
    /// Returns whether the point was moved. Neither SetPoint() nor InvertAxis() changes the curve: call
    /// RecreateBezier() afterwards.
    bool SetPoint(Base::Vector3 point, int index);
    /// Mirrors the axes that are 1; those at 0.5 become flat.
    void InvertAxis(Base::Vector3 invertedAxis);
    /// Adds a point that continues the distance between the last two.
    void AddPointAtEnd();
    void RemoveLastPoint();
    void ValidatePoints();
    void RecreateBezier();

    void Describe(Base::Fields& f) override {
        FIELDS(f, InterpolationType, points, FreezeXMovement, FreezeYMovement, FreezeZMovement);
    }

protected:
    void Created() override { ValidatePoints(); }
    /// Number of steps between two control points.
    static constexpr int Steps = 19;
    virtual std::vector<Base::Vector3> Sample(const std::vector<Base::Vector3>& controls) const;

private:
    std::vector<Base::Vector3> points;
    std::vector<Base::Vector3> samples;
    std::vector<float> distances{0}; // of the samples from the beginning, along the curve
};

/// Smooth curve that leads through all of its points.
class TrajectoryBezierTangent final : public TrajectoryBezier {
protected:
    std::vector<Base::Vector3> Sample(const std::vector<Base::Vector3>& controls) const override;
};

} // namespace Minigames::Screws
