/*
 * Holds the loaded scenes and takes objects from placement to release. Place() and Fill() put
 * finished trees into a scene and then update their liveness, which runs hooks. Unload() destroys
 * the roots of a scene and marks it as doomed. RemoveDestroyed() works through the doomed lists,
 * runs the last hooks, and collects what it takes out in the removed lists, which it empties at
 * its end.
 */
#include "engine/scene/Scenes.h"

#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"

#include <algorithm>

namespace Engine {

Scenes::Scenes(Clock& clock) : routines(clock), clock(clock) {
    // This scene stays at the front for good, since Unload() never dooms it. So `scenes` is never
    // empty and `active` is never null.
    scenes.push_back(std::make_unique<Scene>(*this, "Survivors"));
    active = scenes.front().get();
}

Scenes::~Scenes() {
    ending = true;
    for (auto& scene : scenes) Unload(*scene);
    while (!doomedObjects.empty() || !doomedComponents.empty()) RemoveDestroyed();
}

Scene& Scenes::Create(std::string name) {
    Scene& scene = *scenes.emplace_back(std::make_unique<Scene>(*this, std::move(name)));
    if (active == scenes.front().get()) active = &scene;
    return scene;
}

// Of several scenes with the same name the oldest is returned, even if it is doomed but not yet
// removed.
Scene* Scenes::Find(std::string_view name) const {
    for (auto& scene : scenes)
        if (scene->name == name) return scene.get();
    return nullptr;
}

void Scenes::Unload(Scene& scene) {
    if (std::ranges::find(doomedScenes, &scene) != doomedScenes.end()) return; // already unloaded
    for (auto& root : scene.roots) root->Destroy();
    if (&scene == scenes.front().get()) return;
    doomedScenes.push_back(&scene);
    if (active != &scene) return;
    // The search runs from the back: with Survivors, A, B and C, unloading the active C makes B
    // active, or A if B is doomed too.
    const auto stays = [&](const std::unique_ptr<Scene>& other) {
        return std::find(doomedScenes.begin(), doomedScenes.end(), other.get()) == doomedScenes.end();
    };
    // If no other scene is left, this finds the one that holds the objects of MakeSurvive(). It is never removed.
    active = std::find_if(scenes.rbegin(), scenes.rend(), stays)->get();
}

std::unique_ptr<SceneObject> Scenes::MakeTemplate(std::string name) {
    return std::unique_ptr<SceneObject>(new SceneObject(std::move(name)));
}

SceneObject& Scenes::Add(std::string name) { return Place(MakeTemplate(std::move(name))); }

SceneObject& Scenes::Place(std::unique_ptr<SceneObject> object, SceneObject* parent, const Pose* pose) {
    SceneObject& placed = *object;
    SceneObject::Put(std::move(object), parent, parent ? parent->scene : active);
    // The pose is set before UpdateLiveness(), so that the hooks already see the final position.
    if (pose) {
        placed.SetPosition(pose->position);
        placed.SetRotation(pose->rotation);
    }
    placed.UpdateLiveness();
    return placed;
}

void Scenes::Fill(Scene& scene, std::unique_ptr<SceneObject> tree) {
    std::vector<SceneObject*> placed;
    for (auto& child : std::exchange(tree->children, {})) {
        placed.push_back(child.get());
        SceneObject::Put(std::move(child), nullptr, &scene);
    }
    // All objects are in place before the first hook runs.
    for (SceneObject* object : placed) object->UpdateLiveness();
}

void Scenes::MakeSurvive(SceneObject& object) {
    if (object.parent || !object.scene || object.scene == scenes.front().get()) return;
    SceneObject::Put(object.TakeOut(), nullptr, scenes.front().get());
}

SceneObject* Scenes::FindObject(std::string_view name) const {
    SceneObject* found = nullptr;
    const auto hasName = [&](SceneObject& object) {
        if (object.Name() == name) found = &object;
        return found != nullptr;
    };
    for (auto& scene : scenes)
        for (auto& root : scene->roots)
            if (root->Walk(Inactive::LeaveOut, hasName)) return found;
    return nullptr;
}

// This can run twice for one component, if both it and its object are doomed. Clearing wasCreated
// keeps Destroyed from being called again.
void Scenes::Remove(Component& component) {
    component.UpdateLiveness();
    if (component.wasCreated) component.Call(&Component::Destroyed, "Destroyed");
    component.wasCreated = false;
    if (component.hasRoutines) component.StopRoutines();
    component.connections.Clear();
}

void Scenes::Remove(SceneObject& object) {
    if (!object.Siblings()) return; // it has been removed by DestroyNow()
    // Collected beforehand, because hooks may change the tree. The liveness of the whole tree is
    // updated before the first Destroyed hook runs.
    std::vector<Component*> components;
    const auto collect = [&](auto& self, SceneObject& descendant) -> void {
        for (auto& component : descendant.components) components.push_back(component.get());
        for (auto& child : descendant.children) self(self, *child);
    };
    collect(collect, object);
    for (Component* component : components) component->UpdateLiveness();
    for (Component* component : components) Remove(*component);
    // Ownership moves to removedObjects, so `object` is still valid in the next line.
    removedObjects.push_back(object.TakeOut());
    object.SetSceneOfTree(nullptr);
}

void Scenes::RemoveDestroyed() {
    for (std::size_t i = 0; i < countdowns.size(); ++i)
        if (countdowns[i].object && countdowns[i].endTime <= clock.Now()) countdowns[i].object->Destroy();
    std::erase_if(countdowns, [](const Countdown& countdown) { return !countdown.object; });

    // The exchange empties the member first, so whatever a hook dooms meanwhile goes into the new
    // list and is not lost.
    for (SceneObject* object : std::exchange(doomedObjects, {})) Remove(*object);
    for (Component* component : std::exchange(doomedComponents, {})) {
        Remove(*component);
        auto& siblings = component->object->components;
        const auto entry =
            std::find_if(siblings.begin(), siblings.end(), [&](auto& c) { return c.get() == component; });
        if (entry == siblings.end()) continue;
        if (component->object->rectangle == component) component->object->rectangle = nullptr;
        removedComponents.push_back(std::move(*entry));
        siblings.erase(entry);
        ++version;
    }
    for (Scene* scene : std::exchange(doomedScenes, {})) {
        while (!scene->roots.empty()) scene->roots.front()->DestroyNow(); // added after Unload()
        std::erase_if(scenes, [&](auto& other) { return other.get() == scene; });
    }

    // A hook may have destroyed something that has been removed since.
    std::erase_if(doomedObjects, [](const SceneObject* object) { return !object->GetScene(); });
    // Remove() has set the scene of a removed tree to null. Entries for it must go before the
    // memory is freed below, or the next call would follow dangling pointers.
    std::erase_if(doomedComponents, [](const Component* component) { return !component->Object().GetScene(); });
    // Components are freed first, while the objects they point to still exist.
    std::exchange(removedComponents, {});
    std::exchange(removedObjects, {});
}

} // namespace Engine
