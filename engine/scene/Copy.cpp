/*
 * Copies a tree of scene objects in passes. CopyObject() first builds the objects and components
 * and links each original to its copy through `counterpart`; then the described fields are copied,
 * and at last CopiedFrom() and Loaded() run. The links hold as long as the Copier lives, and the
 * finished tree belongs to no scene until Place() gets it.
 */
#include "engine/scene/Copy.h"

#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/scene/Scenes.h"

namespace Engine {

/// Makes one copy of a tree. As long as the Copier exists, Counterpart() of each original is its copy.
class Copier {
public:
    explicit Copier(const SceneObject& original) : original(original) {
        root = CopyObject(original);
        root->name += "(Clone)";
        // Waits for the whole tree, because a field may refer to an object or component that is
        // built later and has no counterpart before.
        for (auto& [from, to] : components) Base::CopyFields(Base::fieldType<Component>, from, to);
        // A separate loop, so these hooks find the fields of all copies filled.
        for (auto& [from, to] : components) {
            Guarded("a copy of", from->object->Name(), [&] { to->CopiedFrom(*from); });
            to->Call(&Component::Loaded, "Loaded");
        }
    }
    ~Copier() { ClearCounterparts(original); }

    std::unique_ptr<SceneObject> root;

private:
    std::unique_ptr<SceneObject> CopyObject(const SceneObject& from) {
        auto to = Scenes::MakeTemplate(from.name);
        const_cast<SceneObject&>(from).counterpart = to.get();
        to->localPosition = from.localPosition;
        to->localRotation = from.localRotation;
        to->localScale = from.localScale;
        to->active = from.active;
        to->layer = from.layer;
        to->components.reserve(from.components.size());
        for (auto& component : from.components) {
            if (component->IsDestroyed()) continue;
            Component& componentCopy = to->Attach(component->Class());
            // Written directly, since SetEnabled() would also report a structure change and update
            // the liveness.
            componentCopy.enabled = component->enabled;
            component->counterpart = &componentCopy;
            components.emplace_back(component.get(), &componentCopy);
        }
        to->children.reserve(from.children.size());
        for (auto& child : from.children) {
            if (child->IsDestroyed()) continue;
            auto childCopy = CopyObject(*child);
            childCopy->parent = to.get();
            to->children.push_back(std::move(childCopy));
        }
        return to;
    }

    static void ClearCounterparts(const SceneObject& object) {
        const_cast<SceneObject&>(object).counterpart = nullptr;
        for (auto& component : object.components) component->counterpart = nullptr;
        for (auto& child : object.children) ClearCounterparts(*child);
    }

    const SceneObject& original;
    std::vector<std::pair<Component*, Component*>> components;
};

SceneObject& Copy(const SceneObject& original, SceneObject* parent) {
    return App().scenes.Place(CopyTemplate(original), parent);
}

SceneObject& CopyTo(const Pose& pose, const SceneObject& original, SceneObject* parent) {
    return App().scenes.Place(CopyTemplate(original), parent, &pose);
}

// The temporary Copier lives to the end of the expression, so its root is moved out before the
// destructor clears the links.
std::unique_ptr<SceneObject> CopyTemplate(const SceneObject& original) { return std::move(Copier(original).root); }

Component& CopyOf(const Component& original, SceneObject* parent, const Pose* pose) {
    Component* componentCopy = nullptr;
    std::unique_ptr<SceneObject> objectCopy;
    {
        // The block ends the Copier before Place(), so the links are gone by then; the counterpart
        // has to be read inside it.
        Copier copier(original.Object());
        componentCopy = static_cast<Component*>(original.Counterpart());
        objectCopy = std::move(copier.root);
    }
    App().scenes.Place(std::move(objectCopy), parent, pose);
    return *componentCopy;
}

} // namespace Engine
