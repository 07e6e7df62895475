#include "match3/view/animation/DefaultAnimations.h"

#include "base/Interpolation.h"
#include "base/Numbers.h"
#include "match3/rules/movement/Move.h"
#include "match3/view/animation/Vectors.h"

#include <algorithm>
#include <stdexcept>

namespace Puzzle::Match3 {

using Base::Curve;
using Base::Vector2;
using Base::Vector3;

namespace {

std::shared_ptr<CurveBasedTransformAnimation> Squash(int milliseconds, Curve along, Curve across, Curve offset = {}) {
    auto squash = std::make_shared<CurveBasedTransformAnimation>();
    squash->durationMilliseconds = static_cast<float>(milliseconds);
    squash->curves.scale[0] = std::move(across);
    squash->curves.scale[1] = std::move(along);
    squash->curves.offset[1] = std::move(offset);
    return squash;
}

std::shared_ptr<CurveBasedTransformAnimation> Grow(int milliseconds, Curve size) {
    auto grow = Squash(milliseconds, {}, std::move(size));
    grow->curves.unifyScaleByX = true;
    return grow;
}

/// Whichever way a fly goes, it rises first.
class BezierShuffleAnimation final : public ITransformAnimation {
public:
    BezierShuffleAnimation(Vector2 from, Vector2 to, DeltaTime duration) : duration(duration) {
        const float height = std::max(from.y, to.y) + 1.3f;
        const Vector2 way = to - from;
        points[0] = from;
        points[1] = {from.x + 0.5f * way.x, height};
        points[2] = {from.x + 0.9f * way.x, height};
        points[3] = to;
    }
    DeltaTime Duration() const override { return duration; }
    TransformPose GetTransform(Time time) override {
        const float t =
            std::clamp(static_cast<float>(time.Milliseconds) / static_cast<float>(duration.Milliseconds()), 0.0f, 1.0f);
        return {Base::Bezier(points[0], points[1], points[2], points[3], t),
                {},
                Vector3::One * (1 + 0.35f * std::sin(Base::Pi * t))};
    }

private:
    const DeltaTime duration;
    Vector2 points[4];
};

} // namespace

Vector3 ToUnitVector(Direction direction) {
    if (std::ranges::find(SingleDirections, direction) == SingleDirections.end())
        throw std::out_of_range("Incorrect dir:" + std::to_string(static_cast<int>(direction)));
    return {static_cast<float>(GetX(direction)), static_cast<float>(GetY(direction))};
}

// --- RotateDecorator

namespace {

float AngleBetween(Vector2 a, Vector2 b) {
    const float length = std::sqrt(Dot(a, a) * Dot(b, b));
    return length < 1e-15f ? 0 : std::acos(std::clamp(Dot(a, b) / length, -1.0f, 1.0f));
}

} // namespace

RotateDecorator::RotateDecorator(Animation source, float radians)
    : source(std::move(source)), angle(radians * Base::RadiansToDegrees),
      rotation(Base::Quaternion::Euler({0, 0, angle})),
      swapsScale(!Base::NearlyEqual(angle, 0.0f) && !Base::NearlyEqual(std::abs(angle), 180.0f)) {}

RotateDecorator::RotateDecorator(Animation source, Vector2 direction, Vector2 axis)
    : RotateDecorator(std::move(source), AngleBetween(direction, axis)) {}

TransformPose RotateDecorator::GetTransform(Time time) {
    TransformPose pose = source->GetTransform(time);
    pose.translate = rotation * pose.translate;
    if (swapsScale) std::swap(pose.scale.x, pose.scale.y);
    return pose;
}

// --- DefaultAnimations

DefaultAnimations::DefaultAnimations()
    : failSwap(Squash(240, {}, {}, Curve({{0, 0}, {0.3f, -0.28f}, {0.62f, 0.06f}, {1, 0}}))),
      gravityStart(Squash(160, Curve({{0, 1}, {0.6f, 1.08f}, {1, 1.05f}}), Curve({{0, 1}, {0.6f, 0.94f}, {1, 0.96f}}))),
      gravityStop(Squash(300, Curve({{0, 1.05f}, {0.22f, 0.84f}, {0.52f, 1.07f}, {0.78f, 0.98f}, {1, 1}}),
                         Curve({{0, 0.96f}, {0.22f, 1.12f}, {0.52f, 0.95f}, {0.78f, 1.01f}, {1, 1}}),
                         Curve({{0, 0}, {0.22f, -0.07f}, {0.52f, 0.05f}, {0.78f, -0.01f}, {1, 0}}))),
      growing(Grow(350, Curve({{0, 0}, {0.6f, 1.15f}, {1, 1}}))),
      spawnBounce(Grow(280, Curve({{0, 1.1f}, {0.35f, 0.9f}, {0.7f, 1.04f}, {1, 1}}))),
      boosterSpawn(Grow(320, Curve({{0, 0}, {0.55f, 1.3f}, {1, 1}}))),
      objectDespawned(Grow(120, Curve::EaseInOut({0, 1}, {1, 0}))), hintMove(Squash(900, {}, {})),
      hintMatch(Grow(900, Curve({{0, 1}, {0.25f, 1.09f}, {0.5f, 1}, {0.75f, 1.06f}, {1, 1}}))) {
    reverseSwap.durationMs = 200;
    tremble = Squash(120, {}, {});
    tremble->curves.offset[0] = Curve({{0, 0}, {0.25f, 0.035f}, {0.75f, -0.035f}, {1, 0}});
    tremble->curves.offset[1] = Curve({{0, 0.02f}, {0.5f, -0.02f}, {1, 0.02f}});
    hintMove->curves.offset[0] = Curve({{0, 0}, {0.25f, 0.16f}, {0.5f, 0}, {0.75f, 0.1f}, {1, 0}});
    merge = {170, Curve({{0, 1}, {0.5f, 1.25f}, {1, 0.7f}}), Curve({{0, 1}, {0.5f, 0.85f}, {1, 0.7f}})};
    reshuffle.durationMilliseconds = 1000;
    reshuffle.curves.unifyScaleByX = true;
    reshuffle.curves.scale[0] = Curve({{0, 1}, {0.5f, 1.15f}, {1, 1}});
    for (const char* cause : {"ColorlessBomb", "DoubleColorlessBomb", "ColorlessSeeker", "ColorLightning",
                              "ColorlessRocketBulletIn", "ColorlessRocketBulletOut", "VerticalBoosterBulletIn",
                              "VerticalBoosterBulletOut", "HorizontalBoosterBulletIn", "HorizontalBoosterBulletOut"})
        shakes[cause].useRotation = true;
}

void DefaultAnimations::Describe(Base::Fields& f) {
    f("swap", swap)("reverseSwap", reverseSwap)("simpleMerge", simpleMerge)("failSwap", failSwap);
    f("gravityStart", gravityStart)("gravityStop", gravityStop)("growing", growing)("spawnBounce", spawnBounce);
    f("boosterSpawn", boosterSpawn)("objectDespawned", objectDespawned)("tremble", tremble)("merge", merge)("collect",
                                                                                                            collect);
    f("punch", punch)("reshuffle", reshuffle)("finishParticle", finishParticle)("hintMove", hintMove);
    f("hintMatch", hintMatch)("shakes", shakes)("collectMaxDelaySeconds", collectMaxDelaySeconds);
    f("collectAscentDelaySeconds", collectAscentDelaySeconds);
}

Animation DefaultAnimations::BuildSwap(Direction direction, bool isUpper, bool isReverse) const {
    return (isReverse ? reverseSwap : swap).Construct(ToUnitVector(direction), isUpper);
}

Animation DefaultAnimations::FailSwap(Direction direction) const {
    const Vector3 way = ToUnitVector(direction);
    return std::make_shared<RotateDecorator>(failSwap, std::atan2(way.x, -way.y));
}

Animation DefaultAnimations::ConstructGravity(bool start, Vector2 direction) const {
    return std::make_shared<RotateDecorator>(start ? gravityStart : gravityStop, direction, Vector2{0, -1});
}

Animation DefaultAnimations::ConstructMerge(Vector2 from, Vector2 to) const {
    return std::make_shared<MergeTransformAnimation>(merge, from, to);
}

Animation DefaultAnimations::ConstructReshuffle(CellPosition from, CellPosition to) const {
    return reshuffle.Construct({}, ToVector(to) - ToVector(from));
}

Animation DefaultAnimations::ConstructHint(CellPosition cell, CellPosition from, CellPosition to) const {
    if (from == to || (cell != from && cell != to)) return hintMatch;
    const Vector2 way = ToVector(cell == from ? to : from) - ToVector(cell);
    return std::make_shared<RotateDecorator>(hintMove, std::atan2(way.y, way.x));
}

Animation DefaultAnimations::ConstructPortal(const IMoveCellObjectComponent&) const {
    return Grow(260, Curve({{0, 0.1f}, {0.5f, 0.8f}, {1, 1}}));
}

Animation DefaultAnimations::ConstructFly(Vector2 from, Vector2 to, DeltaTime duration) const {
    return std::make_shared<BezierShuffleAnimation>(from, to, duration);
}

DeltaTime DefaultAnimations::CalculateCollectDelay(int step) const {
    return DeltaTime(Base::Truncate<int>((1 - 1 / static_cast<float>(step)) * collectMaxDelaySeconds * 1000));
}

const ShakeTransformAnimationFactory* DefaultAnimations::FindShake(CellPosition target, const ShakeInfo& info) const {
    // What flies along a line shakes its own row or column in another way than those beside it.
    struct Line {
        std::string_view cause, in, out;
        bool isVertical;
    };
    static constexpr Line lines[] = {
        {"ColorlessRocketBulletShakeVertical", "ColorlessRocketBulletIn", "ColorlessRocketBulletOut", true},
        {"ColorlessRocketBulletShakeHorizontal", "ColorlessRocketBulletIn", "ColorlessRocketBulletOut", false},
        {"BoosterBulletShakeVertical", "VerticalBoosterBulletIn", "VerticalBoosterBulletOut", true},
        {"BoosterBulletShakeHorizontal", "HorizontalBoosterBulletIn", "HorizontalBoosterBulletOut", false}};
    std::string_view name = info.Cause.Value;
    const Vector2 way = ToVector(target) - (ToVector(info.Center) + ToVector(info.CellOffset));
    for (const Line& line : lines)
        if (line.cause == info.Cause.Value) name = std::abs(line.isVertical ? way.x : way.y) < 1 ? line.in : line.out;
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

Animation DefaultAnimations::ConstructRotationShake(CellPosition target, const ShakeInfo& info) const {
    const auto* shake = FindShake(target, info);
    return shake ? shake->ConstructRotation(ToVector(target), ToVector(info.Center) + ToVector(info.CellOffset),
                                            info.Delay.Milliseconds(), info.MaxCellDistance.ToFloat())
                 : nullptr;
}

} // namespace Puzzle::Match3
