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
static float SizeAtStart(const Engine::SceneObject& object, const PaidRewards& paid) {
    if (!paid.source) return 0.56f;
    const auto* picture = paid.chest.empty() ? nullptr : paid.source->GetBelow<Engine::Image>();
    const auto height = [](const Engine::SceneObject& seen) {
        const auto corners = seen.Rectangle()->WorldCorners();
        return corners[1].y - corners[0].y;
    };
    return height(picture ? picture->Object() : *paid.source) / height(object);
}

/// Moves an object from its source to its place, on a curve through the fly point, and to its full size.
Engine::Tween RewardsArrival::FlyToPlace(Engine::SceneObject& object, const PaidRewards& paid,
                                         const Timings& timings) const {
    const Vector3 place = object.Position();
    object.SetPosition(*paid.from);
    object.SetLocalScale(Vector3::One);
    object.SetLocalScale(Vector3::One * SizeAtStart(object, paid));
    if (paid.source) paid.source->SetActive(false);
    Engine::Sequence way = Engine::NewSequence();
    way.Insert(flyDelay,
               Engine::MoveAlong(object, {flyPoint->Position(), place}, flyDuration).SetEase(chestFlightMoveCurve));
    way.Insert(flyDelay, bouncesOnWay
                             ? Bounce(object, timings)
                             : Engine::ScaleTo(object, Vector3::One, flyDuration).SetEase(chestFlightScaleCurve));
    return way.TieTo(object);
}

Engine::Tween RewardsArrival::BringChest(const RewardsChest& chest, const PaidRewards& paid,
                                         const Timings& timings) const {
    Engine::SceneObject& object = chest.Place();
    const auto sparkle = [&object] { PlayEffect("ui/Sparks", object); };
    if (chestShinesOnWay) {
        chest.Shine();
        Engine::CallAfter(flyDelay, *object.Rectangle(), sparkle);
    }
    Engine::Tween way = paid.from ? FlyToPlace(object, paid, timings) : Engine::PopIn(object, flyDuration);
    return way.Also(Engine::TweenEvent::Complete, [this, &chest, sparkle, flies = paid.from.has_value()] {
        if (!chestShinesOnWay) sparkle();
        if (flies) chest.Land();
    });
}

/// Lets a reward appear: out of the chest, from the place that was touched, or where it stands.
Engine::Tween RewardsArrival::Arrive(Engine::SceneObject& view, const PaidRewards& paid, Vector3 chestPlace,
                                     const Timings& timings) const {
    const auto sparkle = [view = Engine::Ref(&view)] {
        if (view) PlayEffect("ui/Sparks", *view);
    };
    Engine::Sequence way = Engine::NewSequence();
    if (IsFromOnePlace(paid)) {
        const Vector3 place = view.LocalPosition();
        view.SetPosition(chestPlace);
        way.Insert(0, Engine::MoveLocalTo(view, place, 0.35f).SetEase(Engine::Ease::OutBack));
        if (!Springs(paid)) way.Insert(0, Engine::PopIn(view, 0.15f));
        if (!fromChestEffect.empty()) way.Insert(0, [this, &view] { PlayEffect(fromChestEffect, view); });
    } else if (paid.from) {
        way.Insert(0, FlyToPlace(view, paid, timings));
        way.Insert(flyDelay + timings.burstOnWay, sparkle);
    } else {
        way.Insert(0, Bounce(view, timings));
        way.Insert(timings.startShowExplode, sparkle);
    }
    return way;
}

/// Lets a reward pop up, before all of them move to their places.
static Engine::Tween PopUp(Engine::SceneObject& view) {
    constexpr float half = 0.25f; // seconds
    return Engine::NewSequence()
        .Append(Engine::ScaleTo(view, Vector3::One * 1.2f, half))
        .Append(Engine::ScaleTo(view, Vector3::One, half));
}

Engine::Sequence RewardsArrival::BringRewards(std::span<const Engine::Ref<RewardView>> views, const PaidRewards& paid,
                                              Vector3 chestPlace, const Timings& timings) const {
    Engine::Sequence appearance = Engine::NewSequence();
    float at = paid.chest.empty() ? timings.firstRewardDelay : 0;
    for (const auto& view : views) {
        if (Springs(paid)) appearance.Insert(0.2f, PopUp(view->Object()));
        appearance.Insert(at, Arrive(view->Object(), paid, chestPlace, timings));
        at += timings.chestRewardsInterval;
    }
    return appearance;
}

} // namespace Dodi
