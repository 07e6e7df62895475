#include "spare/sdk/pools/ObjectPoolController.h"

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"

#include <algorithm>

namespace Modules::General::HelperClasses {

using Engine::App;
using Engine::SceneObject;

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
        void Destroyed() override {
            for (auto& anchor : Object().Children())
                for (auto& copy : anchor->Children())
                    for (auto& component : copy->AllComponents())
                        if (auto* own = dynamic_cast<PoolableObject*>(component.get())) own->TellThatItHasGone();
        }
    };
    void Announce(SceneObject& copy) {
        auto& own = *copy.Get<PoolableObject>();
        if (own.serialNumber) return;
        own.serialNumber = ++lastSerialNumber;
        AnchorsOf(own).IdleAnchor().Parent()->GetOrAdd<Watch>();
        for (auto* listener : copy.GetAllBelow<IPoolableListener>(Engine::Inactive::Too))
            listener->OnPoolableInstanceAwake();
    }
};

// --- copies

bool PoolableObject::IsDeactivated() const {
    const auto* const mark = Object().Get<PooledCopy>();
    return mark && !mark->isAtWork;
}

void PoolableObject::Destroyed() {
    if (!isGoingToRest) TellThatItHasGone();
}

void PoolableObject::TellThatItHasGone() {
    if (!std::exchange(serialNumber, 0)) return;
    const auto tell = [](auto& self, const SceneObject& object) -> void {
        for (auto& component : object.AllComponents())
            if (auto* listener = dynamic_cast<IPoolableListener*>(component.get()))
                listener->OnPoolableInstanceDestroy();
        for (auto& child : object.Children()) {
            const auto isPoolable = [](auto& part) { return dynamic_cast<PoolableObject*>(part.get()) != nullptr; };
            if (std::ranges::none_of(child->AllComponents(), isPoolable)) self(self, *child);
        }
    };
    tell(tell, Object());
}

std::vector<PoolableObject*> PoolableObject::GetAllPoolableObjectsOfMyKind(bool includeInactiveObjects) const {
    std::vector<PoolableObject*> kin;
    const auto* const own = Object().Get<PooledCopy>();
    if (own)
        for (PooledCopy* copy : App().scenes.FindAll<PooledCopy>(Engine::Inactive::Too))
            if (copy->pool == own->pool && copy->templateId == own->templateId &&
                (copy->isAtWork || includeInactiveObjects))
                kin.push_back(copy->Object().Get<PoolableObject>());
    return kin;
}

int PoolableObject::DeactivateAllPoolableObjectsOfMyKind() {
    const auto kin = GetAllPoolableObjectsOfMyKind(false);
    for (PoolableObject* copy : kin) ObjectPoolController::Destroy(copy->Object());
    return static_cast<int>(kin.size());
}

SceneObject& ObjectPoolController::Instantiate(const SceneObject& prefab, std::optional<Engine::Pose> pose) {
    const Engine::Pose place = pose.value_or(Engine::Pose{prefab.Position(), prefab.Rotation()});
    const auto* const settings = prefab.Get<PoolableObject>();
    if (!settings) return Engine::CopyTo(place, prefab);
    auto& copies = App().The<Copies>();
    Pool& pool = copies.Of(*settings);
    if (pool.IdleCount(prefab) == 0 &&
        pool.CreatedCount(prefab) >= static_cast<std::size_t>(std::max(settings->maxPoolSize, 0)))
        return InstantiateWithoutPool(prefab, place);

    const bool isNew = pool.IdleCount(prefab) == 0;
    SceneObject& copy = pool.TakeSceneObject(prefab, [&](SceneObject& taken) {
        taken.SetPosition(place.position);
        taken.SetRotation(place.rotation);
        taken.SetLocalScale(prefab.LocalScale());
        ++taken.Get<PoolableObject>()->usageCount;
        if (!isNew) taken.SetActive(true); // the last user may have hidden the copy
    });
    copy.SetParent(nullptr, Engine::Keep::World);
    if (settings->doNotDestroyOnLoad) App().scenes.MakeSurvive(copy);
    copies.Announce(copy);
    if (!isNew && settings->sendPoolableActivateDeactivateMessages)
        for (auto* listener : copy.GetAllBelow<IPoolableListener>()) listener->OnPoolableObjectActivated();
    return copy;
}

SceneObject& ObjectPoolController::InstantiateWithoutPool(const SceneObject& prefab, const Engine::Pose& pose) {
    SceneObject& copy = Engine::CopyTo(pose, prefab);
    if (auto* const settings = copy.Get<PoolableObject>()) {
        if (settings->doNotDestroyOnLoad) App().scenes.MakeSurvive(copy);
        settings->Destroy(); // the copy is an ordinary object from now on
    }
    return copy;
}

void ObjectPoolController::Destroy(SceneObject& object) {
    for (PooledCopy* copy : object.GetAllBelow<PooledCopy>(Engine::Inactive::Too))
        if (&copy->Object() != &object && copy->isAtWork) Destroy(copy->Object());
    auto* const own = object.Get<PoolableObject>();
    if (!own) return object.Destroy();
    if (own->sendPoolableActivateDeactivateMessages)
        for (auto* listener : object.GetAllBelow<IPoolableListener>(Engine::Inactive::Too))
            listener->OnPoolableObjectDeactivated();
    own->isGoingToRest = true;
    const bool isPooled = App().The<Copies>().Of(*own).Restore(object, own->sendAwakeStartOnDestroyMessage);
    own->isGoingToRest = false;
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
        bool& isUnderWay;
        ~Preloading() { isUnderWay = false; }
    } preloading{copies.isDuringPreload = true};
    Pool& pool = copies.Of(*settings);
    for (int missing = settings->preloadCount - static_cast<int>(pool.CreatedCount(prefab)); missing > 0; --missing) {
        SceneObject& copy = pool.TakeNewSceneObject(prefab);
        ++copy.Get<PoolableObject>()->usageCount;
        copies.Announce(copy);
        Destroy(copy); // puts the new copy into the pool
    }
}

bool ObjectPoolController::isDuringPreload() { return App().The<Copies>().isDuringPreload; }

// --- registered components

RegisteredComponentController::Components& RegisteredComponentController::All() { return App().The<Components>(); }

void RegisteredComponentController::Register(RegisteredComponent& component) {
    auto& place = All()[&component];
    if (place) CustomDebug::LogError("RegisteredComponentController error: Tried to register same instance twice");
    place = &component;
}

void RegisteredComponentController::Unregister(const RegisteredComponent& component) {
    if (All().erase(&component) == 0)
        CustomDebug::LogError("RegisteredComponentController error: Tried to unregister unknown instance");
}

void RegisteredComponent::WarnOfHooks() const {
    CustomDebug::LogWarning(Base::Format("The hooks of '{0}' do not come in pairs: isRegistered {1}, isUnregistered {2}",
                                         Object().Name(), isRegistered ? "True" : "False",
                                         isUnregistered ? "True" : "False"));
}

void RegisteredComponent::Created() {
    if (isRegistered) return WarnOfHooks();
    RegisteredComponentController::Register(*this);
    isRegistered = true;
    isUnregistered = false;
}

void RegisteredComponent::Destroyed() {
    if (isRegistered == isUnregistered) return WarnOfHooks();
    if (isUnregistered) return;
    RegisteredComponentController::Unregister(*this);
    isRegistered = false;
    isUnregistered = true;
}

} // namespace Modules::General::HelperClasses
