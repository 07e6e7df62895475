/*
 * Turns tunable numbers and curves into animations for pieces that swap, merge, get pushed, shake
 * or fly. Constructors fill in default curves, the Describe methods pass the settings to
 * Base::Fields, and the construct methods work out once whatever depends on direction or distance,
 * then hand MakeAnimation a function from progress to pose. Those functions hold copies of the
 * settings they read, so an animation can outlast its factory and does not notice later changes to
 * it. A default pose stands for rest.
 */
#include "match3/view/animation/AnimationFactories.h"

#include "base/Numbers.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Curve;
using Base::Vector2;
using Base::Vector3;

namespace {

// Starts and ends at the same value, so a size built with a foot of 1 returns to normal when the
// animation ends.
Curve Hill(float height, float foot = 0) { return Curve({{0, foot}, {0.5f, height}, {1, foot}}); }
Curve Straight(float from, float to) { return Curve::Linear({0, from}, {1, to}); }

} // namespace

// --- swap

Vector3 DirectedScale::At(float progress, bool isVertical, float size) const {
    // At the middle of a vertical swap with the default curves, the upper piece has size 1.15, so
    // the result is (0.95 * 1.15, 1.06 * 1.15, 1.15): narrower across the movement, longer along
    // it.
    return {size * (isVertical ? xVertical : xHorizontal).At(progress),
            size * (isVertical ? yVertical : yHorizontal).At(progress), size};
}

// Writes into the same fields as the struct that owns it, without nesting. The owner must
// therefore not use any of these four names for a setting of its own.
void DirectedScale::Describe(Base::Fields& f) {
    f("scaleXVertical", xVertical)("scaleXHorizontal", xHorizontal);
    f("scaleYVertical", yVertical)("scaleYHorizontal", yHorizontal);
}

SwapAnimationFactory::SwapAnimationFactory()
    : offset(Curve::EaseInOut()), scaleUp(Hill(1.15f, 1)), scaleDown(Hill(0.88f, 1)),
      scale(DirectedScale::Along(Hill(1.06f, 1), Hill(0.95f, 1))) {}

void SwapAnimationFactory::Describe(Base::Fields& f) {
    FIELDS(f, durationMs, postDelayMs, offset, scaleUp, scaleDown);
    scale.Describe(f);
}

// Both pieces cover the path in `durationMs`; only the wait after it differs. By default the upper
// animation lasts 300 + 300 = 600 ms and the lower one 300 + 30 = 330 ms.
Animation SwapAnimationFactory::Construct(Vector3 direction, bool isUpper) const {
    // The upper piece stays at its end until the lower one has settled.
    const DeltaTime duration(durationMs + (isUpper ? durationMs : postDelayMs));
    // Share of the animation in which the piece moves: 300 / 600 = 0.5 for the upper piece, 300 /
    // 330 = 0.91 for the lower one.
    const float swapFraction = static_cast<float>(durationMs) / static_cast<float>(duration.Milliseconds());
    return MakeAnimation(duration, [=, *this](float progress) {
        // The limit keeps the curves at their last values during the wait. At progress 0.75 the
        // upper piece would otherwise read them at 1.5.
        const float t = std::min(progress / swapFraction, 1.0f);
        // A movement counts as vertical if it has no x part, which also holds for a zero
        // direction.
        return TransformPose{
            direction * offset.At(t), {}, scale.At(t, direction.x == 0, (isUpper ? scaleUp : scaleDown).At(t))};
    });
}

// --- merge

SimpleMergeAnimationFactory::SimpleMergeAnimationFactory()
    : activeBlock{Curve::EaseInOut(), Hill(1.2f, 1), DirectedScale::Along(Hill(1.1f, 1), Hill(0.92f, 1))},
      passiveBlock{Curve::Constant(0), Hill(0.85f, 1), DirectedScale::Along(Curve::Constant(1), Curve::Constant(1))} {}

void SimpleMergeAnimationFactory::Describe(Base::Fields& f) { FIELDS(f, durationMs, activeBlock, passiveBlock); }

// Without a swap the offset leads from the piece's cell towards `direction`. With one, it counts
// backwards: for direction (1, 0) the piece starts at (-1, 0) and ends at (0, 0). The default
// passive offset stays 0, so a swapped passive piece is held at -direction for the whole time and
// only changes its size.
Animation SimpleMergeAnimationFactory::Construct(Vector3 direction, bool isActive, bool isSwapped) const {
    const Block block = isActive ? activeBlock : passiveBlock;
    return MakeAnimation(Duration(), [=](float progress) {
        const float t = std::clamp(progress, 0.0f, 1.0f), offset = block.offset.At(t);
        return TransformPose{isSwapped ? -direction * (1 - offset) : direction * offset,
                             {},
                             block.scale.At(t, direction.x == 0, block.size.At(t))};
    });
}

// --- punch

void PunchTransformAnimationFactory::Describe(Base::Fields& f) { FIELDS(f, duration, strength, frequency, elasticity); }

// CurvesOf() does not read the `strength` of the factory, because Construct() has already
// multiplied the force by it. Here the strength is the y part of the punch, so it counts once, and
// the y curve is the one to return.
Curve PunchTransformAnimationFactory::Probe(float strength, float duration, float frequency, float elasticity) {
    return PunchTransformAnimationFactory{duration, strength, frequency, elasticity}.CurvesOf({0, strength, 0})[1];
}

// Builds a damped zigzag with a key at each turning point. With the defaults and a force of length
// 1, 0.4 s * 9 gives 3 segments; the keys lie at 0.067, 0.2 and 0.4 s, with 0.08, -0.053 and 0
// cells along the force.
std::array<Curve, 3> PunchTransformAnimationFactory::CurvesOf(Vector3 punch) const {
    // Two segments are the minimum: one out and one back to rest. A single one would be the last
    // one at once, and the piece would not move.
    const int segments = Base::Truncate<int>(std::max(duration * frequency, 2.0f));
    // For a zero punch `reach` is 0, and `limited` returns the punch before it would divide by
    // that.
    const float reach = punch.Length(), step = reach / static_cast<float>(segments);
    const float elastic = std::clamp(elasticity, 0.0f, 1.0f);
    // Returns the punch, shortened to `length` if it is longer.
    const auto limited = [&](float length) { return reach <= length ? punch : punch * (length / reach); };

    // Each segment is longer than the previous one; together they fill the duration.
    const float unit = duration * 2 / static_cast<float>(segments * (segments + 1));
    std::vector<Base::CurveKey> keys[3] = {{{0, 0}}, {{0, 0}}, {{0, 0}}};
    float time = 0, length = reach;
    for (int i = 0; i < segments; ++i) {
        // Segment i takes i + 1 units. As 1 + 2 + ... + n is n * (n + 1) / 2, `unit` makes the
        // last key fall on `duration`.
        time += unit * static_cast<float>(i + 1);
        const bool isBackSwing = i % 2 == 1, isLast = i == segments - 1;
        Vector3 target; // the last segment ends at rest
        // Only the swings against the force are shortened by the elasticity; at 0 the piece
        // returns to its place but does not pass it.
        if (!isLast) target = isBackSwing ? -limited(length * elastic) : limited(length);
        // Makes the swings fade. It comes after the target, so that the first swing has the full
        // length.
        length -= step;
        const float parts[] = {target.x, target.y, target.z};
        // The axes share their key times, so the piece swings along one straight line.
        for (int axis = 0; axis < 3; ++axis) keys[axis].push_back({time, parts[axis]});
    }
    return {Curve(keys[0]), Curve(keys[1]), Curve(keys[2])};
}

Animation PunchTransformAnimationFactory::Construct(Vector3 force) const {
    return MakeAnimation(DeltaTime(Base::Truncate<int>(duration * 1000)),
                         [curves = CurvesOf(force * strength), seconds = duration](float progress) {
                             // The keys are in seconds, not in progress. With the defaults,
                             // progress 0.5 is 0.2 s, the far end of the swing back.
                             const float time = progress * seconds;
                             return TransformPose{{curves[0].At(time), curves[1].At(time), curves[2].At(time)}};
                         });
}

// --- shake

ShakeTransformAnimationFactory::ShakeTransformAnimationFactory() {
    // Negative values lead away from the explosion: objects are first pushed off by 0.16 cells, 96
    // ms after the start, and then swing back and forth.
    translateSquash.offset = Curve({{0, 0}, {0.12f, -0.16f}, {0.35f, 0.09f}, {0.6f, -0.04f}, {1, 0}});
    translateSquash.scale = Curve({{0, 1}, {0.12f, 0.93f}, {0.35f, 1.05f}, {0.6f, 0.98f}, {1, 1}});
    // Rockets shake the objects beside their path from far away, so the effect has to be visible there, too.
    translateSquash.distScaleFactor = translateSquash.distTranslateFactor = rotation.distanceFactor = Straight(1, 0.5f);
    rotation.timeFactor = Curve({{0, 0}, {0.15f, 7}, {0.4f, -4}, {0.7f, 2}, {1, 0}});
    rotation.dirFactor = Curve::Constant(1);
}

void ShakeTransformAnimationFactory::TranslateSquash::Describe(Base::Fields& f) {
    FIELDS(f, type, durationMs, offset, scale, distScaleFactor, distTranslateFactor);
}

void ShakeTransformAnimationFactory::Rotation::Describe(Base::Fields& f) {
    FIELDS(f, durationMs, timeFactor, dirFactor, distanceFactor);
}

void ShakeTransformAnimationFactory::Describe(Base::Fields& f) {
    FIELDS(f, translateSquash, specialTranslateSquash, useRotation, rotation);
}

namespace {

/// Direction and distance of an explosion, as seen from a piece.
struct Blast {
    float nearFactor;     // pieces closer than half a cell shake less
    float distanceFactor; // 1 at the largest distance
    float angle;          // clockwise from straight up, in radians, from 0 to 2 pi

    // `center` is the explosion and `position` the piece. An explosion to the right gives 90
    // degrees, one to the left 270.
    Blast(Vector2 position, Vector2 center, float maxDistance) {
        constexpr float MinDist = 0.5f;
        const Vector2 offset = center - position;
        const float distance = offset.Length(), t = std::min(distance / MinDist, 1.0f);
        // The cube lets the shake fade quickly near the centre: a quarter cell away t is 0.5 and
        // the factor 0.125, at the centre itself it is 0.
        nearFactor = t * t * t;
        // Without a largest distance there is nothing to divide by, and the piece counts as being
        // at the far end.
        distanceFactor = maxDistance > 0 ? std::clamp(distance / maxDistance, 0.0f, 1.0f) : 1;
        const Vector2 direction = offset.Normalized();
        // Rounding can bring the y of a unit vector slightly above 1, where acos has no result.
        angle = std::acos(std::clamp(direction.y, -1.0f, 1.0f));
        // acos covers only the right half, from 0 to pi; the left half is its mirror image.
        if (direction.x < 0) angle = 2 * Base::Pi - angle;
    }
};

// Puts the delay in front of the shake, within the same animation. `pose` gets the time of the
// shake alone: with a delay of 200 ms and a shake of 800 ms, progress 0.2 is still at rest and
// progress 0.6 gives 400 / 800 = 0.5.
template <class Pose>
Animation MakeShake(int delayMs, float durationMs, Pose pose) {
    const DeltaTime duration(Base::Truncate<int>(durationMs) + delayMs);
    return MakeAnimation(duration, [=](float progress) {
        const float ms = progress * static_cast<float>(duration.Milliseconds()) - static_cast<float>(delayMs);
        return ms <= 0 ? TransformPose() : pose(ms / durationMs);
    });
}

} // namespace

Animation ShakeTransformAnimationFactory::ConstructTranslateSquash(int shakedObjectType, Vector2 position,
                                                                   Vector2 center, int delayMs,
                                                                   float maxDistance) const {
    // The first entry with the type of the object wins; types without an entry use the general
    // settings.
    const auto special = std::ranges::find(specialTranslateSquash, shakedObjectType, &TranslateSquash::type);
    const TranslateSquash shake = special == specialTranslateSquash.end() ? translateSquash : *special;
    const Blast blast(position, center, maxDistance);
    return MakeShake(delayMs, shake.durationMs, [=](float t) {
        // The sine and cosine of a clockwise angle from straight up point at the explosion: 90
        // degrees gives (1, 0). The turn by -angle brings the y axis of the pose into that
        // direction, so that the scale in x acts across it.
        const float offset = shake.offset.At(t) * blast.nearFactor * shake.distTranslateFactor.At(blast.distanceFactor);
        // Weakens the difference from 1, not the scale itself: at the largest distance a width of
        // 0.93 becomes 1 - 0.07 * 0.5 = 0.965. At strength 0 the width does not change.
        const float scaleStrength =
            std::clamp(shake.distScaleFactor.At(blast.distanceFactor) * blast.nearFactor, 0.0f, 1.0f);
        return TransformPose{{std::sin(blast.angle) * offset, std::cos(blast.angle) * offset, 0},
                             {0, 0, -blast.angle * Base::RadiansToDegrees * blast.nearFactor},
                             {1 + (shake.scale.At(t) - 1) * scaleStrength, 1, 1}};
    });
}

Animation ShakeTransformAnimationFactory::ConstructRotation(Vector2 position, Vector2 center, int delayMs,
                                                            float maxDistance) const {
    if (!useRotation) return nullptr;
    const Blast blast(position, center, maxDistance);
    const float degrees = blast.angle * Base::RadiansToDegrees;
    // `dirFactor` covers only half a circle, so opposite directions share a value: 270 degrees
    // reads it at 90. The sign of the rotation then tells the two sides apart.
    const bool isLeft = degrees >= 180;
    const float strength = blast.nearFactor * rotation.dirFactor.At(isLeft ? degrees - 180 : degrees) *
                           rotation.distanceFactor.At(blast.distanceFactor);
    // The curve is copied under its own name, because using the member inside would only keep a
    // pointer to the factory.
    return MakeShake(delayMs, rotation.durationMs, [=, time = rotation.timeFactor](float t) {
        const float angle = time.At(t) * strength;
        return TransformPose{{}, {0, 0, isLeft ? -angle : angle}};
    });
}

// --- flights

CollectTransformAnimationFactory::CollectTransformAnimationFactory()
    : speed(Curve({{0, 0}, {0.2f, -0.03f}, {1, 1, 2.4f, 0}})), xOffset(Hill(1)), yOffset(Curve::Constant(0)),
      xScale(Curve({{0, 1}, {0.2f, 1.25f}, {0.75f, 1.05f}, {1, 0.7f}})), yScale(xScale), rotation(Straight(0, 2)),
      xShadowOffset(Curve::Linear()), yShadowOffset(Curve({{0, 0}, {0.15f, 0.8f}, {1, 1}})),
      xShadowScale(Curve({{0, 1}, {0.8f, 0.7f}, {1, 0}})), yShadowScale(xShadowScale) {}

void CollectTransformAnimationFactory::Describe(Base::Fields& f) {
    FIELDS(f, durationRate, zConstant, xOffsetRate, yOffsetRate, xShadowOffsetRate, yShadowOffsetRate);
    f("speedCurve", speed)("xPositionOffsetCurve", xOffset)("yPositionOffsetCurve", yOffset);
    f("xScaleCurve", xScale)("yScaleCurve", yScale);
    f("rotateCurveX", xRotation)("rotateCurveY", yRotation)("rotateCurve", rotation);
    f("xShadowPositionOffsetCurve", xShadowOffset)("yShadowPositionOffsetCurve", yShadowOffset);
    f("xShadowScaleCurve", xShadowScale)("yShadowScaleCurve", yShadowScale);
}

// The constant height acts as a third side of the distance, so a flight takes time even if the
// goal is next to the piece: 20 * 0.05 is 1 s at distance 0, and 25 * 0.05 is 1.25 s for a goal 15
// cells away. Move, shadow and rotation share this duration and end together.
DeltaTime CollectTransformAnimationFactory::DurationOf(Vector3 toGoal) const {
    return DeltaTime(Base::Truncate<int>(Vector3(toGoal.x, toGoal.y, zConstant).Length() * durationRate * 1000));
}

Animation CollectTransformAnimationFactory::ConstructMove(Vector3 toGoal) const {
    const float length = Vector3(toGoal.x, toGoal.y, zConstant).Length();
    return MakeAnimation(DurationOf(toGoal), [=, *this](float t) {
        // By default this falls to -0.03 at first, so the piece draws back a little before it
        // flies off.
        const float passed = speed.At(t);
        // The bend uses the length with the height in it, so short flights curve, too. For a goal
        // at (0, 15) the length is 25, and halfway the piece is 25 * 0.1 = 2.5 cells beside the
        // straight line. The z of the goal applies from the start.
        const Vector3 aside{length * xOffsetRate * xOffset.At(passed), length * yOffsetRate * yOffset.At(passed),
                            toGoal.z};
        return TransformPose{Vector3(toGoal.x, toGoal.y) * passed + aside, {}, {xScale.At(t), yScale.At(t), 1}};
    });
}

// Contains only the shadow's own small offset, not the way to the goal. With a length of 25, the
// defaults end at (0.25, -0.75).
Animation CollectTransformAnimationFactory::ConstructShadowMove(Vector3 toGoal) const {
    const float length = Vector3(toGoal.x, toGoal.y, zConstant).Length();
    return MakeAnimation(DurationOf(toGoal), [=, *this](float t) {
        const float passed = speed.At(t);
        return TransformPose{{length * xShadowOffsetRate * xShadowOffset.At(passed),
                              length * yShadowOffsetRate * yShadowOffset.At(passed), toGoal.z},
                             {},
                             {xShadowScale.At(t), yShadowScale.At(t), 1}};
    });
}

// The curves count quarter turns: the default z curve ends at 2, which is 180 degrees. A negative
// `direction` spins the other way.
Animation CollectTransformAnimationFactory::ConstructRotate(Vector3 toGoal, float direction) const {
    return MakeAnimation(DurationOf(toGoal), [=, x = xRotation, y = yRotation, z = rotation](float t) {
        return TransformPose{{}, Vector3(x.At(t), y.At(t), z.At(t)) * (90 * direction)};
    });
}

SpeedBasedMoveAnimationFactory::SpeedBasedMoveAnimationFactory()
    : speed(Curve::EaseInOut()), xOffset(Curve({{0, 0}, {0.5f, 1}, {1, 0}})),
      yOffset(Curve({{0, 0}, {0.5f, 1}, {1, 0}})), xScale(Curve({{0, 0.7f}, {0.4f, 1.3f}, {1, 1}})),
      yScale(Curve({{0, 0.7f}, {0.4f, 1.3f}, {1, 1}})) {}

void SpeedBasedMoveAnimationFactory::Describe(Base::Fields& f) {
    FIELDS(f, durationRate, xOffsetRate, yOffsetRate);
    f("speedCurve", speed)("xPositionOffsetCurve", xOffset)("yPositionOffsetCurve", yOffset);
    f("xScaleCurve", xScale)("yScaleCurve", yScale);
}

// Runs backwards from `toStart` to zero, so that the piece ends exactly in its cell. For (3, 4)
// the length is 5 and the flight takes 0.25 s; with half of it remaining, the piece is at (1.5, 2)
// + (-1, 0.75) = (0.5, 2.75).
Animation SpeedBasedMoveAnimationFactory::ConstructMove(Vector3 toStart, std::optional<DeltaTime> duration) const {
    const float length = Vector3(toStart.x, toStart.y).Length();
    return MakeAnimation(duration.value_or(DeltaTime::FromSeconds(length * durationRate)), [=, *this](float t) {
        const float remaining = 1 - speed.At(t);
        const Vector3 aside(length * xOffsetRate * xOffset.At(remaining), length * yOffsetRate * yOffset.At(remaining));
        return TransformPose{toStart * remaining + aside, {}, {xScale.At(t), yScale.At(t), 1}};
    });
}

void FromToPointTransformAnimationFactory::Describe(Base::Fields& f) {
    FIELDS(f, durationMilliseconds);
    curves.Describe(f);
}

Animation FromToPointTransformAnimationFactory::Construct(Vector3 from, Vector3 to, float addedScale) const {
    return std::make_shared<FromToPointTransformAnimation>(curves, Duration(), from, to, addedScale);
}

} // namespace Puzzle::Match3
