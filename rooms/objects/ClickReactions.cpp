/*
 * Plays what a room object does when it is touched: a vibration, a shake or a zoom. The shake and
 * the zoom share one coroutine, which calls Begin() once, then Apply() in each frame, and at last
 * End(), which restores the resting state. The derived classes supply only these steps.
 */
#include "rooms/objects/ClickReactions.h"

#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace Dodi {

void ClickReactionHaptic::ClickReaction() { Engine::App().haptics.Play(hapticType); }

void ShakeProfile::Describe(Base::Fields& f) {
    FIELDS(f, ShakeTime, ShakeMultiplierX, ShakeMultiplierY, ShakeCurveX, ShakeCurveY, ZoomCurveX, ZoomCurveY);
}

void ClickReactionWithProfile::ClickReaction() {
    if (profile) running.Start(this, [this] { return Run(); });
}

Engine::Routine ClickReactionWithProfile::Run() {
    Begin();
    // With ShakeTime 0.5 and frames of 0.125 seconds, progress is 0, 0.25, 0.5 and 0.75; End()
    // follows instead of a step at 1. A ShakeTime of 0 skips the loop, so nothing is divided by
    // zero.
    for (float time = 0; time < profile->ShakeTime; time += Engine::App().clock.Delta()) {
        Apply(*profile, time / profile->ShakeTime);
        co_await Engine::NextFrame();
    }
    End();
}

void ClickReactionMove::Begin() {
    // A restart can come while the object is displaced, so the resting place is read only if no
    // move is in progress. Otherwise repeated touches would shift the object for good.
    if (!std::exchange(moveInProgress, true)) startLocalPos = Object().LocalPosition();
}

void ClickReactionMove::Apply(const ShakeProfile& profile, float progress) {
    Object().SetLocalPosition(startLocalPos +
                              Base::Vector3{profile.ShakeMultiplierX * profile.ShakeCurveX.At(progress),
                                            profile.ShakeMultiplierY * profile.ShakeCurveY.At(progress)});
}

void ClickReactionMove::End() {
    Object().SetLocalPosition(startLocalPos);
    moveInProgress = false;
}

void ClickReactionScale::Describe(Base::Fields& f) {
    ClickReactionWithProfile::Describe(f);
    FIELDS(f, pivot, additionalTransforms);
}

void ClickReactionScale::Created() {
    Engine::SceneObject* parent = Object().Parent();
    // Without a parent, `holder` stays null, and Apply() and End() do nothing.
    if (!parent) return;
    holder = &parent->AddChild("ClickReactionScaleHolder");
    holder->SetLocalPosition({pivot.x, pivot.y, Object().LocalPosition().z});
    Object().SetParent(holder.Get(), Engine::Keep::World);
    for (const auto& transform : std::exchange(additionalTransforms, {}))
        if (transform) transform->SetParent(holder.Get(), Engine::Keep::World);
}

void ClickReactionScale::Apply(const ShakeProfile& profile, float progress) {
    if (holder) holder->SetLocalScale({profile.ZoomCurveX.At(progress), profile.ZoomCurveY.At(progress), 1});
}

void ClickReactionScale::End() {
    if (holder) holder->SetLocalScale(Base::Vector3::One);
}

} // namespace Dodi
