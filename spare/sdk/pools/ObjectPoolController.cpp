/*
 * Makes copies of templates and takes them back into one of two application-wide pools.
 * Instantiate() reuses an idle copy or creates one up to the size limit, and Destroy() sends it
 * back, so one object goes through many uses; its serial number marks the creation, its usage
 * count the uses. Preload() fills a pool by sending new copies through the same return path.
 * Separately, registered components enter an application-wide list in Created() and leave it in
 * Destroyed().
 */
#include "spare/sdk/pools/ObjectPoolController.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace Modules::General::HelperClasses {

using Engine::App;
using Engine::SceneObject;

// The anchors are declared before the pools because members are initialized in this order and each
// pool is constructed with its anchors. doNotDestroyOnLoad must stay the same on a copy as on its
// template: Instantiate() reads it from the template, Destroy() from the copy, and different
// values would lead to different pools.
struct ObjectPoolController::Copies {
    PoolAnchors anchors{"POOL"}, survivingAnchors{"POOL", true};
    Pool pool{anchors}, surviving{survivingAnchors};
    int lastSerialNumber = 0;
    bool isDuringPreload = false;

    Pool& Of(const PoolableObject& settings) { return settings.doNotDestroyOnLoad ? surviving : pool; }
    PoolAnchors& AnchorsOf(const PoolableObject& settings) {
        return settings.doNotDestroyOnLoad ? survivingAnchors : anchors;
    }
    /// Notifies the components of idle copies when the pool is destroyed: the engine does not call their Destroyed().
    struct Watch final : Engine::Component {
        // This component sits on the parent of the anchors, so idle copies are two levels down.
        // Copies at work were detached by Instantiate() and report through their own Destroyed().
        void Destroyed() override {
            for (auto& anchor : Object().Children())
                for (auto& copy : anchor->Children())
                    for (auto& component : copy->AllComponents())
                        if (auto* poolable = dynamic_cast<PoolableObject*>(component.get()))
                            poolable->NotifyDestroyed();
        }
    };
    // Reused copies have a number already and are skipped. The numbers run across all templates
    // and both pools, and are set before the listeners are called, so that these can read them.
    void RegisterNewCopy(SceneObject& copy) {
        auto& poolable = *copy.Get<PoolableObject>();
        if (poolable.serialNumber) return;
        poolable.serialNumber = ++lastSerialNumber;
        AnchorsOf(poolable).IdleAnchor().Parent()->GetOrAdd<Watch>();
        for (auto* listener : copy.GetAllBelow<IPoolableListener>(Engine::Inactive::Too))
            listener->OnPoolableInstanceAwake();
    }
};

// --- copies

bool PoolableObject::IsDeactivated() const {
    const auto* const pooledCopy = Object().Get<PooledCopy>();
    return pooledCopy && !pooledCopy->isAtWork;
}

void PoolableObject::Destroyed() {
    if (!isReturningToPool) NotifyDestroyed();
}

void PoolableObject::NotifyDestroyed() {
    // Resetting the number makes a second call do nothing, and keeps copies silent that were never
    // registered.
    if (!std::exchange(serialNumber, 0)) return;
    const auto notify = [](auto& self, const SceneObject& object) -> void {
        for (auto& component : object.AllComponents())
            if (auto* listener = dynamic_cast<IPoolableListener*>(component.get()))
                listener->OnPoolableInstanceDestroy();
        for (auto& child : object.Children()) {
            const auto isPoolable = [](auto& part) { return dynamic_cast<PoolableObject*>(part.get()) != nullptr; };
            // A poolable child is left out with everything below it, as it has its own
            // notification. If A has the children B and C and only C is poolable, the call for A
            // reaches A and B.
            if (std::ranges::none_of(child->AllComponents(), isPoolable)) self(self, *child);
        }
    };
    notify(notify, Object());
}

std::vector<PoolableObject*> PoolableObject::GetAllPoolableObjectsOfMyKind(bool includeInactiveObjects) const {
    std::vector<PoolableObject*> copies;
    const auto* const ownCopy = Object().Get<PooledCopy>();
    if (ownCopy)
        for (PooledCopy* copy : App().scenes.FindAll<PooledCopy>(Engine::Inactive::Too))
            if (copy->pool == ownCopy->pool && copy->templateId == ownCopy->templateId &&
                (copy->isAtWork || includeInactiveObjects))
                copies.push_back(copy->Object().Get<PoolableObject>());
    return copies;
}

int PoolableObject::DeactivateAllPoolableObjectsOfMyKind() {
    const auto copies = GetAllPoolableObjectsOfMyKind(false);
    for (PoolableObject* copy : copies) ObjectPoolController::Destroy(copy->Object());
    return static_cast<int>(copies.size());
}

SceneObject& ObjectPoolController::Instantiate(const SceneObject& prefab, std::optional<Engine::Pose> pose) {
    const Engine::Pose startPose = pose.value_or(Engine::Pose{prefab.Position(), prefab.Rotation()});
    const auto* const settings = prefab.Get<PoolableObject>();
    if (!settings) return Engine::CopyTo(startPose, prefab);
    auto& copies = App().The<Copies>();
    Pool& pool = copies.Of(*settings);
    // With maxPoolSize 10, ten copies created and none idle, the eleventh becomes an ordinary
    // object. A negative size counts as 0; converted directly to std::size_t it would be a huge
    // limit.
    if (pool.IdleCount(prefab) == 0 &&
        pool.CreatedCount(prefab) >= static_cast<std::size_t>(std::max(settings->maxPoolSize, 0)))
        return InstantiateWithoutPool(prefab, startPose);

    const bool isNew = pool.IdleCount(prefab) == 0;
    SceneObject& copy = pool.TakeSceneObject(prefab, [&](SceneObject& taken) {
        taken.SetPosition(startPose.position);
        taken.SetRotation(startPose.rotation);
        taken.SetLocalScale(prefab.LocalScale());
        // PoolableReference compares this count: a reference set at count 1 gives null when the
        // copy is in use again at count 2, although the object is the same.
        ++taken.Get<PoolableObject>()->usageCount;
        if (!isNew) taken.SetActive(true); // the last user may have hidden the copy
    });
    copy.SetParent(nullptr, Engine::Keep::World);
    if (settings->doNotDestroyOnLoad) App().scenes.MakeSurvive(copy);
    copies.RegisterNewCopy(copy);
    if (!isNew && settings->sendPoolableActivateDeactivateMessages)
        for (auto* listener : copy.GetAllBelow<IPoolableListener>()) listener->OnPoolableObjectActivated();
    return copy;
}

SceneObject& ObjectPoolController::InstantiateWithoutPool(const SceneObject& prefab, const Engine::Pose& pose) {
    SceneObject& copy = Engine::CopyTo(pose, prefab);
    if (auto* const settings = copy.Get<PoolableObject>()) {
        if (settings->doNotDestroyOnLoad) App().scenes.MakeSurvive(copy);
        // Comes last because the settings are read above. The serial number is still 0, so the
        // component's Destroyed() notifies nobody.
        settings->Destroy(); // the copy is an ordinary object from now on
    }
    return copy;
}

void ObjectPoolController::Destroy(SceneObject& object) {
    // Pooled copies below the object go back to their own pools first, so that they don't share
    // its fate. If A contains B and B contains C, the call for B already returns C, which is why
    // isAtWork is tested only when each copy's turn comes.
    for (PooledCopy* copy : object.GetAllBelow<PooledCopy>(Engine::Inactive::Too))
        if (&copy->Object() != &object && copy->isAtWork) Destroy(copy->Object());
    auto* const poolable = object.Get<PoolableObject>();
    if (!poolable) return object.Destroy();
    if (poolable->sendPoolableActivateDeactivateMessages)
        for (auto* listener : object.GetAllBelow<IPoolableListener>(Engine::Inactive::Too))
            listener->OnPoolableObjectDeactivated();
    // While the flag is set, a Destroyed() call on the component counts as the end of a use: the
    // serial number stays and OnPoolableInstanceDestroy() is not sent.
    poolable->isReturningToPool = true;
    const bool isPooled = App().The<Copies>().Of(*poolable).Restore(object, poolable->sendAwakeStartOnDestroyMessage);
    poolable->isReturningToPool = false;
    if (isPooled) return;
    CustomDebug::LogWarning("Poolable object " + object.Name() + " not created with ObjectPoolController");
    object.Destroy();
}

void ObjectPoolController::Preload(const SceneObject& prefab) {
    const auto* const settings = prefab.Get<PoolableObject>();
    if (!settings)
        return CustomDebug::LogWarning("Can not preload because prefab '" + prefab.Name() + "' is not poolable");
    auto& copies = App().The<Copies>();
    const struct Preloading {
        bool& flag;
        ~Preloading() { flag = false; }
    } preloading{copies.isDuringPreload};
    copies.isDuringPreload = true;
    Pool& pool = copies.Of(*settings);
    // Copies created earlier count too: with preloadCount 5 and 2 created copies, 3 are added.
    for (int missing = settings->preloadCount - static_cast<int>(pool.CreatedCount(prefab)); missing > 0; --missing) {
        SceneObject& copy = pool.TakeNewSceneObject(prefab);
        ++copy.Get<PoolableObject>()->usageCount;
        copies.RegisterNewCopy(copy);
        Destroy(copy); // puts the new copy into the pool
    }
}

bool ObjectPoolController::isDuringPreload() { return App().The<Copies>().isDuringPreload; }

// --- registered components

RegisteredComponentController::Components& RegisteredComponentController::All() { return App().The<Components>(); }

void RegisteredComponentController::Register(RegisteredComponent& component) {
    auto& entry = All()[&component];
    // An entry is null if it is new, or if its component ended without unregistering; a component
    // at the same address then takes it over without an error.
    if (entry) CustomDebug::LogError("RegisteredComponentController error: Tried to register same instance twice");
    entry = &component;
}

void RegisteredComponentController::Unregister(const RegisteredComponent& component) {
    if (All().erase(&component) == 0)
        CustomDebug::LogError("RegisteredComponentController error: Tried to unregister unknown instance");
}

void RegisteredComponent::WarnOfUnpairedHooks() const {
    CustomDebug::LogWarning(Base::Format("The hooks of '{0}' do not come in pairs: isRegistered {1}, isUnregistered {2}",
                                         Object().Name(), isRegistered ? "True" : "False",
                                         isUnregistered ? "True" : "False"));
}

// The flags have three states: both false at first, only isRegistered while listed, only
// isUnregistered afterwards. Created() may follow Destroyed() again, as happens with pooled
// copies.
void RegisteredComponent::Created() {
    if (isRegistered) return WarnOfUnpairedHooks();
    RegisteredComponentController::Register(*this);
    isRegistered = true;
    isUnregistered = false;
}

void RegisteredComponent::Destroyed() {
    // The flags are equal only when both are false, so Destroyed() came without Created(). A
    // repeated Destroyed() ends quietly on the next line.
    if (isRegistered == isUnregistered) return WarnOfUnpairedHooks();
    if (isUnregistered) return;
    RegisteredComponentController::Unregister(*this);
    isRegistered = false;
    isUnregistered = true;
}

} // namespace Modules::General::HelperClasses
