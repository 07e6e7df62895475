#pragma once

#include "engine/content/Config.h"
#include "match3/rules/elements/Shake.h"
#include "match3/rules/movement/Direction.h"
#include "match3/view/animation/AnimationFactories.h"
#include "match3/view/binding/ViewContext.h"

#include <map>
#include <string>

namespace Puzzle::Match3 {

class IMoveCellObjectComponent;
struct MatchHint;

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

/// An arched flight over the board, and how a piece lands after it.
struct ArchedFlight {
    int durationMs = 450; // unless the rules say how long it takes
    Base::Curve scale;
    std::shared_ptr<CurveBasedTransformAnimation> landing;
    bool staysAbove = false; // its neighbours, until it has landed

    ArchedFlight();
    DeltaTime Duration() const { return DeltaTime(durationMs); }
    /// Whichever way it goes, it rises first.
    Animation Construct(Base::Vector2 from, Base::Vector2 to, DeltaTime duration) const;
    void Describe(Base::Fields& f) { FIELDS(f, durationMs, scale, landing); }
};

/// What the pieces of a possible move do; for a movement to the right.
struct MoveHintAnimationFactory {
    std::shared_ptr<CurveBasedTransformAnimation> from, to, match;    // the moved one, its neighbour, the others
    std::shared_ptr<CurveBasedTransformAnimation> mergeFrom, mergeTo; // where the two do something by themselves
    std::shared_ptr<CurveBasedTransformAnimation> activate;           // a tap is enough

    MoveHintAnimationFactory();
    Animation Construct(CellPosition cell, const MatchHint& hint) const;
    void Describe(Base::Fields& f);
};

/// How all pieces of the board move, unless an element has its own ways.
class DefaultAnimations : public Engine::Config, public IViewContextItem {
public:
    SwapAnimationFactory swap, reverseSwap;
    SimpleMergeAnimationFactory simpleMerge;
    /// Bumps of a refused swap and squashes of a fall, for a movement straight down.
    std::shared_ptr<CurveBasedTransformAnimation> upFailSwap, downFailSwap, leftFailSwap, rightFailSwap;
    std::shared_ptr<CurveBasedTransformAnimation> gravityStart, gravityStop;
    std::shared_ptr<CurveBasedTransformAnimation> growing, boosterSpawn, objectDespawned;
    MergeTransformAnimation::Settings merge;
    CollectTransformAnimationFactory collect;
    PunchTransformAnimationFactory punch;
    TransformCurves reshuffle; // the rules say how long it takes
    MoveHintAnimationFactory moveHint;
    /// How large a piece is on its way through a portal.
    Base::Curve portal;
    /// How much of its way a bee has behind it, over the time.
    Base::Curve beeFlight = Base::Curve::EaseInOut();
    ArchedFlight boosterFlight, cannonFlight, shopFlight;
    SpeedBasedMoveAnimationFactory finishMove; // of a move that is left when the level is won; the rules time it
    /// The box of the win streak comes and goes, and its pieces jump out.
    FromToPointTransformAnimationFactory streakShow, streakHide, streakJump;
    ArchedFlight streakFlight;
    std::map<std::string, ShakeTransformAnimationFactory> shakes; // by cause
    float collectMaxDelaySeconds = 1, collectAscentDelaySeconds = 0.299f;

    DefaultAnimations();
    void Describe(Base::Fields& f) override;

    Animation BuildSwap(Direction direction, bool isUpper, bool isReverse) const;
    Animation FailSwap(Direction direction) const;
    Animation ConstructGravity(bool start, Base::Vector2 direction) const;
    Animation ConstructMerge(Base::Vector2 from, Base::Vector2 to) const;
    Animation ConstructReshuffle(CellPosition from, CellPosition to, DeltaTime duration) const;
    /// As far as the piece is on its way through a portal, so large it is.
    Animation ConstructPortal(const IMoveCellObjectComponent& move) const;
    Animation ConstructTranslateSquashShake(int shakedObjectType, CellPosition target, const ShakeInfo& info) const;
    Animation ConstructRotationShake(CellPosition target, const ShakeInfo& info) const;

    DeltaTime CollectAscentDelay() const { return DeltaTime::FromSeconds(collectAscentDelaySeconds); }
    /// Of the n-th piece that one blast collects, from 1 on.
    DeltaTime CalculateCollectDelay(int step) const;

private:
    const ShakeTransformAnimationFactory* FindShake(CellPosition target, const ShakeInfo& info) const;
};

/// (1, 0, 0) for right. Only the four single ones are directions of a swap.
Base::Vector3 ToUnitVector(Direction direction);

} // namespace Puzzle::Match3
