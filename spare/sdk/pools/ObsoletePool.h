#pragma once

#include "engine/scene/SceneObject.h"
#include "sdk/singletons/SingletonBehaviour.h"

/// The first pools of the SDK, which stand in scenes and leave their copies as they are. Pool begins a new life with
/// each copy, and is what to use.
namespace Modules::General::Obsolete {

class ObjectPool;

/// A component of a pooled object that wants to know. The first two also reach those below the object.
class IPoolCallback {
public:
    virtual ~IPoolCallback() = default;
    virtual void OnCreateFromPool() {}
    virtual void OnReturnToPool() {}
    virtual void OnPop() {}
    virtual void OnPush() {}
};

/// Says to which pool a copy belongs. The distances and the lifetime are for the copy's own components.
class PoolableObjectInfo final : public Engine::Component {
public:
    Engine::Ref<ObjectPool> poolReference;
    bool inPool = false;
    float distanceToPutToPoolX = 0, distanceToPutToPoolRightX = 0, distanceToPutToPoolY = 0, distanceToPutToPoolZ = -30;
    bool checkX = false, checkRightX = false, checkY = false, checkZ = true;
    bool isDisappearDistanceZFixed = false, checkLifeTime = false;
    float lifeTime = 0, lifeTimeCounter = 0;

    /// Once is enough.
    void ReturnToPool();
    ObjectPool& GetPool();
    void CheckPool() { GetPool(); }

    void Describe(Base::Fields& f) override;
};

/// Copies of one template. The last one that came back goes first.
class ObjectPool final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> prefab;
    Engine::Ref<Engine::SceneObject> Parent; // of the idle ones; the pool itself once it has started
    std::int32_t preInstantiateCount = 0;
    std::int32_t countInPool = 0;  // of the designer, for himself
    std::int32_t currentCount = 0; // of idle ones after the last push or pop, for who looks at it
    bool autoExtend = false;       // makes a new copy when there is none

    void Push(Engine::SceneObject& copy);
    /// None when it is empty and may not make more. The copy stands where the pool has kept it.
    Engine::SceneObject* Pop(const std::function<void(Engine::SceneObject&)>& preAction = {});
    /// Takes an idle one out as it is, for who wants to be rid of it.
    Engine::SceneObject* PopObjectForUnload();
    std::size_t GetObjectsCount() const { return stack.size(); }

    void Describe(Base::Fields& f) override {
        FIELDS(f, prefab, Parent, preInstantiateCount, autoExtend, countInPool, currentCount);
    }

protected:
    void Started() override;

private:
    Engine::SceneObject& CreateNewObject();
    void Count() { currentCount = static_cast<std::int32_t>(GetObjectsCount()); }

    std::vector<Engine::Ref<Engine::SceneObject>> stack;
};

/// Knows the pools below its object, and makes others.
class PoolManager final : public SingletonBehaviour<PoolManager> {
public:
    /// There always is one: that of a scene may have gone with it.
    static Engine::Ref<PoolManager> Instance();

    ObjectPool* FindPool(const Engine::SceneObject& prefab) const;
    ObjectPool& PoolForObject(Engine::SceneObject& prefab);
    void RemoveObjectPool(ObjectPool& pool);
    Engine::SceneObject& PoolObjectsRoot();

protected:
    void Created() override;

private:
    std::vector<Engine::Ref<ObjectPool>> pools;
    Engine::Ref<Engine::SceneObject> poolObjectsRoot;
};

class ObjectPoolHelper {
public:
    /// A plain copy where there is no pool, or nothing in it; `preAction` hears of pooled ones only.
    static Engine::SceneObject& Clone(Engine::SceneObject& prefab, bool autocreatepool,
                                      const std::function<void(Engine::SceneObject&)>& preAction = {});
    /// Destroys what belongs to no pool.
    static void ReturnToPool(Engine::SceneObject& object);
};

} // namespace Modules::General::Obsolete
