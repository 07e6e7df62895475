#pragma once

#include "engine/content/Config.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/movement/Direction.h"
#include "match3/view/animation/AnimationFactories.h"

#include <map>
#include <string>

namespace Puzzle::Match3 {

class IMoveCellObjectComponent;

/// Turns another animation, whose art was made for a movement straight down.
class RotateDecorator final : public ITransformAnimation {
public:
    /// By an angle in radians, or by the angle between a direction and an axis.
    RotateDecorator(Animation source, float radians);
    RotateDecorator(Animation source, Base::Vector2 direction, Base::Vector2 axis);

    DeltaTime Duration() const override { return source->Duration(); }
    DeltaTime ExitDuration() const override { return source->ExitDuration(); }
    TransformPose GetTransform(Time time) override;

private:
    const Animation source;
    const float angle; // in degrees
    const Base::Quaternion rotation;
    const bool swapsScale;
};

/// How all pieces of the board move, unless an element has its own ways.
class DefaultAnimations : public Engine::Config {
public:
    SwapAnimationFactory swap, reverseSwap;
    SimpleMergeAnimationFactory simpleMerge;
    /// Bumps of a refused swap and squashes of a fall, for a movement straight down.
    std::shared_ptr<CurveBasedTransformAnimation> failSwap, gravityStart, gravityStop;
    std::shared_ptr<CurveBasedTransformAnimation> growing, spawnBounce, boosterSpawn, objectDespawned, tremble;
    MergeTransformAnimation::Settings merge;
    CollectTransformAnimationFactory collect;
    PunchTransformAnimationFactory punch;
    FromToPointTransformAnimationFactory reshuffle;
    SpeedBasedMoveAnimationFactory finishParticle;
    /// Of the piece that a hint would move, and of those it would match with; for a movement to the right.
    std::shared_ptr<CurveBasedTransformAnimation> hintMove, hintMatch;
    std::map<std::string, ShakeTransformAnimationFactory> shakes; // by cause
    float collectMaxDelaySeconds = 1, collectAscentDelaySeconds = 0.12f;

    DefaultAnimations();
    void Describe(Base::Fields& f) override;

    Animation BuildSwap(Direction direction, bool isUpper, bool isReverse) const;
    Animation FailSwap(Direction direction) const;
    Animation ConstructGravity(bool start, Base::Vector2 direction) const;
    Animation ConstructMerge(Base::Vector2 from, Base::Vector2 to) const;
    Animation ConstructReshuffle(CellPosition from, CellPosition to) const;
    /// Of the piece in `cell`, when the one in `from` would go to `to`.
    Animation ConstructHint(CellPosition cell, CellPosition from, CellPosition to) const;
    /// Through a portal: it shrinks on the one side and grows on the other.
    Animation ConstructPortal(const IMoveCellObjectComponent& move) const;
    Animation ConstructTranslateSquashShake(int shakedObjectType, CellPosition target, const ShakeInfo& info) const;
    Animation ConstructRotationShake(CellPosition target, const ShakeInfo& info) const;

    /// An arched flight between two points of the board.
    Animation ConstructFly(Base::Vector2 from, Base::Vector2 to, DeltaTime duration) const;

    DeltaTime CollectAscentDelay() const { return DeltaTime::FromSeconds(collectAscentDelaySeconds); }
    /// Of the n-th piece that one blast collects, from 1 on.
    DeltaTime CalculateCollectDelay(int step) const;

private:
    const ShakeTransformAnimationFactory* FindShake(CellPosition target, const ShakeInfo& info) const;
};

/// (1, 0, 0) for right. Only the four single ones are directions of a swap.
Base::Vector3 ToUnitVector(Direction direction);

} // namespace Puzzle::Match3
