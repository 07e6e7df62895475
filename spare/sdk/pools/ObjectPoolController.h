#pragma once

#include "base/OrderedMap.h"
#include "engine/scene/Copy.h"
#include "sdk/log/CustomDebug.h"
#include "sdk/pools/Pool.h"

#include <optional>
#include <vector>

/// Copies that know by themselves whether they belong to a pool, and components that can be listed: for the older
/// sounds.
namespace Modules::General::HelperClasses {

/// A component of pooled copies that wants to know more than components do: of their creation and their end those are
/// told anew for each user, unless the template doesn't want that.
class IPoolableListener {
public:
    virtual ~IPoolableListener() = default;
    /// Once: the copy has been made; it has gone for good.
    virtual void OnPoolableInstanceAwake() {}
    virtual void OnPoolableInstanceDestroy() {}
    /// It goes to work again, and comes back.
    virtual void OnPoolableObjectActivated() {}
    virtual void OnPoolableObjectDeactivated() {}
};

/// On a template, lets its copies come from a pool.
class PoolableObject final : public Engine::Component {
public:
    std::int32_t maxPoolSize = 10; // what is needed beyond is copied and destroyed
    std::int32_t preloadCount = 0;
    bool doNotDestroyOnLoad = false;            // survives the end of its scene
    bool sendAwakeStartOnDestroyMessage = true; // else a copy lives on while it rests
    bool sendPoolableActivateDeactivateMessages = false;

    /// In the order in which they were made.
    int GetSerialNumber() const { return serialNumber; }
    int GetUsageCount() const { return usageCount; }
    bool IsDeactivated() const;
    /// Sends all copies of the same template back, and says how many those were.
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
    void TellThatItHasGone();

    int serialNumber = 0, usageCount = 0;
    bool isGoingToRest = false;
};

class ObjectPoolController {
public:
    /// Where the template stands, or there.
    static Engine::SceneObject& Instantiate(const Engine::SceneObject& prefab, std::optional<Engine::Pose> pose = {});
    static Engine::SceneObject& InstantiateWithoutPool(const Engine::SceneObject& prefab,
                                                       const Engine::Pose& pose = {});
    /// What belongs to a pool goes back to it, also from below the object.
    static void Destroy(Engine::SceneObject& object);
    static void Preload(const Engine::SceneObject& prefab);
    /// By which components leave out what a copy in reserve doesn't need.
    static bool isDuringPreload();

private:
    struct Copies;
};

/// Tests empty as soon as its copy has gone back.
template <class T>
class PoolableReference {
public:
    PoolableReference() = default;
    explicit PoolableReference(T* component) { Set(component); }

    T* Get() const {
        const bool hasGone = poolable && (poolable->GetUsageCount() != usageCount || poolable->IsDeactivated());
        return hasGone ? nullptr : component.Get();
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
    int usageCount = 0; // when it was taken
};

/// Base of components that can be listed. Who overrides its hooks calls them from there.
class RegisteredComponent : public Engine::Component {
protected:
    void Created() override;
    void Destroyed() override;

private:
    void WarnOfHooks() const;

    bool isRegistered = false, isUnregistered = false;
};

class RegisteredComponentController {
public:
    template <class T>
    static std::vector<T*> GetAllOfType() {
        std::vector<T*> found;
        for (auto& [key, component] : All()) // empty where somebody has forgotten to call the hooks
            if (T* const fitting = dynamic_cast<T*>(component.Get())) found.push_back(fitting);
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
