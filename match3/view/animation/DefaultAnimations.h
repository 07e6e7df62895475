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

/// Rotates another animation, so that designers need to make it for one direction only.
class RotateDecorator final : public ITransformAnimation {
public:
    /// Rotates by an angle in radians, or by the angle between two directions. The latter is always counterclockwise.
    RotateDecorator(Animation source, float radians);
    RotateDecorator(Animation source, Base::Vector2 direction, Base::Vector2 axis);

    DeltaTime Duration() const override { return source->Duration(); }
    DeltaTime ExitDuration() const override { return source->ExitDuration(); }
    TransformPose GetTransform(Time time) override;

private:
    const Animation source;
    const float angle; // degrees
    const Base::Quaternion rotation;
    const bool swapsScale;
};

/// Flight of a piece in an arc over the board, and its landing.
struct ArchedFlight {
    int durationMs = 450; // unless the rules set the duration
    Base::Curve scale;
    std::shared_ptr<CurveBasedTransformAnimation> landing;
    bool staysAbove = false; // is drawn above its neighbours during the landing, too

    ArchedFlight();
    DeltaTime Duration() const { return DeltaTime(durationMs); }
    /// Returns an arc that rises above both points, whatever the direction.
    Animation Construct(Base::Vector2 from, Base::Vector2 to, DeltaTime duration) const;
    void Describe(Base::Fields& f) { FIELDS(f, durationMs, scale, landing); }
};

/// Animations of the pieces in a move hint, made for a move to the right.
struct MoveHintAnimationFactory {
    std::shared_ptr<CurveBasedTransformAnimation> from, to, match;    // moved piece, its neighbour, others
    std::shared_ptr<CurveBasedTransformAnimation> mergeFrom, mergeTo; // for two special pieces that merge
    std::shared_ptr<CurveBasedTransformAnimation> activate;           // for pieces that need only a tap

    MoveHintAnimationFactory();
    Animation Construct(CellPosition cell, const MatchHint& hint) const;
    void Describe(Base::Fields& f);
};

/// Animations of all pieces that have none of their own.
class DefaultAnimations : public Engine::Config, public IViewContextItem {
public:
    SwapAnimationFactory swap, reverseSwap;
    SimpleMergeAnimationFactory simpleMerge;
    /// Animations of a refused swap for each direction. Those of a fall are made for one straight down.
    std::shared_ptr<CurveBasedTransformAnimation> upFailSwap, downFailSwap, leftFailSwap, rightFailSwap;
    std::shared_ptr<CurveBasedTransformAnimation> gravityStart, gravityStop;
    std::shared_ptr<CurveBasedTransformAnimation> growing, boosterSpawn, objectDespawned;
    MergeTransformAnimation::Settings merge;
    CollectTransformAnimationFactory collect;
    PunchTransformAnimationFactory punch;
    TransformCurves reshuffle; // the rules set the duration
    MoveHintAnimationFactory moveHint;
    /// Size of a piece while it passes a portal.
    Base::Curve portal;
    /// Fraction of its path that a bee has covered, over time.
    Base::Curve beeFlight = Base::Curve::EaseInOut();
    ArchedFlight boosterFlight, cannonFlight, shopFlight;
    SpeedBasedMoveAnimationFactory finishMove; // of the moves left after a win, which fly to the board
    /// The box of the win streak appears and disappears, and pieces jump out of it.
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
    /// Returns an animation that follows the piece through a portal and ends when it has come out.
    Animation ConstructPortal(const IMoveCellObjectComponent& move) const;
    Animation ConstructTranslateSquashShake(int shakedObjectType, CellPosition target, const ShakeInfo& info) const;
    Animation ConstructRotationShake(CellPosition target, const ShakeInfo& info) const;

    /// Returns the time from the start of a flight to a goal until the piece is drawn in front of the whole board.
    DeltaTime CollectAscentDelay() const { return DeltaTime::FromSeconds(collectAscentDelaySeconds); }
    /// Returns the delay of the n-th piece that one explosion collects. The first piece is 1.
    DeltaTime CalculateCollectDelay(int step) const;

private:
    const ShakeTransformAnimationFactory* FindShake(CellPosition target, const ShakeInfo& info) const;
};

/// Returns (1, 0, 0) for right. Throws for directions other than up, down, left and right.
Base::Vector3 ToUnitVector(Direction direction);

} // namespace Puzzle::Match3
