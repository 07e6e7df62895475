#pragma once

#include "match3/view/animation/TransformAnimations.h"

#include <array>
#include <optional>

namespace Puzzle::Match3 {

using Animation = std::shared_ptr<ITransformAnimation>;

// The designer's settings for the movements that come again and again, and what makes one of them for a direction or
// two points. All points are in the board's own space.

/// How wide and how high a piece is over the time in which it goes up or down, or aside.
struct DirectedScale {
    Base::Curve xVertical, xHorizontal, yVertical, yHorizontal;

    /// The same along the way and across it, whichever that is.
    static DirectedScale Along(const Base::Curve& along, const Base::Curve& across) {
        return {across, along, along, across};
    }
    Base::Vector3 At(float share, bool isVertical, float size) const;
    void Describe(Base::Fields& f);
};

/// Two pieces change places: one passes over the other.
struct SwapAnimationFactory {
    int durationMs = 300, postDelayMs = 30;
    /// Over the time of the swap: how far along, and how large the upper and the lower piece are.
    Base::Curve offset, scaleUp, scaleDown;
    DirectedScale scale;

    SwapAnimationFactory();
    DeltaTime Duration() const { return DeltaTime(durationMs + postDelayMs); }
    Animation Construct(Base::Vector3 direction, bool isUpper) const;
    void Describe(Base::Fields& f);
};

/// Two special pieces become one: the active one goes to the other.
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
    Animation Construct(Base::Vector3 direction, bool isActive, bool isSwapped) const;
    void Describe(Base::Fields& f);
};

/// A bump: out along the force, and swinging back to rest.
struct PunchTransformAnimationFactory {
    float duration = 0.4f, strength = 0.08f, frequency = 9, elasticity = 1; // seconds; segments a second

    Animation Construct(Base::Vector3 force) const;
    /// How far up it is over the seconds, when the force points there.
    static Base::Curve Probe(float strength, float duration, float frequency, float elasticity);
    void Describe(Base::Fields& f);

private:
    std::array<Base::Curve, 3> CurvesOf(Base::Vector3 punch) const;
};

/// What stands around an explosion shakes, the less the farther away.
struct ShakeTransformAnimationFactory {
    struct TranslateSquash {
        int type = 0; // of the shaken things it is for
        float durationMs = 800;
        Base::Curve offset, scale, distScaleFactor, distTranslateFactor;
        void Describe(Base::Fields& f);
    };
    struct Rotation {
        float durationMs = 700;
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
    /// Null when they do not turn.
    Animation ConstructRotation(Base::Vector2 position, Base::Vector2 center, int delayMs, float maxDistance) const;
    void Describe(Base::Fields& f);
};

/// A collected piece flies to where it is counted, and its shadow on a way of its own.
struct CollectTransformAnimationFactory {
    float durationRate = 0.05f, zConstant = 20; // seconds for a unit of the way; a height that makes short ways longer
    float xOffsetRate = 0.12f, yOffsetRate = 0, xShadowOffsetRate = 0.01f, yShadowOffsetRate = -0.03f;
    /// How much of the way lies behind it over the time; how far aside it is over that; and over the time again how
    /// large it is, and how far turned about each axis, in quarter turns.
    Base::Curve speed, xOffset, yOffset, xScale, yScale, xRotation, yRotation, rotation;
    Base::Curve xShadowOffset, yShadowOffset, xShadowScale, yShadowScale;

    CollectTransformAnimationFactory();
    Animation ConstructMove(Base::Vector3 way) const;
    Animation ConstructShadowMove(Base::Vector3 way) const;
    Animation ConstructRotate(Base::Vector3 way, float direction) const;
    void Describe(Base::Fields& f);

private:
    DeltaTime DurationOf(Base::Vector3 way) const;
};

/// Something flies in: it begins where the way leads, and ends at its own place. The farther, the longer it takes.
struct SpeedBasedMoveAnimationFactory {
    float durationRate = 0.05f; // seconds for a unit of the way
    float xOffsetRate = -0.2f, yOffsetRate = 0.15f;
    /// How much of the way lies behind it over the time; how far aside it is over what is left of that; and how large
    /// it is over the time.
    Base::Curve speed, xOffset, yOffset, xScale, yScale;

    SpeedBasedMoveAnimationFactory();
    /// Somebody else may say how long it takes.
    Animation ConstructMove(Base::Vector3 way, std::optional<DeltaTime> duration = {}) const;
    void Describe(Base::Fields& f);
};

struct FromToPointTransformAnimationFactory {
    int durationMilliseconds = 1000;
    TransformCurves curves;

    DeltaTime Duration() const { return DeltaTime(durationMilliseconds); }
    Animation Construct(Base::Vector3 from, Base::Vector3 to, float unifiedScale = 0) const;
    void Describe(Base::Fields& f);
};

} // namespace Puzzle::Match3
