#pragma once

#include "base/TypeKey.h"
#include "engine/scene/SceneObject.h"

#include <concepts>
#include <memory>
#include <unordered_map>

namespace Modules::General {

class Pool;

/// Interface for components of pooled objects that have to reset themselves when the object is returned.
class IPoolRestorable {
public:
    virtual ~IPoolRestorable() = default;
    virtual void Restore() = 0;
};

/// Marks an object of a pool. Added by the pool.
class PooledCopy : public Engine::Component {
public:
    Pool* pool = nullptr;
    std::int32_t templateId = 0;
    bool isAtWork = false; // taken, and not returned yet
};

/// Parent objects of pooled objects: an active one for those in use, an inactive one for idle ones. They are created
/// again if their scene has ended.
class PoolAnchors {
public:
    explicit PoolAnchors(std::string name, bool survivesScenes = false)
        : name(std::move(name)), survivesScenes(survivesScenes) {}
    PoolAnchors(const PoolAnchors&) = delete;
    ~PoolAnchors();

    Engine::SceneObject& WorkAnchor() { return Anchor(work); }
    Engine::SceneObject& IdleAnchor() { return Anchor(idle); }

private:
    /// Returns `work` or `idle`. Creates all three objects first if this one does not exist.
    Engine::SceneObject& Anchor(const Engine::Ref<Engine::SceneObject>& workOrIdle);

    const std::string name;
    const bool survivesScenes;
    Engine::Ref<Engine::SceneObject> root, work, idle;
};

/// Objects that are neither scene objects nor components.
template <class T>
concept PlainObject = !std::derived_from<T, Engine::SceneObject> && !std::derived_from<T, Engine::Component>;

/// Object pool: reuses copies of templates. A returned copy keeps its state, except for components that implement
/// IPoolRestorable.
class Pool {
public:
    explicit Pool(PoolAnchors& anchors) : anchors(anchors) {}
    Pool(const Pool&) = delete;

    /// Creates idle copies, until there are `count` copies including those in use.
    void Preload(const Engine::SceneObject& prefab, int count);

    /// Returns a copy for use: the one that has been idle longest, or a new one. It is where it was last, or where the
    /// template is; `prepare` can move it before it becomes active.
    Engine::SceneObject& TakeSceneObject(const Engine::SceneObject& prefab,
                                         const std::function<void(Engine::SceneObject&)>& prepare = {});
    /// Like TakeSceneObject(), but always creates a new copy.
    Engine::SceneObject& TakeNewSceneObject(const Engine::SceneObject& prefab,
                                            const std::function<void(Engine::SceneObject&)>& prepare = {});
    /// Like TakeSceneObject(), for a component of the template.
    template <class T>
    T& TakeObject(const T& prefab) {
        return *TakeSceneObject(prefab.Object()).template Get<T>();
    }
    /// Returns a plain object: the one that has been idle longest, or a new one with default values. `prefab` only
    /// identifies the group.
    template <PlainObject T>
    T& TakeObject(const T& prefab) {
        const auto make = [] { return std::shared_ptr<void>(std::make_shared<T>()); };
        return *static_cast<T*>(TakePlain({Base::TypeKey::Of<T>(), &prefab}, make));
    }
    /// Returns an object to the pool. Returns false if it does not belong to this pool. If `beginsNewLife` is set, old
    /// references to the object become empty, and Destroyed() and Created() of its components are called again.
    bool Restore(Engine::SceneObject& object, bool beginsNewLife = false);
    bool Restore(const Engine::Component& component, bool beginsNewLife = false) {
        return Restore(component.Object(), beginsNewLife);
    }
    template <PlainObject T>
    bool Restore(const T& object) {
        return RestorePlain(&object);
    }

    /// Whether IPoolRestorable components of returned objects are reset. The default is true.
    void SetRestoreComponentsByDefault(bool value, bool applyForAlreadyCreatedGroups);
    void SetRestoreComponentsForObject(const Engine::SceneObject& prefab, bool value);

    /// Destroys the idle copies of a template, and with `clearWorkList` also those in use.
    void ClearGroup(const Engine::SceneObject& prefab, bool clearWorkList);
    template <PlainObject T>
    void ClearGroup(const T& prefab, bool clearWorkList) {
        const auto group = plainGroups.find({Base::TypeKey::Of<T>(), &prefab});
        if (group != plainGroups.end() && group->second.Clear(clearWorkList)) plainGroups.erase(group);
    }
    void Clear(bool clearWorkList);

    /// Number of copies, including those in use.
    std::size_t CreatedCount() const;
    std::size_t CreatedCount(const Engine::SceneObject& prefab) const;
    std::size_t IdleCount(const Engine::SceneObject& prefab) const;

private:
    using Copies = std::vector<Engine::Ref<Engine::SceneObject>>;
    struct Group {
        Copies idle, work;
        bool restoreComponents;
        /// Returns true if no copy is in use any more.
        bool Clear(bool clearWorkList);
    };
    struct PlainGroup {
        std::vector<std::shared_ptr<void>> idle, work;
        bool Clear(bool clearWorkList);
    };
    /// The address alone is not unique: objects of different classes can have the same one.
    struct PlainKey {
        Base::TypeKey type;
        const void* prefab;
        bool operator==(const PlainKey&) const = default;
        struct Hash {
            std::size_t operator()(const PlainKey& key) const {
                return std::hash<Base::TypeKey>()(key.type) ^ std::hash<const void*>()(key.prefab);
            }
        };
    };
    void* TakePlain(const PlainKey& key, std::shared_ptr<void> (*make)());
    bool RestorePlain(const void* object);
    Group& GetOrAddGroup(std::int32_t templateId);
    Engine::SceneObject& Make(const Engine::SceneObject& prefab);
    Engine::SceneObject& SetToWork(Engine::SceneObject& copy, const std::function<void(Engine::SceneObject&)>& prepare);
    const Group* FindGroup(const Engine::SceneObject& prefab) const;

    PoolAnchors& anchors;
    std::unordered_map<std::int32_t, Group> groups; // by the template's id
    std::unordered_map<PlainKey, PlainGroup, PlainKey::Hash> plainGroups;
    bool restoreComponentsByDefault = true;
};

} // namespace Modules::General
