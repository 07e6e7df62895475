/*
 * Components that act on other parts of their object. Some answer an event by playing a haptic or
 * raising a signal, the others bring speed, scale or collider up to date in LateUpdate().
 * References that are still null are looked up on the object itself when the component is created
 * or enabled.
 */
#include "spare/sdk/effects/TemplateHelpers.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/sound/Haptics.h"

namespace Dodi {

void AnimatorTapticEventListener::CallEvent(std::string tapticType) const {
    using enum Engine::Haptic;
    // The text must match a name exactly; any other text plays nothing.
    for (const auto& [name, haptic] :
         {std::pair{"LightImpact", Light}, {"MediumImpact", Medium}, {"HeavyImpact", Heavy}})
        if (tapticType == name) Engine::App().haptics.Play(haptic);
}

void ParticleCallbackListener::Created() {
    if (auto* effect = Object().Get<Engine::ParticleEffect>())
        connections += effect->Stopped.Subscribe([this] { OnParticleStopped.Raise(); });
}

void SkeletonAnimationTimeScaleOverride::Enabled() {
    if (!skeletonAnimation) skeletonAnimation = Object().Get<Engine::Skeleton>();
    if (skeletonAnimation) originalTimeScale = skeletonAnimation->timeScale;
}

void SkeletonAnimationTimeScaleOverride::LateUpdate() {
    // Without a skeleton the component turns itself off. Enabling it again repeats the search.
    if (!skeletonAnimation) return SetEnabled(false);
    const std::string& name = skeletonAnimation->Current().animation;
    // The speed is written only when the animation changes, so a speed that other code sets
    // meanwhile lasts until the next change.
    if (name == currentAnimationName) return;
    currentAnimationName = name;
    const auto* entry = Base::FindBy(timeScaleEntries, name, &TimeScaleEntry::AnimationName);
    skeletonAnimation->timeScale = entry ? entry->TimeScale : originalTimeScale;
}

void ScaleChildsByParent::LateUpdate() {
    if (lastWorldMatrix == Object().WorldMatrix()) return; // new children are scaled only when this object moves again
    lastWorldMatrix = Object().WorldMatrix();
    const Base::Vector3 scale = Object().LocalScale();
    Object().Walk(Engine::Inactive::Too, [&](Engine::SceneObject& object) {
        // The walk also visits this object, which is the source of the scale and is left out.
        if (&object != &Object()) object.SetLocalScale(scale);
        return false;
    });
}

void BoxCollider2dScaler::Created() {
    if (!transform) transform = Object().Rectangle();
    if (!collider) collider = Object().Get<Engine::BoxCollider2D>();
}

void BoxCollider2dScaler::LateUpdate() {
    if (!transform || !collider) return;
    const Base::Rect rect = transform->OwnRect();
    // The margins move the centre too. For x = -50, y = -20, width 100 and height 40, Left = 10
    // and Top = 4 give a size of 90 x 36 and an offset of (5, -2).
    const Base::Rect inner{rect.x + Left, rect.y + Bottom, rect.width - Left - Right, rect.height - Top - Bottom};
    collider->size = inner.Size();
    collider->offset = inner.Center();
}

} // namespace Dodi
