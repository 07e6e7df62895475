#include "spare/match3/view/pool/VfxPool.h"

#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <utility>

namespace Puzzle::Match3 {

Engine::SceneObject& VfxPool::CreateInstance(const Engine::SceneObject& effect, Engine::SceneObject& parent) {
    ObjectPool& pool = *Object().Get<ObjectPool>();
    const int built = pool.StatInstNonePool;
    Engine::SceneObject& instance = pool.GetObject(effect, parent);
    Object().Get<EffectAwaiter>()->PutFx(instance);
    if (pool.StatInstNonePool != built) {
        hasBuilt = true;
        Prewarm(effect, IdleCopies);
    }
    return instance;
}

void VfxPool::Prewarm(const Engine::SceneObject& effect, int count) {
    const auto wanted = static_cast<std::size_t>(std::max(count, 0));
    if (Object().Get<ObjectPool>()->GetInstanceCount(effect.Id()) < wanted)
        prewarmList.try_emplace(effect.Id(), &effect, wanted);
}

void VfxPool::LateUpdate() {
    if (std::exchange(hasBuilt, false)) return;
    ObjectPool& pool = *Object().Get<ObjectPool>();
    int left = PrewarmPerFrame;
    for (const auto& [id, wish] : prewarmList)
        for (; left > 0 && wish.effect && pool.GetInstanceCount(id) < wish.count; --left)
            pool.PrewarmObject(*wish.effect);
}

void DestroyAfterAwaiterFinished::Enabled() {
    awaiter.Clear();
    awaiter.Add(Object());
}

void DestroyAfterAwaiterFinished::Update() {
    if (!awaiter.IsAlive()) Object().Destroy();
}

} // namespace Puzzle::Match3
