#pragma once

#include "engine/scene/Hooks.h"
#include "engine/scene/SceneObject.h"
#include "engine/time/Routine.h"

#include <string_view>

namespace Engine {

class Clock;
class Scenes;
struct Pose;

/// A set of object trees that come and go together.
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

/// All scenes that are loaded, and what happens to their objects.
class Scenes {
public:
    explicit Scenes(Clock& clock);
    ~Scenes();

    Hooks hooks;
    Routines routines;

    /// A new empty scene; the first one becomes the active one.
    Scene& Create(std::string name);
    Scene* Find(std::string_view name) const;
    Scene& Active() const { return *active; }
    void SetActive(Scene& scene) { active = &scene; }
    /// Destroys all its objects; the scene itself goes at the end of the frame.
    void Unload(Scene& scene);
    const std::vector<std::unique_ptr<Scene>>& All() const { return scenes; }

    /// A new object in the active scene, active, at the origin.
    SceneObject& Add(std::string name);
    /// An object outside every scene.
    static std::unique_ptr<SceneObject> MakeTemplate(std::string name);
    /// Puts a tree that was built outside into the active scene or under a parent, and brings it to life.
    SceneObject& Place(std::unique_ptr<SceneObject> object, SceneObject* parent = nullptr, const Pose* pose = nullptr);
    /// Fills a scene with what stands directly below the root of such a tree.
    void Fill(Scene& scene, std::unique_ptr<SceneObject> whole);

    /// Lets a root object survive the end of its scene.
    void MakeSurvive(SceneObject& object);

    /// The first live object with this name, and the first T, anywhere in the loaded scenes.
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

    /// The last act of a frame: the hooks of all that was destroyed run, then its memory goes.
    void RemoveDestroyed();

    /// Grows when objects or components come, go, are switched on or off, or change their place in the tree: for
    /// those who keep lists of what there is.
    std::uint64_t Version() const { return version; }

    /// Whether everything is being torn down, for a Destroyed() hook that wants to know.
    bool IsEnding() const { return ending; }

private:
    friend class Component;
    friend class SceneObject;

    void Remove(SceneObject& object);
    void Remove(Component& component);

    struct Countdown {
        Ref<SceneObject> object;
        double at;
    };

    Clock& clock;
    std::vector<std::unique_ptr<Scene>> scenes; // the first one holds the survivors
    Scene* active = nullptr;
    std::uint64_t version = 1;
    std::vector<Countdown> countdowns;
    std::vector<SceneObject*> doomedObjects;
    std::vector<Component*> doomedComponents;
    std::vector<Scene*> doomedScenes;
    // Removed, but somebody up the call stack may still be inside them.
    std::vector<std::unique_ptr<SceneObject>> removedObjects;
    std::vector<std::unique_ptr<Component>> removedComponents;
    bool ending = false;
};

} // namespace Engine
