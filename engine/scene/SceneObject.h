#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/ComponentClass.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {

class RectTransform;
class Scene;

/// Whether searches find objects that are not active.
enum class Inactive : bool { LeaveOut, Too };

/// What stays the same when an object gets another parent: its pose in the world, or its local values.
enum class Keep : bool { World, Local };

/// Node of the scene: a name, a position, components and children. It is owned by its parent or its scene; everything
/// else holds a Ref. An object outside all scenes is a template: its components never get Created(), Enabled() or
/// Update(), and searches in the scenes do not find it.
class SceneObject final : public Living {
public:
    ~SceneObject() override;

    const std::string& Name() const { return name; }
    void SetName(std::string value) { name = std::move(value); }

    /// The object's own flag; see also IsLive().
    bool IsActive() const { return active; }
    void SetActive(bool value);
    /// True if the object and all objects above it are active and not destroyed. Does not check whether the object is
    /// in a scene.
    bool IsLive() const;

    /// 0 to 31; cameras choose the layers that they draw.
    int Layer() const { return layer; }
    void SetLayer(int value) { layer = static_cast<std::uint8_t>(value); }
    void SetLayerOfTree(int value);

    // --- tree

    /// Null for a template.
    Scene* GetScene() const { return scene; }
    SceneObject* Parent() const { return parent; }
    /// Makes the object the last child of another parent, or a root of its scene if that is null.
    void SetParent(SceneObject* newParent, Keep keep);
    SceneObject& AddChild(std::string childName);
    std::size_t ChildCount() const { return children.size(); }
    SceneObject& Child(std::size_t index) const { return *children.at(index); }
    const std::vector<std::unique_ptr<SceneObject>>& Children() const { return children; }
    bool IsBelow(const SceneObject& other) const;

    std::size_t SiblingIndex() const;
    /// Later siblings are drawn on top and found later. The index is clamped.
    void SetSiblingIndex(std::size_t index);
    void SetAsFirstSibling() { SetSiblingIndex(0); }
    void SetAsLastSibling() { SetSiblingIndex(SIZE_MAX); }

    /// Returns the child at a path such as "Icon" or "Panel/Icon", or null. Finds inactive objects, too.
    SceneObject* FindChild(std::string_view path) const;
    /// Returns the first object below this one that has the name, depth first, or null. Finds inactive objects, too.
    SceneObject* FindDescendant(std::string_view descendant, bool ignoreCase = false) const;

    // --- components

    template <class T>
    T& Add() {
        return static_cast<T&>(Add(ClassOf<T>()));
    }
    Component& Add(const ComponentClass& componentClass);

    /// Returns the first component that is a T, by class or by interface, or null. Finds disabled components, too.
    template <class T>
    T* Get() const {
        for (auto& component : components)
            if (!component->IsDestroyed())
                if (T* found = component->Class().Cast<T>(component.get())) return found;
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    /// Searches the object itself, then depth first below it.
    template <class T>
    T* GetBelow(Inactive inactive = Inactive::LeaveOut) const {
        T* found = nullptr;
        Walk(inactive, [&](SceneObject& object) {
            found = object.Get<T>();
            return found != nullptr;
        });
        return found;
    }
    /// Searches the object itself, then its parents upwards, active or not.
    template <class T>
    T* GetAbove() const {
        for (const SceneObject* object = this; object; object = object->parent)
            if (T* found = object->Get<T>()) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAll() const {
        std::vector<T*> all;
        Collect(all);
        return all;
    }
    template <class T>
    std::vector<T*> GetAllBelow(Inactive inactive = Inactive::LeaveOut) const {
        std::vector<T*> all;
        Walk(inactive, [&](SceneObject& object) {
            object.Collect(all);
            return false;
        });
        return all;
    }
    const std::vector<std::unique_ptr<Component>>& AllComponents() const { return components; }

    /// Calls `visit(object)` for this object and those below it, until a call returns true. Returns whether one did.
    template <class Visit>
    bool Walk(Inactive inactive, Visit&& visit) const {
        return (inactive == Inactive::Too || IsLive()) && WalkTree(inactive, visit);
    }

    // --- placement

    Base::Vector3 LocalPosition() const { return localPosition; }
    Base::Quaternion LocalRotation() const { return localRotation; }
    Base::Vector3 LocalScale() const { return localScale; }
    void SetLocalPosition(Base::Vector3 value);
    void SetLocalRotation(Base::Quaternion value);
    void SetLocalScale(Base::Vector3 value);
    Base::Vector3 LocalEuler() const { return localRotation.ToEuler(); }
    void SetLocalEuler(Base::Vector3 degrees) { SetLocalRotation(Base::Quaternion::Euler(degrees)); }

    const Base::Matrix& WorldMatrix() const;
    Base::Vector3 Position() const { return WorldMatrix().Position(); }
    Base::Quaternion Rotation() const;
    Base::Vector3 Scale() const;
    void SetPosition(Base::Vector3 value);
    void SetRotation(Base::Quaternion value);
    Base::Vector3 Euler() const { return Rotation().ToEuler(); }
    void SetEuler(Base::Vector3 degrees) { SetRotation(Base::Quaternion::Euler(degrees)); }

    Base::Vector3 LocalToWorld(Base::Vector3 point) const { return WorldMatrix().Point(point); }
    /// An axis with a scale of 0 gives 0.
    Base::Vector3 WorldToLocal(Base::Vector3 point) const;
    Base::Vector3 LocalToWorldDirection(Base::Vector3 direction) const { return Rotation() * direction; }
    Base::Vector3 WorldToLocalDirection(Base::Vector3 direction) const { return Rotation().Inverse() * direction; }

    /// Marks cached lists of objects and components (see Scenes::Version) and the layout of the parent as outdated.
    /// Components must call it when a setting has changed on which such lists depend.
    void StructureChanged();

    /// The object's rectangle, or null if the object does not belong to the UI.
    RectTransform* Rectangle() const { return rectangle; }

    // --- destruction

    /// Destroys the object with everything below it: references test empty at once, the hooks run and the memory is
    /// freed at the end of the frame.
    void Destroy();
    /// Calls Destroy() after some seconds of scaled time.
    void DestroyAfter(float seconds);
    /// Like Destroy(), but calls the hooks at once.
    void DestroyNow();

    /// For pools: resets the tree as if it had been destroyed and created anew. References from outside test empty;
    /// Destroyed() is called, and Created() when the object is live again. Fields keep their values, also described
    /// references to something inside the tree. References inside the tree that are not described must be plain
    /// pointers, since a Ref would be empty.
    void BeginNewLifeOfTree();

private:
    friend class Component;
    friend class Scenes;
    friend class Copier;
    friend class RectTransform;

    explicit SceneObject(std::string name) : name(std::move(name)) {}

    template <class T>
    void Collect(std::vector<T*>& all) const {
        for (auto& component : components)
            if (!component->IsDestroyed())
                if (T* found = component->Class().Cast<T>(component.get())) all.push_back(found);
    }

    template <class Visit>
    bool WalkTree(Inactive inactive, Visit& visit) const {
        if (IsDestroyed() || (inactive == Inactive::LeaveOut && !active)) return false;
        if (visit(const_cast<SceneObject&>(*this))) return true;
        for (std::size_t i = 0; i < children.size(); ++i)
            if (children[i]->WalkTree(inactive, visit)) return true;
        return false;
    }

    /// Puts a new component on the object. Calls Attached(), but no other hook.
    Component& Attach(const ComponentClass& componentClass);

    std::vector<std::unique_ptr<SceneObject>>* Siblings() const;
    std::unique_ptr<SceneObject> TakeOut();
    /// Puts the object at the end of the parent's children, or of the scene's roots, without calling hooks.
    static void Put(std::unique_ptr<SceneObject> object, SceneObject* newParent, Scene* newScene);
    void SetSceneOfTree(Scene* newScene);
    void MarkMoved();
    void MarkTreeDestroyed();

    /// Calls Created(), Enabled() or Disabled() of all components on and below the object that are due after a change.
    void UpdateLiveness();

    std::string name;
    SceneObject* parent = nullptr;
    Scene* scene = nullptr;
    std::vector<std::unique_ptr<SceneObject>> children;
    std::vector<std::unique_ptr<Component>> components;
    RectTransform* rectangle = nullptr;

    Base::Vector3 localPosition, localScale = Base::Vector3::One;
    Base::Quaternion localRotation;
    mutable Base::Matrix worldMatrix;
    mutable bool worldMatrixIsOld = true;
    bool active = true;
    std::uint8_t layer = 0;
};

template <class... T>
void Components<T...>::AddMissing(SceneObject& object) {
    (void(object.GetOrAdd<T>()), ...);
}

} // namespace Engine
