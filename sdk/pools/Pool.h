#pragma once

#include "base/TypeKey.h"
#include "engine/scene/SceneObject.h"

#include <concepts>
#include <memory>
#include <unordered_map>

namespace Modules::General {

class Pool;

/// A component of pooled objects that sets itself back when its object is returned.
class IPoolRestorable {
public:
    virtual ~IPoolRestorable() = default;
    virtual void Restore() = 0;
};

/// Marks an object that belongs to a pool.
class PooledCopy : public Engine::Component {
public:
    Pool* pool = nullptr;
    std::int32_t templateId = 0;
    bool isAtWork = false;
};

/// Where the objects of pools hang: those at work below a live object, idle ones below one that is not live. Both are
/// made anew after the end of their scene.
class PoolAnchors {
public:
    explicit PoolAnchors(std::string name, bool survivesScenes = false)
        : name(std::move(name)), survivesScenes(survivesScenes) {}
    PoolAnchors(const PoolAnchors&) = delete;
    ~PoolAnchors();

    Engine::SceneObject& WorkAnchor() { return Anchor(work); }
    Engine::SceneObject& IdleAnchor() { return Anchor(idle); }

private:
    Engine::SceneObject& Anchor(const Engine::Ref<Engine::SceneObject>& anchor);

    const std::string name;
    const bool survivesScenes;
    Engine::Ref<Engine::SceneObject> root, work, idle;
};

/// What stands in no scene.
template <class T>
concept PlainObject = !std::derived_from<T, Engine::SceneObject> && !std::derived_from<T, Engine::Component>;

/// Copies of templates that are used again and again. A copy that comes back stays as it is for its next user, but for
/// those of its components that restore themselves.
class Pool {
public:
    explicit Pool(PoolAnchors& anchors) : anchors(anchors) {}
    Pool(const Pool&) = delete;

    /// Makes idle copies until there are so many, with those at work.
    void Preload(const Engine::SceneObject& prefab, int count);

    /// The copy that has been idle longest, or a new one, live, where the last user or the template left it, unless
    /// `prepare` puts it elsewhere before it wakes.
    Engine::SceneObject& TakeSceneObject(const Engine::SceneObject& prefab,
                                         const std::function<void(Engine::SceneObject&)>& prepare = {});
    /// The same, but never one that rests.
    Engine::SceneObject& TakeNewSceneObject(const Engine::SceneObject& prefab,
                                            const std::function<void(Engine::SceneObject&)>& prepare = {});
    /// The same as the first by a component of the template.
    template <class T>
    T& TakeObject(const T& prefab) {
        return *TakeSceneObject(prefab.Object()).template Get<T>();
    }
    /// A plain object from the group of this one, or a new one. It doesn't take after it.
    template <PlainObject T>
    T& TakeObject(const T& prefab) {
        const auto make = [] { return std::shared_ptr<void>(std::make_shared<T>()); };
        return *static_cast<T*>(TakePlain({Base::TypeKey::Of<T>(), &prefab}, make));
    }
    /// Answers false when the object is none of this pool's. One that begins a new life is a new object to all who knew
    /// it: references to it test empty, and its components are created anew.
    bool Restore(Engine::SceneObject& object, bool beginsNewLife = false);
    bool Restore(const Engine::Component& component, bool beginsNewLife = false) {
        return Restore(component.Object(), beginsNewLife);
    }
    template <PlainObject T>
    bool Restore(const T& object) {
        return RestorePlain(&object);
    }

    /// Whether returned objects are told to restore their components; true from the start.
    void SetRestoreComponentsByDefault(bool value, bool applyForAlreadyCreatedGroups);
    void SetRestoreComponentsForObject(const Engine::SceneObject& prefab, bool value);

    /// Destroys the idle copies, and those at work if told so. When none is left, the template is as new to the pool.
    void ClearGroup(const Engine::SceneObject& prefab, bool clearWorkList);
    template <PlainObject T>
    void ClearGroup(const T& prefab, bool clearWorkList) {
        const auto group = plainGroups.find({Base::TypeKey::Of<T>(), &prefab});
        if (group != plainGroups.end() && group->second.Clear(clearWorkList)) plainGroups.erase(group);
    }
    void Clear(bool clearWorkList);

    /// How many there are.
    std::size_t CreatedCount() const;
    std::size_t CreatedCount(const Engine::SceneObject& prefab) const;
    std::size_t IdleCount(const Engine::SceneObject& prefab) const;

private:
    using Copies = std::vector<Engine::Ref<Engine::SceneObject>>;
    struct Group {
        Copies idle, work;
        bool restoreComponents;
        /// Whether none is at work.
        bool Clear(bool clearWorkList);
    };
    struct PlainGroup {
        std::vector<std::shared_ptr<void>> idle, work;
        bool Clear(bool clearWorkList);
    };
    /// Another class may have its template at the same place.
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
    Group& GroupOf(std::int32_t templateId);
    Engine::SceneObject& Make(const Engine::SceneObject& prefab);
    Engine::SceneObject& SetToWork(Engine::SceneObject& copy, const std::function<void(Engine::SceneObject&)>& prepare);
    const Group* FindGroup(const Engine::SceneObject& prefab) const;

    PoolAnchors& anchors;
    std::unordered_map<std::int32_t, Group> groups; // by the id of the template
    std::unordered_map<PlainKey, PlainGroup, PlainKey::Hash> plainGroups;
    bool restoreComponentsByDefault = true;
};

} // namespace Modules::General
