/*
 * Supplies the default look of piece movements and picks the animation for each event in the
 * rules. Small helpers build curve animations for one fixed axis, and RotateDecorator turns them
 * to the direction that is needed. The DefaultAnimations constructor fills in the settings,
 * Describe() passes them on under their names, and the other methods either return one of the
 * stored animations or build one for the given cells. Stored animations are shared by the pieces
 * that use them, so a change to one reaches all of these. A null shake means that the piece does
 * not shake.
 */
#include "match3/view/animation/DefaultAnimations.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "match3/rules/matching/MatchHint.h"
#include "match3/rules/movement/Move.h"
#include "match3/view/animation/Vectors.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

using Base::Curve;
using Base::Vector2;
using Base::Vector3;

namespace {

// Made for a movement along y: `along` stretches the height, `across` the width, and `offset`
// shifts the piece in y. Other directions need a RotateDecorator around the result.
std::shared_ptr<CurveBasedTransformAnimation> Squash(int milliseconds, Curve along, Curve across, Curve offset = {}) {
    auto squash = std::make_shared<CurveBasedTransformAnimation>();
    squash->durationMilliseconds = static_cast<float>(milliseconds);
    squash->curves.scale[0] = std::move(across);
    squash->curves.scale[1] = std::move(along);
    squash->curves.offset[1] = std::move(offset);
    return squash;
}

// The size goes in as `across`, since that is the x scale, which `unifyScaleByX` refers to.
std::shared_ptr<CurveBasedTransformAnimation> Grow(int milliseconds, Curve size) {
    auto grow = Squash(milliseconds, {}, std::move(size));
    grow->curves.unifyScaleByX = true;
    return grow;
}

/// Returns an animation that bumps into a neighbour along an axis and comes back.
std::shared_ptr<CurveBasedTransformAnimation> Bump(std::size_t axis, float distance) {
    auto bump = std::make_shared<CurveBasedTransformAnimation>();
    bump->durationMilliseconds = 240;
    // With a distance of 0.28 the piece is furthest out after 72 ms, swings back past its cell to
    // -0.056 and then settles. The scale below has the same key times, so the piece is squeezed at
    // the moment of the bump.
    bump->curves.offset[axis] = Curve({{0, 0}, {0.3f, distance}, {0.62f, distance * -0.2f}, {1, 0}});
    bump->curves.scale[axis] = Curve({{0, 1}, {0.3f, 0.92f}, {0.62f, 1.03f}, {1, 1}});
    return bump;
}

/// Scales a piece by the progress of its movement in the rules.
class PortalAnimation final : public ITransformAnimation {
public:
    // Keeps a reference to the movement, which must live at least as long as the animation.
    PortalAnimation(const IMoveCellObjectComponent& move, Curve scale) : move(move), scale(std::move(scale)) {}

    // The rules decide how long the movement takes, so the end is unknown until GetTransform() has
    // seen it.
    DeltaTime Duration() const override { return isOver ? DeltaTime::Zero : Forever; }
    // Ignores the time and follows the movement instead. Each call updates the state, so an
    // instance serves one piece and one movement only.
    TransformPose GetTransform(Time) override {
        // The animation may exist before the movement begins; until then the piece stays at rest,
        // and standing still does not count as the end.
        isStarted = isStarted || move.IsMoving();
        if (!isStarted) return {};
        const float current = std::clamp(move.Progress().ToFloat(), 0.0f, 1.0f);
        // Compares with the progress of the previous call, so it has to come before the assignment
        // below. A drop from 0.9 to 0.1, for example, ends the animation, and `isOver` then stays
        // set.
        isOver = isOver || current < progress || !move.IsMoving(); // the next movement has begun
        progress = current;
        return isOver ? TransformPose() : TransformPose{{}, {}, Vector3::One * scale.At(current)};
    }

private:
    const IMoveCellObjectComponent& move;
    const Curve scale;
    bool isStarted = false, isOver = false;
    float progress = 0;
};

} // namespace

// Throws for a direction that is not in SingleDirections, and so do BuildSwap() and FailSwap(),
// which rely on it.
Vector3 ToUnitVector(Direction direction) {
    if (std::ranges::find(SingleDirections, direction) == SingleDirections.end())
        throw std::out_of_range("Incorrect dir:" + std::to_string(static_cast<int>(direction)));
    return {static_cast<float>(GetX(direction)), static_cast<float>(GetY(direction))};
}

// --- flights and hints

ArchedFlight::ArchedFlight()
    : scale(Curve({{0, 1}, {0.5f, 1.35f}, {1, 1}})),
      landing(Grow(280, Curve({{0, 1.1f}, {0.35f, 0.9f}, {0.7f, 1.04f}, {1, 1}}))) {}

// A cubic curve with both control points 1.3 cells above the higher end. The path itself stays
// lower: from (0, 0) to (4, 0) they are (2, 1.3) and (3.6, 1.3), and the middle of the flight is
// at (2.6, 0.975). The second one lies at 90 % of the way, so the piece comes down steeply.
Animation ArchedFlight::Construct(Vector2 from, Vector2 to, DeltaTime duration) const {
    const float height = std::max(from.y, to.y) + 1.3f, distance = to.x - from.x;
    const Vector2 up(from.x + 0.5f * distance, height), down(from.x + 0.9f * distance, height);
    return MakeAnimation(duration, [=, size = scale](float t) {
        return TransformPose{
            Base::Bezier(from, up, down, to, std::clamp(t, 0.0f, 1.0f)), {}, Vector3::One * size.At(t)};
    });
}

MoveHintAnimationFactory::MoveHintAnimationFactory()
    : from(Squash(900, {}, {})), to(Squash(900, {}, {})),
      match(Grow(900, Curve({{0, 1}, {0.25f, 1.09f}, {0.5f, 1}, {0.75f, 1.06f}, {1, 1}}))),
      mergeFrom(Squash(900, {}, {})),
      mergeTo(Grow(900, Curve({{0, 1}, {0.25f, 0.94f}, {0.45f, 1.12f}, {0.7f, 0.98f}, {1, 1}}))),
      activate(Grow(900, Curve({{0, 1}, {0.12f, 0.9f}, {0.32f, 1.14f}, {0.5f, 0.97f}, {0.65f, 1}, {1, 1}}))) {
    // The hints move along x, unlike the results of Squash(), because Construct() turns them by an
    // angle that is measured from the x axis.
    from->curves.offset[0] = Curve({{0, 0}, {0.25f, 0.16f}, {0.5f, 0}, {0.75f, 0.1f}, {1, 0}});
    to->curves.offset[0] = Curve({{0, 0}, {0.25f, 0.09f}, {0.5f, 0}, {0.75f, 0.06f}, {1, 0}});
    // The piece draws back slightly before it lunges at its partner.
    mergeFrom->curves.offset[0] = Curve({{0, 0}, {0.1f, -0.05f}, {0.35f, 0.26f}, {0.6f, 0}, {1, 0}});
    // The player's move can cancel a hint at any moment.
    for (const auto& animation : {from, to, match, mergeFrom, mergeTo, activate})
        animation->exitDurationMilliseconds = 100;
}

void MoveHintAnimationFactory::Describe(Base::Fields& f) { FIELDS(f, from, to, match, mergeFrom, mergeTo, activate); }

Animation MoveHintAnimationFactory::Construct(CellPosition cell, const MatchHint& hint) const {
    constexpr std::size_t SmallestMatch = 3;
    // A hint without a movement is for a piece that is activated in its place. This has to come
    // first, as there would be no direction to turn to.
    if (hint.From == hint.To) return activate;
    // The remaining cells of the pattern only pulse, which needs no direction.
    if (cell != hint.From && cell != hint.To) return match;
    // Fewer than three cells cannot be a match, so the hint shows two pieces that merge.
    const bool isFrom = cell == hint.From, isMerge = hint.Pattern.size() < SmallestMatch;
    // Leads from this cell to the other one, so the two pieces move towards each other. If the
    // moved piece goes right, its angle is 0 and its neighbour's is pi.
    const Vector2 direction = ToVector(isFrom ? hint.To : hint.From) - ToVector(cell);
    const auto& movedPiece = isMerge ? mergeFrom : from;
    const auto& neighbor = isMerge ? mergeTo : to;
    return std::make_shared<RotateDecorator>(isFrom ? movedPiece : neighbor, std::atan2(direction.y, direction.x));
}

// --- RotateDecorator

namespace {

// A vector without length has no direction and gives 0 instead of a division by zero. The clamp
// keeps rounding errors out of acos.
float AngleBetween(Vector2 a, Vector2 b) {
    const float length = std::sqrt(Dot(a, a) * Dot(b, b));
    return length < 1e-15f ? 0 : std::acos(std::clamp(Dot(a, b) / length, -1.0f, 1.0f));
}

} // namespace

// `rotation` and `swapsScale` are computed from the member `angle`, in degrees, so it must be
// declared before them in the class. After a half turn width and height lie on the same axes as
// before, so only other angles swap them.
RotateDecorator::RotateDecorator(Animation source, float radians)
    : source(std::move(source)), angle(radians * Base::RadiansToDegrees),
      rotation(Base::Quaternion::Euler({0, 0, angle})),
      swapsScale(!Base::NearlyEqual(angle, 0.0f) && !Base::NearlyEqual(std::abs(angle), 180.0f)) {}

RotateDecorator::RotateDecorator(Animation source, Vector2 direction, Vector2 axis)
    : RotateDecorator(std::move(source), AngleBetween(direction, axis)) {}

// Turns the path but not the piece, so its picture stays upright. At 90 degrees an offset of
// (0.16, 0) becomes (0, 0.16), and a scale of (0.95, 1.07) becomes (1.07, 0.95), which keeps the
// stretch along the movement.
TransformPose RotateDecorator::GetTransform(Time time) {
    TransformPose pose = source->GetTransform(time);
    pose.translate = rotation * pose.translate;
    if (swapsScale) std::swap(pose.scale.x, pose.scale.y);
    return pose;
}

// --- DefaultAnimations

DefaultAnimations::DefaultAnimations()
    : upFailSwap(Bump(1, 0.28f)), downFailSwap(Bump(1, -0.28f)), leftFailSwap(Bump(0, -0.28f)),
      rightFailSwap(Bump(0, 0.28f)),
      gravityStart(Squash(160, Curve({{0, 1}, {0.6f, 1.08f}, {1, 1.05f}}), Curve({{0, 1}, {0.6f, 0.94f}, {1, 0.96f}}))),
      gravityStop(Squash(300, Curve({{0, 1.05f}, {0.22f, 0.84f}, {0.52f, 1.07f}, {0.78f, 0.98f}, {1, 1}}),
                         Curve({{0, 0.96f}, {0.22f, 1.12f}, {0.52f, 0.95f}, {0.78f, 1.01f}, {1, 1}}),
                         Curve({{0, 0}, {0.22f, -0.07f}, {0.52f, 0.05f}, {0.78f, -0.01f}, {1, 0}}))),
      growing(Grow(350, Curve({{0, 0}, {0.6f, 1.15f}, {1, 1}}))),
      boosterSpawn(Grow(320, Curve({{0, 0}, {0.55f, 1.3f}, {1, 1}}))),
      objectDespawned(Grow(120, Curve::EaseInOut({0, 1}, {1, 0}))), portal(Curve({{0, 0.1f}, {0.5f, 0.8f}, {1, 1}})) {
    reverseSwap.durationMs = 200;
    merge = {170, Curve({{0, 1}, {0.5f, 1.25f}, {1, 0.7f}}), Curve({{0, 1}, {0.5f, 0.85f}, {1, 0.7f}})};
    for (Curve& curve : reshuffle.offset) curve = Curve::EaseInOut();
    reshuffle.unifyScaleByX = true;
    reshuffle.scale[0] = Curve({{0, 1}, {0.5f, 1.15f}, {1, 1}});
    // Uses one curve for all axes, so that the piece stays on the straight line between its two
    // points, even where the curve goes beyond 1 or below 0.
    const auto setUp = [](FromToPointTransformAnimationFactory& move, int milliseconds, Curve curve) {
        move.durationMilliseconds = milliseconds;
        for (Curve& offset : move.curves.offset) offset = curve;
    };
    // Overshoots the target by 9 % of the way after 275 ms, then settles.
    setUp(streakShow, 500, Curve({{0, 0}, {0.55f, 1.09f}, {0.8f, 0.98f}, {1, 1}}));
    setUp(streakHide, 400, Curve({{0, 0}, {0.3f, -0.07f}, {1, 1}}));
    cannonFlight.staysAbove = shopFlight.staysAbove = true;
    // The jump below adds 100 ms, so 320 ms pass before the landing. Whoever changes one of these
    // numbers has to adjust another.
    streakFlight.durationMs = 220; // jump, flight and landing take as long as the rules wait for a piece
    setUp(streakJump, 100, Curve({{0, 0}, {0.6f, 0.9f}, {1, 1}}));
    // The access by name also creates the entry, with default settings. FindShake() finds nothing
    // for causes without an entry, so this list decides which causes shake objects by default. The
    // names with In and Out must match the table there.
    for (const char* cause : {"ColorlessBomb", "DoubleColorlessBomb", "ColorlessSeeker", "ColorLightning",
                              "ColorlessRocketBulletIn", "ColorlessRocketBulletOut", "VerticalBoosterBulletIn",
                              "VerticalBoosterBulletOut", "HorizontalBoosterBulletIn", "HorizontalBoosterBulletOut"})
        shakes[cause].useRotation = true;
}

void DefaultAnimations::Describe(Base::Fields& f) {
    f("swapFactory", swap)("reverseSwapFactory", reverseSwap)("simpleMergeFactory", simpleMerge);
    FIELDS(f, upFailSwap, downFailSwap, leftFailSwap, rightFailSwap, gravityStart, gravityStop, merge, punch, reshuffle,
           portal, beeFlight, boosterFlight, shakes, collectMaxDelaySeconds, collectAscentDelaySeconds);
    f("growingAnimation", growing)("collectFactory", collect)("moveHintFactory", moveHint);
    f("finishSequenceFactory", finishMove)("finishSequenceBoosterSpawn", boosterSpawn);
    f("finishSequenceObjectDespawned", objectDespawned);
    f("cannonFlyBezier", cannonFlight)("chineseShopFlyBezier", shopFlight);
    f("winStreakBoostersShow", streakShow)("winStreakBoostersHide", streakHide);
    f("winStreakBoosterJumpFactory", streakJump)("winStreakBoosterFlyBezier", streakFlight);
}

Animation DefaultAnimations::BuildSwap(Direction direction, bool isUpper, bool isReverse) const {
    return (isReverse ? reverseSwap : swap).Construct(ToUnitVector(direction), isUpper);
}

// The vertical part is checked first; what is left at the end can only be a movement to the right.
Animation DefaultAnimations::FailSwap(Direction direction) const {
    const Vector3 unit = ToUnitVector(direction);
    return unit.y > 0 ? upFailSwap : unit.y < 0 ? downFailSwap : unit.x < 0 ? leftFailSwap : rightFailSwap;
}

// The gravity curves are made for a fall straight down, which gives an angle of 0 and leaves them
// as they are. For a movement straight up, the half turn reverses the offset and keeps the scale.
Animation DefaultAnimations::ConstructGravity(bool start, Vector2 direction) const {
    return std::make_shared<RotateDecorator>(start ? gravityStart : gravityStop, direction, Vector2{0, -1});
}

Animation DefaultAnimations::ConstructMerge(Vector2 from, Vector2 to) const {
    return std::make_shared<MergeTransformAnimation>(merge, from, to);
}

// The path starts at zero and ends at the difference of the cells, so it is relative to `from`:
// three cells to the right end at (3, 0).
Animation DefaultAnimations::ConstructReshuffle(CellPosition from, CellPosition to, DeltaTime duration) const {
    return std::make_shared<FromToPointTransformAnimation>(reshuffle, duration, Vector3(),
                                                           Vector3(ToVector(to) - ToVector(from)), 0.0f);
}

Animation DefaultAnimations::ConstructPortal(const IMoveCellObjectComponent& move) const {
    return std::make_shared<PortalAnimation>(move, portal);
}

// `step` counts from 1, as 0 would divide by zero. The delay is 0 for the first step, half of the
// maximum for the second and three quarters for the fourth; it approaches the maximum, so long
// series do not wait ever longer.
DeltaTime DefaultAnimations::CalculateCollectDelay(int step) const {
    return DeltaTime(Base::Truncate<int>((1 - 1 / static_cast<float>(step)) * collectMaxDelaySeconds * 1000));
}

// Returns settings that still belong to `shakes`, or null if the cause has none.
const ShakeTransformAnimationFactory* DefaultAnimations::FindShake(CellPosition target, const ShakeInfo& info) const {
    // Rockets shake objects in their own row or column differently from objects beside it.
    struct Line {
        std::string_view cause, in, out;
        bool isVertical;
    };
    static constexpr Line lines[] = {
        {"ColorlessRocketBulletShakeVertical", "ColorlessRocketBulletIn", "ColorlessRocketBulletOut", true},
        {"ColorlessRocketBulletShakeHorizontal", "ColorlessRocketBulletIn", "ColorlessRocketBulletOut", false},
        {"BoosterBulletShakeVertical", "VerticalBoosterBulletIn", "VerticalBoosterBulletOut", true},
        {"BoosterBulletShakeHorizontal", "HorizontalBoosterBulletIn", "HorizontalBoosterBulletOut", false}};
    // Causes that are not in the table are looked up under their own name.
    std::string_view name = info.Cause.Value;
    const Vector2 offset = ToVector(target) - (ToVector(info.Center) + ToVector(info.CellOffset));
    // Less than one cell beside the line counts as in it. If the centre lies halfway between two
    // columns, both are 0.5 away and use the first name, while the next column, at 1.5, uses the
    // second.
    for (const Line& line : lines)
        if (line.cause == info.Cause.Value)
            name = std::abs(line.isVertical ? offset.x : offset.y) < 1 ? line.in : line.out;
    const auto found = shakes.find(std::string(name));
    return found == shakes.end() ? nullptr : &found->second;
}

Animation DefaultAnimations::ConstructTranslateSquashShake(int shakedObjectType, CellPosition target,
                                                           const ShakeInfo& info) const {
    const auto* shake = FindShake(target, info);
    return shake ? shake->ConstructTranslateSquash(shakedObjectType, ToVector(target),
                                                   ToVector(info.Center) + ToVector(info.CellOffset),
                                                   info.Delay.Milliseconds(), info.MaxCellDistance.ToFloat())
                 : nullptr;
}

// The result is null in two cases: the cause has no settings, or its settings do not use rotation.
Animation DefaultAnimations::ConstructRotationShake(CellPosition target, const ShakeInfo& info) const {
    const auto* shake = FindShake(target, info);
    return shake ? shake->ConstructRotation(ToVector(target), ToVector(info.Center) + ToVector(info.CellOffset),
                                            info.Delay.Milliseconds(), info.MaxCellDistance.ToFloat())
                 : nullptr;
}

} // namespace Puzzle::Match3
