/*
 * Builds the tweens with which a chest or a row of rewards comes into view. AnimateRewards() sets
 * the start time of each reward, and AnimateReward() picks its way in: out of one common place,
 * along a flight from paid.from, or a bounce where it stands. AnimateChest() shares the flight
 * through FlyToPlace(). Objects must already stand at their final places when these methods are
 * called, since their positions are read as destinations and then overwritten.
 */
#include "ui/rewards/RewardsArrival.h"

#include "engine/motion/Moves.h"
#include "engine/ui/Image.h"
#include "ui/rewards/RewardsChest.h"
#include "widgets/Effects.h"

namespace Dodi {

using Base::Vector3;

void RewardsArrival::Timings::Describe(Base::Fields& f) {
    FIELDS(f, appearBounceDuration, appearBounceXCurve, appearBounceYCurve, startShowExplode, burstOnWay,
           firstRewardDelay, chestRewardsInterval);
}

void RewardsArrival::Describe(Base::Fields& f) {
    FIELDS(f, arrival, flyPoint, flyDelay, flyDuration, chestFlightScaleCurve, chestFlightMoveCurve, bouncesOnWay,
           chestShinesOnWay, fromChestEffect);
}

Engine::Tween RewardsArrival::Bounce(Engine::SceneObject& object, const Timings& timings) {
    return BounceIn(object, timings.appearBounceDuration, timings.appearBounceXCurve, timings.appearBounceYCurve);
}

/// Returns the scale with which a flight begins, so that the object is as large as its source. For a chest, only the
/// picture of the source counts, not a number below it.
static float StartScale(const Engine::SceneObject& object, const PaidRewards& paid) {
    // Without a source there is nothing to measure, so a fixed scale is used.
    if (!paid.source) return 0.56f;
    const auto* image = paid.chest.empty() ? nullptr : paid.source->GetBelow<Engine::Image>();
    const auto height = [](const Engine::SceneObject& shownObject) {
        const auto corners = shownObject.Rectangle()->WorldCorners();
        return corners[1].y - corners[0].y;
    };
    // A source 100 high and an object 200 high give 0.5. The object must be at scale 1 here, or
    // its own scale would distort the ratio.
    return height(image ? image->Object() : *paid.source) / height(object);
}

/// Moves an object from its source to its place, on a curve through the fly point, and to its full size.
Engine::Tween RewardsArrival::FlyToPlace(Engine::SceneObject& object, const PaidRewards& paid,
                                         const Timings& timings) const {
    // Must be read before the object is moved to its start. paid.from must have a value, which
    // both callers check.
    const Vector3 destination = object.Position();
    object.SetPosition(*paid.from);
    object.SetLocalScale(Vector3::One); // StartScale() measures the object at full size
    object.SetLocalScale(Vector3::One * StartScale(object, paid));
    // Hidden only after StartScale() has measured it, so that the flying object seems to be the
    // source itself.
    if (paid.source) paid.source->SetActive(false);
    Engine::Sequence flight = Engine::NewSequence();
    flight.Insert(
        flyDelay,
        Engine::MoveAlong(object, {flyPoint->Position(), destination}, flyDuration).SetEase(chestFlightMoveCurve));
    // Growth starts together with the move. A bounce lasts appearBounceDuration, though, so it can
    // end before or after the landing.
    flight.Insert(flyDelay, bouncesOnWay
                                ? Bounce(object, timings)
                                : Engine::ScaleTo(object, Vector3::One, flyDuration).SetEase(chestFlightScaleCurve));
    return flight.TieTo(object);
}

Engine::Tween RewardsArrival::AnimateChest(const RewardsChest& chest, const PaidRewards& paid,
                                           const Timings& timings) const {
    Engine::SceneObject& object = chest.Place();
    const auto sparkle = [&object] { PlayEffect("ui/Sparks", object); };
    if (chestShinesOnWay) {
        chest.ShowGlow();
        Engine::CallAfter(flyDelay, *object.Rectangle(), sparkle);
    }
    Engine::Tween arrivalTween = paid.from ? FlyToPlace(object, paid, timings) : Engine::PopIn(object, flyDuration);
    // The callback keeps a reference to the chest, which must therefore outlive the tween. A chest
    // that popped up in place gets no landing.
    return arrivalTween.OnComplete([this, &chest, sparkle, flies = paid.from.has_value()] {
        if (!chestShinesOnWay) sparkle();
        if (flies) chest.PlayLanding();
    });
}

/// Lets a reward appear: out of the chest, from the place that was touched, or where it stands.
Engine::Tween RewardsArrival::AnimateReward(Engine::SceneObject& view, const PaidRewards& paid, Vector3 chestPlace,
                                            const Timings& timings) const {
    // Holds a Ref and not a plain reference, because the view may be gone by the time the effect
    // is due.
    const auto sparkle = [view = Engine::Ref(&view)] {
        if (view) PlayEffect("ui/Sparks", *view);
    };
    Engine::Sequence sequence = Engine::NewSequence();
    if (IsFromOnePlace(paid)) {
        const Vector3 destination = view.LocalPosition();
        // This runs while the sequence is built, not when it plays, so each reward waits at
        // chestPlace until its turn.
        view.SetPosition(chestPlace);
        sequence.Insert(0, Engine::MoveLocalTo(view, destination, 0.35f).SetEase(Engine::Ease::OutBack));
        // With Springs, PopUp() already scales the view, and a second scaling tween would compete
        // with it.
        if (!Springs(paid)) sequence.Insert(0, Engine::PopIn(view, 0.15f));
        if (!fromChestEffect.empty())
            sequence.Insert(0, [this, view = Engine::Ref(&view)] {
                if (view) PlayEffect(fromChestEffect, *view);
            });
    } else if (paid.from) {
        sequence.Insert(0, FlyToPlace(view, paid, timings));
        // Counted from the start of the flight, hence the added flyDelay: 0.05 + 0.2 sparkles
        // after 0.25 seconds.
        sequence.Insert(flyDelay + timings.burstOnWay, sparkle);
    } else {
        sequence.Insert(0, Bounce(view, timings));
        sequence.Insert(timings.startShowExplode, sparkle);
    }
    return sequence;
}

/// Lets a reward pop up, before all of them move to their places.
static Engine::Tween PopUp(Engine::SceneObject& view) {
    constexpr float halfTime = 0.25f; // seconds
    return Engine::NewSequence()
        .Append(Engine::ScaleTo(view, Vector3::One * 1.2f, halfTime))
        .Append(Engine::ScaleTo(view, Vector3::One, halfTime));
}

Engine::Sequence RewardsArrival::AnimateRewards(std::span<const Engine::Ref<RewardView>> views, const PaidRewards& paid,
                                                Vector3 chestPlace, const Timings& timings) const {
    Engine::Sequence appearance = Engine::NewSequence();
    // Only rewards without a chest wait for firstRewardDelay. With a delay of 0.7 and an interval
    // of 0.05, three of them start at 0.7, 0.75 and 0.8 seconds.
    float time = paid.chest.empty() ? timings.firstRewardDelay : 0;
    for (const auto& view : views) {
        // The same time for each view, so all pop up together, from 0.2 to 0.7 seconds.
        if (Springs(paid)) appearance.Insert(0.2f, PopUp(view->Object()));
        appearance.Insert(time, AnimateReward(view->Object(), paid, chestPlace, timings));
        time += timings.chestRewardsInterval;
    }
    return appearance;
}

} // namespace Dodi
