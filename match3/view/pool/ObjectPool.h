#pragma once

#include "base/Function.h"
#include "engine/scene/Copy.h"
#include "match3/view/pool/Prewarming.h"

#include <deque>
#include <type_traits>
#include <unordered_map>
#include <vector>

namespace Puzzle::Match3 {

class ObjectPool;

/// Component of each copy that belongs to a pool.
class PoolObject final : public Engine::Component {
public:
    /// True while the copy is in use, outside the pool.
    bool IsActive() const { return isActive; }
    /// Returns the copy to its pool. Does nothing if it is there already.
    void Pool();

    /// Changes a field of the copy. The old value is restored when the copy returns to the pool.
    template <class T>
    void SetUntilPooled(T& field, const T& value) {
        changes.push_back([&field, before = field] { field = before; });
        field = value;
    }

private:
    friend ObjectPool;
    void UndoChanges();

    std::vector<std::function<void()>> changes;
    ObjectPool* pool = nullptr;
    std::int32_t prefabId = 0;
    std::size_t takenIndex = 0; // index in ObjectPool::taken
    bool isActive = false;
};

/// Returns an object to its pool, or destroys it if it has none.
void DestroyWithPool(Engine::SceneObject& object);

/// Like PoolObject::SetUntilPooled(). If the effect belongs to no pool, because it is a part of its view, it keeps the
/// new value.
template <class T>
void SetUntilPooled(Engine::SceneObject& effect, T& field, const std::type_identity_t<T>& value) {
    if (auto* pooled = effect.Get<PoolObject>())
        pooled->SetUntilPooled(field, value);
    else
        field = value;
}

/// Keeps copies of templates for reuse. Idle copies are inactive children of the pool's object. Their components keep
/// their state, so each copy must be initialised again after GetObject().
class ObjectPool final : public Engine::Component {
public:
    /// Sets which copies are created ahead along with others.
    void Init(std::shared_ptr<const PrewarmMap> map) { prewarming = PrewarmSystem(std::move(map)); }

    /// Returns the number of idle copies. Those in use don't count.
    std::size_t GetInstanceCount(std::int32_t prefabId) const;
    bool HasInPool(std::int32_t prefabId) const { return GetInstanceCount(prefabId) > 0; }

    /// Returns an active copy, which may have any parent and position.
    Engine::SceneObject& GetObject(const Engine::SceneObject& prefab);
    /// Returns an active copy below `parent`, with the position and rotation of the template.
    Engine::SceneObject& GetObject(const Engine::SceneObject& prefab, Engine::SceneObject& parent);
    Engine::SceneObject& GetObject(const Engine::SceneObject& prefab, const Engine::Pose& pose,
                                   Engine::SceneObject* parent = nullptr);

    /// Adopts a copy that was created without the pool. It returns to the pool like all others.
    void PrepareInstanceForPool(const Engine::SceneObject& prefab, Engine::SceneObject& instance);

    /// Creates an idle copy now.
    void PrewarmObject(const Engine::SceneObject& prefab);
    /// Creates the effects that PrewarmMap lists for a template, over the next frames.
    void PrewarmChilds(const Engine::SceneObject& prefab) { prewarming.PrewarmChilds(*this, prefab); }
    /// Creates `count` copies over the next frames, and the effects that PrewarmMap lists for them.
    void PrewarmObject(const Engine::SceneObject& prefab, int count, int priority) {
        prewarming.Prewarm(*this, prefab, count, priority);
    }

    void Pool(PoolObject& object);
    void ReturnAllToPool();
    /// Destroys idle copies, except those of the templates `keptIds` and of their effects in PrewarmMap.
    void DestroyCache(const std::vector<std::int32_t>& keptIds);
    void ClearPrewarmQueue() { prewarming.ClearQueue(); }

    /// Statistics of GetObject(): how often it found an idle copy, and how often it had to create one.
    int StatInstPool = 0, StatInstNonePool = 0;
    int StatEmptyInstance = 0; // types without a view
    void ResetStatistics() { StatInstPool = StatInstNonePool = StatEmptyInstance = 0; }
    /// Difference between created and reused copies, in percent of their average.
    float StatDiff() const {
        const auto served = static_cast<float>(StatInstPool), created = static_cast<float>(StatInstNonePool);
        return served + created > 0 ? (created - served) / ((served + created) * 0.5f) * 100 : 0;
    }

protected:
    void Update() override { prewarming.Update(*this); }

private:
    PoolObject& Adopt(const Engine::SceneObject& prefab, Engine::SceneObject& instance);
    void Take(PoolObject& object);

    std::unordered_map<std::int32_t, std::deque<Engine::Ref<PoolObject>>> idle;
    std::vector<Engine::Ref<PoolObject>> taken;
    PrewarmSystem prewarming;
};

} // namespace Puzzle::Match3
