/*
 * Takes effects from the ObjectPool on its own object and hands them to the EffectAwaiter there,
 * which returns them when they are over.
 */
#include "match3/view/pool/VfxPool.h"

#include "engine/scene/SceneObject.h"

namespace Puzzle::Match3 {

Engine::SceneObject& VfxPool::CreateInstance(const Engine::SceneObject& effect, Engine::SceneObject& parent) {
    Engine::SceneObject& instance = Object().Get<ObjectPool>()->GetObject(effect, parent);
    Object().Get<EffectAwaiter>()->PutFx(instance);
    Prewarm(effect, IdleCopies);
    return instance;
}

void VfxPool::Prewarm(const Engine::SceneObject& effect, int count) {
    Object().Get<ObjectPool>()->PrewarmObject(effect, count, 0);
}

void DestroyAfterAwaiterFinished::Enabled() {
    // Without this, a second activation would add the same effects again.
    awaiter.Clear();
    awaiter.Add(Object());
}

void DestroyAfterAwaiterFinished::Update() {
    if (!awaiter.IsAlive()) Object().Destroy();
}

} // namespace Puzzle::Match3
