/*
 * Keeps a tree of owned objects consistent while it is rebuilt, moved, switched on or off and
 * destroyed. A move takes the owning pointer out of one list with TakeOut() and hands it to
 * another with Put(); hooks follow through UpdateLiveness(), when the tree is whole again.
 * Placement is stored as local values, and the world matrix is a cache that MarkMoved()
 * invalidates downwards and WorldMatrix() rebuilds on demand. Destruction first marks the whole
 * tree, which empties references, and leaves the removal to the scenes.
 */
#include "engine/scene/SceneObject.h"

#include "engine/motion/Animator.h"
#include "engine/motion/Skeleton.h"
#include "engine/scene/Scenes.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>
#include <stdexcept>
#include <strings.h>

namespace Engine {

using Base::Matrix;
using Base::Quaternion;
using Base::Vector3;

SceneObject::~SceneObject() = default;

void SceneObject::StructureChanged() {
    if (scene) ++scene->scenes.version;
    if (parent && parent->rectangle) parent->rectangle->MarkForLayout();
}

// --- flags

bool SceneObject::IsLive() const {
    for (const SceneObject* object = this; object; object = object->parent)
        if (!object->active || object->IsDestroyed()) return false;
    return true;
}

void SceneObject::SetActive(bool value) {
    if (active == value) return;
    active = value;
    StructureChanged();
    // StructureChanged() reaches only the parent's rectangle, so the object's own is marked here.
    if (rectangle) rectangle->MarkForLayout();
    UpdateLiveness();
}

void SceneObject::UpdateLiveness() {
    if (!scene) return;
    // Hooks may change the tree, so they are called from a list. Components that are destroyed meanwhile keep their
    // memory until the end of the frame.
    std::vector<Component*> changed;
    const bool live = IsLive();
    Walk(Inactive::Too, [&](SceneObject& object) {
        if (live && !object.active) return false; // objects below are visited all the same, and checked again later
        // Components with routines are listed even if their state already matches: one that is not
        // live itself may still have routines to stop when its object goes inactive.
        for (auto& component : object.components)
            if (component->isLive != live || component->hasRoutines) changed.push_back(component.get());
        return false;
    });
    // The first loop finishes before the second starts, so BecomeCreated() has been called on all
    // listed components before liveness is updated for the first of them.
    if (live)
        for (Component* component : changed) component->BecomeCreated();
    for (Component* component : changed) {
        component->UpdateLiveness();
        // Asks the object again instead of using `live`, because hooks that ran earlier in these
        // loops may have changed the tree.
        if (component->hasRoutines && !component->object->IsLive()) component->StopRoutines();
    }
}

void SceneObject::SetLayerOfTree(int value) {
    Walk(Inactive::Too, [&](SceneObject& object) {
        object.SetLayer(value);
        return false;
    });
}

// --- tree

std::vector<std::unique_ptr<SceneObject>>* SceneObject::Siblings() const {
    if (parent) return &parent->children;
    return scene ? &scene->roots : nullptr;
}

// Siblings() must not be null here; SetParent() checks that beforehand. The caller receives
// ownership and has to pass it on, or the object is deleted.
std::unique_ptr<SceneObject> SceneObject::TakeOut() {
    auto& siblings = *Siblings();
    const auto entry = siblings.begin() + static_cast<std::ptrdiff_t>(SiblingIndex());
    auto self = std::move(*entry);
    siblings.erase(entry);
    // Comes before `parent` is cleared, so that the old parent gets a new layout. Put() makes the
    // same call after setting the new parent, for the same reason.
    StructureChanged();
    parent = nullptr;
    return self;
}

void SceneObject::Put(std::unique_ptr<SceneObject> object, SceneObject* newParent, Scene* newScene) {
    SceneObject& moved = *object;
    // Parent and scene are set first because Siblings() chooses the receiving list by them.
    moved.parent = newParent;
    moved.SetSceneOfTree(newScene);
    moved.Siblings()->push_back(std::move(object));
    moved.StructureChanged();
    moved.MarkMoved();
    if (moved.rectangle) moved.rectangle->ParentChanged();
}

void SceneObject::SetSceneOfTree(Scene* newScene) {
    // Relies on a tree being in one scene as a whole: if the top is already there, so is
    // everything below.
    if (scene == newScene) return;
    scene = newScene;
    for (auto& child : children) child->SetSceneOfTree(newScene);
}

SceneObject& SceneObject::AddChild(std::string childName) {
    auto child = std::unique_ptr<SceneObject>(new SceneObject(std::move(childName)));
    child->layer = layer;
    SceneObject& added = *child;
    Put(std::move(child), this, scene);
    return added;
}

// An object does not count as below itself, which is why SetParent() tests for that case
// separately.
bool SceneObject::IsBelow(const SceneObject& other) const {
    for (const SceneObject* object = parent; object; object = object->parent)
        if (object == &other) return true;
    return false;
}

void SceneObject::SetParent(SceneObject* newParent, Keep keep) {
    if (newParent == parent || !Siblings()) return;
    if (newParent == this || (newParent && newParent->IsBelow(*this)))
        throw std::invalid_argument("'" + name + "' cannot be put below itself");
    // The world pose has to be read while the old parent is still in place.
    const Vector3 position = Position(), scale = Scale();
    const Quaternion rotation = Rotation();
    Put(TakeOut(), newParent, newParent ? newParent->scene : scene);
    if (keep == Keep::World) {
        SetPosition(position);
        SetRotation(rotation);
        // Scale is divided per axis: a world scale of 6 under a parent scaled by 2 becomes a local
        // scale of 3.
        SetLocalScale(parent ? Base::DivideOrZero(scale, parent->Scale()) : scale);
    }
    // A destroyed object would have been removed together with its old parent.
    if (IsDestroyed() && scene) scene->scenes.doomedObjects.push_back(this);
    UpdateLiveness();
}

// Searches the list from the front, so the cost grows with the number of siblings. The top of a
// template gives 0.
std::size_t SceneObject::SiblingIndex() const {
    const auto* siblings = Siblings();
    if (!siblings) return 0;
    const auto isThis = [&](const std::unique_ptr<SceneObject>& sibling) { return sibling.get() == this; };
    return static_cast<std::size_t>(std::find_if(siblings->begin(), siblings->end(), isThis) - siblings->begin());
}

void SceneObject::SetSiblingIndex(std::size_t index) {
    auto* siblings = Siblings();
    if (!siblings) return;
    const auto from = siblings->begin() + static_cast<std::ptrdiff_t>(SiblingIndex());
    const auto to = siblings->begin() + static_cast<std::ptrdiff_t>(std::min(index, siblings->size() - 1));
    // Rotating shifts the objects in between by one and keeps their order. In A B C D, moving A to
    // index 2 gives B C A D; moving D to index 1 gives A D B C.
    if (from < to)
        std::rotate(from, from + 1, to + 1);
    else
        std::rotate(to, from, from + 1);
    StructureChanged();
}

SceneObject* SceneObject::FindChild(std::string_view path) const {
    const auto slash = path.find('/');
    const std::string_view first = path.substr(0, slash);
    for (auto& child : children)
        if (!child->IsDestroyed() && child->name == first)
            if (SceneObject* found = slash == path.npos ? child.get() : child->FindChild(path.substr(slash + 1)))
                return found;
    return nullptr;
}

SceneObject* SceneObject::FindDescendant(std::string_view descendant, bool ignoreCase) const {
    SceneObject* found = nullptr;
    const auto hasName = [&](const std::string& other) {
        // The sizes must match first, since strncasecmp() compares just that many characters and
        // would otherwise accept a longer name that begins alike. The view need not end with a
        // zero, so its length has to be given.
        return other.size() == descendant.size() &&
               (ignoreCase ? strncasecmp(other.data(), descendant.data(), other.size()) == 0 : other == descendant);
    };
    Walk(Inactive::Too, [&](SceneObject& object) {
        if (&object == this || !hasName(object.name)) return false;
        found = &object;
        return true;
    });
    return found;
}

// --- components

Component& SceneObject::Attach(const ComponentClass& componentClass) {
    Component* component = componentClass.make();
    components.emplace_back(component);
    // Both fields are set before Attached() runs, so that the hook can already use them.
    component->object = this;
    component->componentClass = &componentClass;
    StructureChanged();
    component->Attached();
    return *component;
}

Component& SceneObject::Add(const ComponentClass& componentClass) {
    // Runs before Attach(), so whatever it adds stands earlier in `components` than the new
    // component.
    if (componentClass.addNeeded) componentClass.addNeeded(*this);
    Component& component = Attach(componentClass);
    component.BecomeCreated();
    component.UpdateLiveness();
    return component;
}

// --- placement

void SceneObject::MarkMoved() {
    // If this matrix is outdated, those below are, too: computing a matrix updates all above it.
    if (worldMatrixIsOld) return;
    worldMatrixIsOld = true;
    for (auto& child : children) child->MarkMoved();
}

void SceneObject::SetLocalPosition(Vector3 value) {
    if (value == localPosition) return;
    localPosition = value;
    MarkMoved();
    if (rectangle) rectangle->PositionWasSet();
}

void SceneObject::SetLocalRotation(Quaternion value) {
    if (value == localRotation) return;
    localRotation = value;
    MarkMoved();
}

void SceneObject::SetLocalScale(Vector3 value) {
    if (value == localScale) return;
    localScale = value;
    MarkMoved();
}

const Matrix& SceneObject::WorldMatrix() const {
    if (worldMatrixIsOld) {
        const Matrix local = Matrix::Place(localPosition, localRotation, localScale);
        // The recursion brings all matrices above up to date before this one is marked as current.
        // The early return in MarkMoved() depends on that.
        worldMatrix = parent ? parent->WorldMatrix() * local : local;
        worldMatrixIsOld = false;
    }
    return worldMatrix;
}

Quaternion SceneObject::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }

// Multiplies the scales up to the root without regard to rotations in between. Below an unevenly
// scaled parent, a rotated object is therefore stretched differently by WorldMatrix() than this
// value suggests.
Vector3 SceneObject::Scale() const { return parent ? parent->Scale() * localScale : localScale; }

void SceneObject::SetPosition(Vector3 value) { SetLocalPosition(parent ? parent->WorldToLocal(value) : value); }

void SceneObject::SetRotation(Quaternion value) {
    // Solves "parent rotation * local rotation = value" for the local rotation, hence the inverse
    // on the left.
    SetLocalRotation(parent ? parent->Rotation().Inverse() * value : value);
}

Vector3 SceneObject::WorldToLocal(Vector3 point) const {
    // Undoes the placements from the root downwards, and within each object position, then
    // rotation, then scale. Without parent and rotation, a position of 10 and a scale of 2 turn 16
    // into 3. Working per object instead of inverting the matrix lets an axis scaled to 0 be
    // handled.
    if (parent) point = parent->WorldToLocal(point);
    return Base::DivideOrZero(localRotation.Inverse() * (point - localPosition), localScale);
}

// --- destruction

void SceneObject::MarkTreeDestroyed() {
    MarkDestroyed();
    for (auto& component : components) component->MarkDestroyed();
    for (auto& child : children) child->MarkTreeDestroyed();
}

void SceneObject::Destroy() {
    // A template is left alone, as there is no scene to remove it later; a second call has no
    // effect either.
    if (IsDestroyed() || !scene) return;
    StructureChanged();
    MarkTreeDestroyed();
    // One entry is enough for the whole tree, because the objects below are owned by this one.
    scene->scenes.doomedObjects.push_back(this);
}

void SceneObject::DestroyAfter(float seconds) {
    if (scene) scene->scenes.countdowns.push_back({this, scene->scenes.clock.Now() + seconds});
}

void SceneObject::DestroyNow() {
    if (!scene) return;
    StructureChanged();
    MarkTreeDestroyed();
    scene->scenes.Remove(*this);
}

void SceneObject::BeginNewLifeOfTree() {
    if (!scene || IsDestroyed()) return;
    // The objects are listed now because Walk() skips destroyed ones and would find nothing after
    // MarkTreeDestroyed(). Those already destroyed are left out and do not come back to life.
    std::vector<SceneObject*> objects;
    Walk(Inactive::Too, [&](SceneObject& object) {
        objects.push_back(&object);
        return false;
    });

    // References from one part of the tree to another are kept.
    struct Reference {
        const ReferenceType* type;
        void* field;
        Living* target;
    };
    std::vector<Reference> references;
    std::vector<Component*> allComponents;
    for (SceneObject* object : objects) {
        for (auto& component : object->components) {
            if (component->IsDestroyed()) continue;
            allComponents.push_back(component.get());
            Base::ForEachPart(Base::fieldType<Component>, component.get(),
                              [&](const Base::FieldType& type, void* field) {
                                  if (type.kind != Base::FieldKind::Reference) return;
                                  const auto& reference = static_cast<const ReferenceType&>(type);
                                  // Get() gives null for a destroyed target, so such a reference
                                  // stays empty. The target is kept as a plain pointer because a
                                  // Ref to something in the tree would be emptied below.
                                  if (Living* target = reference.Get(field))
                                      references.push_back({&reference, field, target});
                              });
        }
    }

    // Gives animated fields their original values. Otherwise the next life would take the animated values for the
    // original ones.
    for (Component* component : allComponents) {
        if (auto* animator = dynamic_cast<Animator*>(component); animator && animator->wasCreated) animator->Rebind();
        if (auto* skeleton = dynamic_cast<Skeleton*>(component)) skeleton->Reset();
    }

    // Marked before the components are removed, so that references to the tree already test empty
    // during that step.
    MarkTreeDestroyed();
    for (Component* component : allComponents) scene->scenes.Remove(*component);
    for (SceneObject* object : objects) object->BeginNewLife();
    for (Component* component : allComponents) {
        component->BeginNewLife();
        component->wasStarted = false;
    }
    // Must wait until everything in the tree has begun its new life: a reference set earlier would
    // share the old Life record and be emptied with it.
    for (auto& [type, field, target] : references) type->Set(field, target);
    UpdateLiveness();
}

} // namespace Engine
