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

/// Marks a copy that belongs to a pool.
class PoolObject final : public Engine::Component {
public:
    /// Out of the pool.
    bool IsActive() const { return isActive; }
    /// Gives the copy back; only the first call counts.
    void Pool();

    /// Gives a field of the copy another value until it is back in the pool: the next one to take it knows nothing of
    /// it.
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
    std::size_t place = 0; // among those that are taken
    bool isActive = false;
};

/// Gives an object back to its pool, or destroys it when it has none.
void DestroyWithPool(Engine::SceneObject& object);

/// The same for an effect that may also be a part of its view, which then keeps the value.
template <class T>
void SetUntilPooled(Engine::SceneObject& effect, T& field, const std::type_identity_t<T>& value) {
    if (auto* pooled = effect.Get<PoolObject>())
        pooled->SetUntilPooled(field, value);
    else
        field = value;
}

/// Keeps the copies of templates that a board has no need of at the moment. They wait, inactive, far away below the
/// pool's own object, and keep their components: whoever takes one sets them up again.
class ObjectPool final : public Engine::Component {
public:
    /// For a new set of templates that are made ahead.
    void Init(std::shared_ptr<const PrewarmMap> map) { prewarming = PrewarmSystem(std::move(map)); }

    std::size_t GetInstanceCount(std::int32_t prefabId) const;
    bool HasInPool(std::int32_t prefabId) const { return GetInstanceCount(prefabId) > 0; }

    /// A copy, active, wherever it stood last.
    Engine::SceneObject& GetObject(const Engine::SceneObject& prefab);
    /// Below a parent, with the template's own place and rotation.
    Engine::SceneObject& GetObject(const Engine::SceneObject& prefab, Engine::SceneObject& parent);
    Engine::SceneObject& GetObject(const Engine::SceneObject& prefab, const Engine::Pose& pose,
                                   Engine::SceneObject* parent = nullptr);

    /// Takes over a copy that somebody has made himself: it goes to the pool as all others do.
    void PrepareInstanceForPool(const Engine::SceneObject& prefab, Engine::SceneObject& instance);

    /// Makes one now.
    void PrewarmObject(const Engine::SceneObject& prefab);
    /// Makes what comes along with a template over the next frames.
    void PrewarmChilds(const Engine::SceneObject& prefab) { prewarming.PrewarmChilds(*this, prefab); }
    /// Makes so many over the next frames, with all that comes along with it.
    void PrewarmObject(const Engine::SceneObject& prefab, int count, int priority) {
        prewarming.Prewarm(*this, prefab, count, priority);
    }

    void Pool(PoolObject& object);
    void ReturnAllToPool();
    /// Destroys what waits in the pool, but for copies of these templates and of what comes along with them.
    void DestroyCache(const std::vector<std::int32_t>& kept);
    void ClearPrewarmQueue() { prewarming.ClearQueue(); }

    /// Takes served by the pool, and copies that had to be made for one.
    int StatInstPool = 0, StatInstNonePool = 0;
    int StatEmptyInstance = 0; // what has no view
    void ResetStatistics() { StatInstPool = StatInstNonePool = StatEmptyInstance = 0; }
    /// By how much more were made than served, in percent of their middle.
    float StatDiff() const {
        const auto served = static_cast<float>(StatInstPool), made = static_cast<float>(StatInstNonePool);
        return served + made > 0 ? (made - served) / ((served + made) * 0.5f) * 100 : 0;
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
