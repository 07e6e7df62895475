#pragma once

#include "base/OrderedMap.h"
#include "engine/scene/Copy.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/pools/Pool.h"

#include <optional>
#include <vector>

// Object pools that are configured by a component of the template, and a registry of components. Both serve the old
// sound system.
namespace Modules::General::HelperClasses {

/// Component of a pooled copy that is notified of its real creation and destruction. Created() and Destroyed() are
/// called for each use of the copy instead, unless the template turns that off.
class IPoolableListener {
public:
    virtual ~IPoolableListener() = default;
    /// Called once: when the copy has been created, and when it is destroyed for good.
    virtual void OnPoolableInstanceAwake() {}
    virtual void OnPoolableInstanceDestroy() {}
    /// Called when an idle copy is used again, and when it returns to the pool. Only if the template sets
    /// sendPoolableActivateDeactivateMessages.
    virtual void OnPoolableObjectActivated() {}
    virtual void OnPoolableObjectDeactivated() {}
};

/// Component of a template whose copies come from a pool. See ObjectPoolController.
class PoolableObject final : public Engine::Component {
public:
    std::int32_t maxPoolSize = 10; // copies beyond this number are not pooled
    std::int32_t preloadCount = 0;
    bool doNotDestroyOnLoad = false;            // copies survive the end of their scene
    bool sendAwakeStartOnDestroyMessage = true; // components are created anew for each use
    bool sendPoolableActivateDeactivateMessages = false;

    /// Number of the copy in the order of creation, from 1.
    int GetSerialNumber() const { return serialNumber; }
    int GetUsageCount() const { return usageCount; }
    bool IsDeactivated() const;
    /// Returns all copies of the same template to the pool. The result is their number.
    int DeactivateAllPoolableObjectsOfMyKind();
    std::vector<PoolableObject*> GetAllPoolableObjectsOfMyKind(bool includeInactiveObjects) const;

    void Describe(Base::Fields& f) override {
        FIELDS(f, maxPoolSize, preloadCount, doNotDestroyOnLoad, sendAwakeStartOnDestroyMessage);
        FIELDS(f, sendPoolableActivateDeactivateMessages);
    }

protected:
    void Destroyed() override;

private:
    friend class ObjectPoolController;
    void NotifyDestroyed();

    int serialNumber = 0; // 0 = not created by the pool, or destroyed for good
    int usageCount = 0;
    bool isReturningToPool = false; // tells Destroyed(), which is called for each use, that the copy goes on to exist
};

/// Creates and destroys copies of templates, with a pool for those that have a PoolableObject.
class ObjectPoolController {
public:
    /// Without `pose` the copy stands where the template does.
    static Engine::SceneObject& Instantiate(const Engine::SceneObject& prefab, std::optional<Engine::Pose> pose = {});
    static Engine::SceneObject& InstantiateWithoutPool(const Engine::SceneObject& prefab,
                                                       const Engine::Pose& pose = {});
    /// Returns the object to its pool, and also pooled copies below it. Objects without a pool are destroyed.
    static void Destroy(Engine::SceneObject& object);
    static void Preload(const Engine::SceneObject& prefab);
    /// True while Preload() creates copies, so that components can skip what an idle copy doesn't need.
    static bool isDuringPreload();

private:
    struct Copies;
};

/// Reference to a component of a pooled copy. Becomes null when the copy returns to the pool.
template <class T>
class PoolableReference {
public:
    PoolableReference() = default;
    explicit PoolableReference(T* component) { Set(component); }

    T* Get() const {
        const bool isReturned = poolable && (poolable->GetUsageCount() != usageCount || poolable->IsDeactivated());
        return isReturned ? nullptr : component.Get();
    }
    void Reset() { *this = {}; }
    void Set(T* newComponent, bool allowNonePoolable = false) {
        component = newComponent;
        poolable = newComponent ? newComponent->Object().template Get<PoolableObject>() : nullptr;
        usageCount = poolable ? poolable->GetUsageCount() : 0;
        if (newComponent && !allowNonePoolable && !poolable)
            CustomDebug::LogError("Object for PoolableReference must be poolable");
    }

private:
    Engine::Ref<T> component;
    Engine::Ref<PoolableObject> poolable;
    int usageCount = 0; // usage count of the copy when the reference was set
};

/// Base of components that RegisteredComponentController can list. Overrides of Created() and Destroyed() must call
/// these.
class RegisteredComponent : public Engine::Component {
protected:
    void Created() override;
    void Destroyed() override;

private:
    void WarnOfUnpairedHooks() const;

    bool isRegistered = false, isUnregistered = false;
};

/// Lists all existing components of a type.
class RegisteredComponentController {
public:
    template <class T>
    static std::vector<T*> GetAllOfType() {
        std::vector<T*> found;
        for (auto& [key, component] : All()) // null if an override of Destroyed() does not call the base class
            if (T* const match = dynamic_cast<T*>(component.Get())) found.push_back(match);
        return found;
    }
    template <class T>
    static int InstanceCountOfType() {
        return static_cast<int>(GetAllOfType<T>().size());
    }

private:
    friend class RegisteredComponent;
    using Components = Base::OrderedMap<const RegisteredComponent*, Engine::Ref<RegisteredComponent>>;
    static Components& All();
    static void Register(RegisteredComponent& component);
    static void Unregister(const RegisteredComponent& component);
};

} // namespace Modules::General::HelperClasses
