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
    for (float time = 0; time < profile->ShakeTime; time += Engine::App().clock.Delta()) {
        Show(*profile, time / profile->ShakeTime);
        co_await Engine::NextFrame();
    }
    End();
}

void ClickReactionMove::Begin() {
    if (!std::exchange(moveInProgress, true)) startLocalPos = Object().LocalPosition();
}

void ClickReactionMove::Show(const ShakeProfile& profile, float share) {
    Object().SetLocalPosition(startLocalPos + Base::Vector3{profile.ShakeMultiplierX * profile.ShakeCurveX.At(share),
                                                            profile.ShakeMultiplierY * profile.ShakeCurveY.At(share)});
}

void ClickReactionMove::End() {
    Object().SetLocalPosition(startLocalPos);
    moveInProgress = false;
}

void ClickReactionScale::Describe(Base::Fields& f) {
    ClickReactionWithProfile::Describe(f);
    FIELDS(f, pivot, additionalTransforms);
}

void ClickReactionScale::Begin() {
    if (!squeezed.empty()) return;
    const auto add = [&](Engine::SceneObject& object) {
        squeezed.push_back({&object, object.LocalPosition(), object.LocalScale()});
    };
    add(Object());
    for (const auto& other : additionalTransforms)
        if (other) add(*other);
}

void ClickReactionScale::ShowScale(float x, float y) {
    for (const Squeezed& one : squeezed) {
        if (!one.object) continue;
        const Base::Vector3 way = one.position - pivot;
        one.object->SetLocalPosition({pivot.x + way.x * x, pivot.y + way.y * y, one.position.z});
        one.object->SetLocalScale({one.scale.x * x, one.scale.y * y, one.scale.z});
    }
}

void ClickReactionScale::Show(const ShakeProfile& profile, float share) {
    ShowScale(profile.ZoomCurveX.At(share), profile.ZoomCurveY.At(share));
}

void ClickReactionScale::End() {
    ShowScale(1, 1);
    squeezed.clear();
}

} // namespace Dodi
