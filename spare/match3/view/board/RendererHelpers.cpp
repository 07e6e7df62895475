/*
 * Small components that adjust effects and scene objects: two set up particles, one follows
 * another object and removes itself afterwards, and one hides its object when an animation state
 * ends.
 */
#include "spare/match3/view/board/RendererHelpers.h"

#include "engine/app/Application.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/motion/Animator.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Clock.h"

namespace Puzzle::Match3 {

void ParticleSeed::Describe(Base::Fields& f) { FIELDS(f, seed, systems); }
void ParticleMatcap::Describe(Base::Fields& f) { FIELDS(f, matcap); }

void ParticleSeed::Refresh(bool newSeed) {
    if (newSeed) seed = static_cast<std::uint32_t>(Engine::App().random());
    for (const auto& system : systems) {
        if (!system) continue;
        // The seed is changed while the system is stopped. Only systems that were playing are
        // started again.
        const bool wasPlaying = system->IsPlaying();
        if (wasPlaying) system->StopAndClear(false);
        system->seed = seed;
        if (wasPlaying) system->Play(false);
    }
}

void ParticleMatcap::Started() {
    auto* particles = Object().Get<Engine::ParticleEffect>();
    if (!particles || !matcap || !matcap->texture) return;
    const auto width = static_cast<float>(matcap->texture->width), height = static_cast<float>(matcap->texture->height);
    const Base::Rect& area = matcap->rectangle;
    particles->OwnValues().SetTexture("_MatCap", matcap->texture);
    // Converts the sprite's area from pixels to fractions of its texture. In a texture of 512 x
    // 256, the area (128, 64, 256, 32) becomes (0.25, 0.25, 0.5, 0.125).
    particles->OwnValues().SetVector("_MatCapPart",
                                     {area.x / width, area.y / height, area.width / width, area.height / height});
}

void FollowObjectTransform::Describe(Base::Fields& f) {
    f("followTransform", FollowTransform)("finishTransform", FinishTransform)("destroyTimer", DestroyTimer);
}

void FollowObjectTransform::LateUpdate() {
    if (FollowTransform) return Object().SetPosition(FollowTransform->Position());
    // The jump to the final place happens once, in the first update without a target. The timer
    // starts to run in that same update: with 0.5 left and steps of 0.25, the object is destroyed
    // in the second one.
    if (!std::exchange(isFinishing, true) && FinishTransform) Object().SetPosition(FinishTransform->Position());
    DestroyTimer -= Engine::App().clock.Delta();
    if (DestroyTimer <= 0) Object().Destroy();
}

void DisableOnExit::LateUpdate() {
    const auto* animator = Object().Get<Engine::Animator>();
    const bool isInState = animator && animator->Current().name == state;
    // Reacts only to leaving the state, so an object that hasn't entered it yet stays active. The
    // exchange comes first in the condition so that `wasInState` is updated each time.
    if (std::exchange(wasInState, isInState) && !isInState) Object().SetActive(false);
}

} // namespace Puzzle::Match3
