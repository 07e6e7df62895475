#pragma once

#include "engine/scene/Hooks.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

#include <string_view>

namespace Engine {

class Clock;
class Scenes;
struct Pose;

/// Object trees that are loaded and unloaded together.
class Scene {
public:
    Scene(Scenes& scenes, std::string name) : scenes(scenes), name(std::move(name)) {}

    Scenes& scenes;
    const std::string name;

    const std::vector<std::unique_ptr<SceneObject>>& Roots() const { return roots; }

private:
    friend class SceneObject;
    friend class Scenes;
    std::vector<std::unique_ptr<SceneObject>> roots;
};

/// All loaded scenes. Creates, finds and removes their objects.
class Scenes {
public:
    explicit Scenes(Clock& clock);
    ~Scenes();

    Hooks hooks;
    Routines routines;

    /// Creates an empty scene; the first one becomes the active one.
    Scene& Create(std::string name);
    Scene* Find(std::string_view name) const;
    Scene& Active() const { return *active; }
    void SetActive(Scene& scene) { active = &scene; }
    /// Destroys all objects of the scene. The scene itself is removed at the end of the frame.
    void Unload(Scene& scene);
    const std::vector<std::unique_ptr<Scene>>& All() const { return scenes; }

    /// Creates an object at the origin of the active scene.
    SceneObject& Add(std::string name);
    /// Creates an object outside all scenes.
    static std::unique_ptr<SceneObject> MakeTemplate(std::string name);
    /// Puts a tree that was built outside all scenes into the active scene or under a parent, and calls its hooks.
    SceneObject& Place(std::unique_ptr<SceneObject> object, SceneObject* parent = nullptr, const Pose* pose = nullptr);
    /// Moves the children of `tree`, which was built outside all scenes, to the top of a scene, and calls their hooks.
    /// The root of `tree` is destroyed.
    void Fill(Scene& scene, std::unique_ptr<SceneObject> tree);

    /// Lets a root object survive the end of its scene.
    void MakeSurvive(SceneObject& object);

    /// FindObject() and Find() return the first live object of this name, or the first T, in all loaded scenes, or
    /// null.
    SceneObject* FindObject(std::string_view name) const;
    template <class T>
    T* Find(Inactive inactive = Inactive::LeaveOut) const {
        for (auto& scene : scenes)
            for (auto& root : scene->Roots())
                if (T* found = root->GetBelow<T>(inactive)) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> FindAll(Inactive inactive = Inactive::LeaveOut) const {
        std::vector<T*> all;
        for (auto& scene : scenes)
            for (auto& root : scene->Roots())
                for (T* found : root->GetAllBelow<T>(inactive)) all.push_back(found);
        return all;
    }

    /// Called at the end of each frame: runs the last hooks of all that was destroyed, and frees the memory.
    void RemoveDestroyed();

    /// Grows when objects or components are added, removed, enabled, disabled, or moved in the tree. Code that
    /// caches a list of them compares this number.
    std::uint64_t Version() const { return version; }

    /// True while the application ends and all scenes are removed.
    bool IsEnding() const { return ending; }

private:
    friend class Component;
    friend class SceneObject;

    void Remove(SceneObject& object);
    void Remove(Component& component);

    struct Countdown {
        Ref<SceneObject> object;
        double endTime;
    };

    Clock& clock;
    std::vector<std::unique_ptr<Scene>> scenes; // the first one holds the objects of MakeSurvive()
    Scene* active = nullptr;
    std::uint64_t version = 1;
    std::vector<Countdown> countdowns;
    std::vector<SceneObject*> doomedObjects;
    std::vector<Component*> doomedComponents;
    std::vector<Scene*> doomedScenes;
    // Freed at the end of the frame, since their functions may still be on the call stack.
    std::vector<std::unique_ptr<SceneObject>> removedObjects;
    std::vector<std::unique_ptr<Component>> removedComponents;
    bool ending = false;
};

} // namespace Engine
