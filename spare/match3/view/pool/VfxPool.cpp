/*
 * Hands out effects from the pool and refills it a little in each frame. CreateInstance()
 * registers the effect with the awaiter, and when the pool ran short it also adds the effect to
 * the list that LateUpdate() works through.
 */
#include "spare/match3/view/pool/VfxPool.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

Engine::SceneObject& VfxPool::CreateInstance(const Engine::SceneObject& effect, Engine::SceneObject& parent) {
    ObjectPool& pool = *Object().Get<ObjectPool>();
    const int createdBefore = pool.StatInstNonePool;
    Engine::SceneObject& instance = pool.GetObject(effect, parent);
    Object().Get<EffectAwaiter>()->PutFx(instance);
    // A changed counter means that GetObject() had to build a new object.
    if (pool.StatInstNonePool != createdBefore) {
        hasBuilt = true;
        Prewarm(effect, IdleCopies);
    }
    return instance;
}

void VfxPool::Prewarm(const Engine::SceneObject& effect, int count) {
    const auto minCount = static_cast<std::size_t>(std::max(count, 0));
    // Entries stay in the list, so copies taken later are replaced.
    if (Object().Get<ObjectPool>()->GetInstanceCount(effect.Id()) < minCount)
        prewarmList.try_emplace(effect.Id(), &effect, minCount);
}

void VfxPool::LateUpdate() {
    // Skips prewarming once after an effect was built on demand.
    if (std::exchange(hasBuilt, false)) return;
    ObjectPool& pool = *Object().Get<ObjectPool>();
    // The budget is shared by all effects, in the order of their ids.
    int remainingCopies = PrewarmPerFrame;
    for (const auto& [id, warming] : prewarmList)
        for (; remainingCopies > 0 && warming.effect && pool.GetInstanceCount(id) < warming.count; --remainingCopies)
            pool.PrewarmObject(*warming.effect);
}

void DestroyAfterAwaiterFinished::Enabled() {
    awaiter.Clear();
    awaiter.Add(Object());
}

void DestroyAfterAwaiterFinished::Update() {
    if (!awaiter.IsAlive()) Object().Destroy();
}

} // namespace Puzzle::Match3
