#pragma once

#include "match3/view/animation/TransformAnimations.h"

#include <array>
#include <optional>

namespace Puzzle::Match3 {

using Animation = std::shared_ptr<ITransformAnimation>;

// Settings of animations that many views share. Construct() makes the animation for one direction, or for two points in
// coordinates of the board. In all curves, "time" runs from 0 to 1 unless stated otherwise.

/// Stretch of a piece over time, for vertical and for horizontal movements. At() multiplies it by the overall `size`.
struct DirectedScale {
    Base::Curve xVertical, xHorizontal, yVertical, yHorizontal;

    /// Uses the same two curves for both directions: one along the movement, one across it.
    static DirectedScale Along(const Base::Curve& along, const Base::Curve& across) {
        return {across, along, along, across};
    }
    Base::Vector3 At(float progress, bool isVertical, float size) const;
    void Describe(Base::Fields& f);
};

/// Swap of two pieces: the "upper" one, which the player has moved, passes in front of the "lower" one.
struct SwapAnimationFactory {
    int durationMs = 300, postDelayMs = 30;
    /// Over time: the covered fraction of the path, and the size of the upper and of the lower piece.
    Base::Curve offset, scaleUp, scaleDown;
    DirectedScale scale;

    SwapAnimationFactory();
    DeltaTime Duration() const { return DeltaTime(durationMs + postDelayMs); }
    Animation Construct(Base::Vector3 direction, bool isUpper) const;
    void Describe(Base::Fields& f);
};

/// Two special pieces merge: the active one moves to the passive one.
struct SimpleMergeAnimationFactory {
    struct Block {
        Base::Curve offset, size;
        DirectedScale scale;
        void Describe(Base::Fields& f) {
            FIELDS(f, offset, size);
            scale.Describe(f);
        }
    };
    int durationMs = 300;
    Block activeBlock, passiveBlock;

    SimpleMergeAnimationFactory();
    DeltaTime Duration() const { return DeltaTime(durationMs); }
    /// `direction` leads to the other piece's cell. `isSwapped`: the rules exchange the cells of the two at once, so
    /// the movement ends at the piece's own cell instead of beginning there.
    Animation Construct(Base::Vector3 direction, bool isActive, bool isSwapped) const;
    void Describe(Base::Fields& f);
};

/// A push: the piece moves along the force and swings back to rest.
struct PunchTransformAnimationFactory {
    /// Seconds; cells for a force of length 1; half swings per second; size of the swings back, from 0 to 1.
    float duration = 0.4f, strength = 0.08f, frequency = 9, elasticity = 1;

    Animation Construct(Base::Vector3 force) const;
    /// Returns the movement over time in seconds, for a force of `strength` along one axis.
    static Base::Curve Probe(float strength, float duration, float frequency, float elasticity);
    void Describe(Base::Fields& f);

private:
    std::array<Base::Curve, 3> CurvesOf(Base::Vector3 punch) const;
};

/// Objects around an explosion shake. The curves distScaleFactor, distTranslateFactor and distanceFactor weaken that
/// with the distance: 0 is the explosion, 1 is `maxDistance`.
struct ShakeTransformAnimationFactory {
    struct TranslateSquash {
        int type = 0; // ShakeType() of the objects that it is for
        float durationMs = 800;
        /// `offset` is the movement towards the explosion in cells, `scale` the width across that direction, both over
        /// time.
        Base::Curve offset, scale, distScaleFactor, distTranslateFactor;
        void Describe(Base::Fields& f);
    };
    struct Rotation {
        float durationMs = 700;
        /// timeFactor: degrees over time. dirFactor: multiplies them, by the angle from the vertical clockwise to the
        /// explosion, from 0 to 180 degrees.
        Base::Curve timeFactor, dirFactor, distanceFactor;
        void Describe(Base::Fields& f);
    };
    TranslateSquash translateSquash;
    std::vector<TranslateSquash> specialTranslateSquash;
    bool useRotation = false;
    Rotation rotation;

    ShakeTransformAnimationFactory();
    Animation ConstructTranslateSquash(int shakedObjectType, Base::Vector2 position, Base::Vector2 center, int delayMs,
                                       float maxDistance) const;
    /// Returns null if `useRotation` is off.
    Animation ConstructRotation(Base::Vector2 position, Base::Vector2 center, int delayMs, float maxDistance) const;
    void Describe(Base::Fields& f);
};

/// A collected piece flies to its goal. Its shadow has a path of its own.
struct CollectTransformAnimationFactory {
    float durationRate = 0.05f, zConstant = 20; // seconds per cell; height that lengthens short flights
    /// Size of the offsets below, as fractions of the path's length.
    float xOffsetRate = 0.1f, yOffsetRate = 0, xShadowOffsetRate = 0.01f, yShadowOffsetRate = -0.03f;
    /// `speed` is the covered fraction of the path over time. The offsets bend the path; they are given over that
    /// fraction. The scales are given over time, and so are the rotations, in quarter turns.
    Base::Curve speed, xOffset, yOffset, xScale, yScale, xRotation, yRotation, rotation;
    Base::Curve xShadowOffset, yShadowOffset, xShadowScale, yShadowScale;

    CollectTransformAnimationFactory();
    Animation ConstructMove(Base::Vector3 toGoal) const;
    Animation ConstructShadowMove(Base::Vector3 toGoal) const;
    Animation ConstructRotate(Base::Vector3 toGoal, float direction) const;
    void Describe(Base::Fields& f);

private:
    DeltaTime DurationOf(Base::Vector3 toGoal) const;
};

/// A piece flies from another point to its own cell. The duration grows with the distance.
struct SpeedBasedMoveAnimationFactory {
    float durationRate = 0.05f; // seconds per cell
    /// Size of the offsets below, as fractions of the path's length.
    float xOffsetRate = -0.2f, yOffsetRate = 0.15f;
    /// `speed` is the covered fraction of the path over time. The offsets bend the path; they are given over the
    /// fraction that remains. The scales are given over time.
    Base::Curve speed, xOffset, yOffset, xScale, yScale;

    SpeedBasedMoveAnimationFactory();
    /// `toStart` leads from the piece's own cell to the start of the flight. `duration` replaces the computed one.
    Animation ConstructMove(Base::Vector3 toStart, std::optional<DeltaTime> duration = {}) const;
    void Describe(Base::Fields& f);
};

struct FromToPointTransformAnimationFactory {
    int durationMilliseconds = 1000;
    TransformCurves curves;

    DeltaTime Duration() const { return DeltaTime(durationMilliseconds); }
    Animation Construct(Base::Vector3 from, Base::Vector3 to, float addedScale = 0) const;
    void Describe(Base::Fields& f);
};

} // namespace Puzzle::Match3
