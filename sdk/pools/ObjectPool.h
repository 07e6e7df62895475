#pragma once

#include "sdk/pools/Pool.h"
#include "sdk/singletons/SingletonBehaviour.h"

#include <map>

namespace Modules::General::Obsolete {

/// Told when its object, or one above it, is taken from a pool and returned.
class IPoolCallback {
public:
    virtual ~IPoolCallback() = default;
    virtual void OnCreateFromPool() {}
    virtual void OnReturnToPool() {}
    /// As the two above, but only when it stands on the pooled object itself.
    virtual void OnPop() {}
    virtual void OnPush() {}
};

/// Copies of one template, as designers place them below the PoolManager.
class ObjectPool : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> prefab;
    int preInstantiateCount = 0;
    bool autoExtend = false; // makes a copy when none is there

    void Describe(Base::Fields& f) override;

    /// `preAction` comes before the copy's own callbacks. None when the pool is empty and does not extend itself.
    Engine::SceneObject* Pop(const std::function<void(Engine::SceneObject&)>& preAction = {});
    void Push(Engine::SceneObject& copy);
    std::size_t GetObjectsCount() const { return prefab ? copies.IdleCount(*prefab) : 0; }

protected:
    void Started() override;

private:
    PoolAnchors anchors{"ObjectPool"};
    Pool copies{anchors};
};

/// Tells which pool a copy belongs to.
class PoolableObjectInfo : public Engine::Component {
public:
    Engine::Ref<ObjectPool> poolReference;
    bool inPool = false;

    void ReturnToPool();
};

/// Knows the pool of each template: those that stand below it, and one more for each template that is asked for.
class PoolManager : public SingletonBehaviour<PoolManager> {
public:
    ObjectPool* FindPool(const Engine::SceneObject& prefab) const;
    ObjectPool& PoolForObject(Engine::SceneObject& prefab);
    void RemoveObjectPool(ObjectPool& pool);

protected:
    void Created() override;

private:
    std::map<std::int32_t, Engine::Ref<ObjectPool>> poolMap; // by the id of the template
};

namespace ObjectPoolHelper {

/// A copy from the template's pool, if told so or if the template has a PoolableObjectInfo, or else an ordinary one.
Engine::SceneObject& Clone(Engine::SceneObject& prefab, bool autocreatepool,
                           const std::function<void(Engine::SceneObject&)>& preAction = {});
/// Destroys what belongs to no pool.
void ReturnToPool(Engine::SceneObject& object);

} // namespace ObjectPoolHelper
} // namespace Modules::General::Obsolete
