#pragma once

#include "engine/scene/SceneObject.h"
#include "sdk/singletons/SingletonBehaviour.h"

// First object pools of the SDK: they stand in scenes and do not reset their copies. New code uses
// Modules::General::Pool.
namespace Modules::General::Obsolete {

class ObjectPool;

/// Component that is notified when its copy leaves the pool or returns.
class IPoolCallback {
public:
    virtual ~IPoolCallback() = default;
    // For components of the copy, and of active objects below it.
    virtual void OnCreateFromPool() {}
    virtual void OnReturnToPool() {}
    // Right afterwards, only for components of the copy itself.
    virtual void OnPop() {}
    virtual void OnPush() {}
};

/// Connects a copy with its pool. The distances and the lifetime are only stored here, for the copy's own components.
class PoolableObjectInfo final : public Engine::Component {
public:
    Engine::Ref<ObjectPool> poolReference;
    bool inPool = false;
    float distanceToPutToPoolX = 0, distanceToPutToPoolRightX = 0, distanceToPutToPoolY = 0, distanceToPutToPoolZ = -30;
    bool checkX = false, checkRightX = false, checkY = false, checkZ = true;
    bool isDisappearDistanceZFixed = false, checkLifeTime = false;
    float lifeTime = 0, lifeTimeCounter = 0;

    /// A second call does nothing.
    void ReturnToPool();
    /// Returns the pool of this copy. An object without one becomes a template, whose pool is created if necessary.
    ObjectPool& GetPool();
    /// Creates the pool if there is none yet.
    void CheckPool() { GetPool(); }

    void Describe(Base::Fields& f) override;
};

/// Pool of copies of one template. The copy that was returned last is used first.
class ObjectPool final : public Engine::Component {
public:
    Engine::Ref<Engine::SceneObject> prefab;
    Engine::Ref<Engine::SceneObject> Parent; // parent of idle copies; becomes the pool's object when it starts
    std::int32_t preInstantiateCount = 0;
    std::int32_t countInPool = 0;  // not used, a note of the designers
    std::int32_t currentCount = 0; // idle copies after the last Push() or Pop(), for display only
    bool autoExtend = false;       // creates a copy if the pool is empty

    void Push(Engine::SceneObject& copy);
    /// Returns null if the pool is empty and autoExtend is off. The copy keeps the position that Push() has given it.
    Engine::SceneObject* Pop(const std::function<void(Engine::SceneObject&)>& preAction = {});
    /// Removes an idle copy without activating it, so that the caller can destroy it. Null if there is none.
    Engine::SceneObject* PopObjectForUnload();
    std::size_t GetObjectsCount() const { return stack.size(); }

    void Describe(Base::Fields& f) override {
        FIELDS(f, prefab, Parent, preInstantiateCount, autoExtend, countInPool, currentCount);
    }

protected:
    void Started() override;

private:
    Engine::SceneObject& CreateNewObject();
    void UpdateCurrentCount() { currentCount = static_cast<std::int32_t>(GetObjectsCount()); }

    std::vector<Engine::Ref<Engine::SceneObject>> stack;
};

/// Finds the pool of a template among those below its object, and creates missing ones.
class PoolManager final : public SingletonBehaviour<PoolManager> {
public:
    /// Creates a manager if there is none, for example because its scene has ended.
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
    /// Takes a copy from the template's pool. Without a pool, or if that has none, makes an ordinary copy; `preAction`
    /// is not called for these.
    static Engine::SceneObject& Clone(Engine::SceneObject& prefab, bool autocreatepool,
                                      const std::function<void(Engine::SceneObject&)>& preAction = {});
    /// Destroys the object if it is not pooled.
    static void ReturnToPool(Engine::SceneObject& object);
};

} // namespace Modules::General::Obsolete
