#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

/// Position and rotation in the world.
struct Pose {
    Base::Vector3 position;
    Base::Quaternion rotation;
};

/// Copies a template or a live object with everything below it, and puts the copy below `parent`, or at the top of the
/// active scene. Described fields are copied; all other state of a component is fresh, unless its CopiedFrom() copies
/// it. References inside the tree point into the copy, others to the same target as before. The copy keeps the
/// original's local position, rotation and scale, and "(Clone)" is appended to its name.
SceneObject& Copy(const SceneObject& original, SceneObject* parent = nullptr);

/// Like Copy(), but the copy gets this position and rotation in the world.
SceneObject& CopyTo(const Pose& pose, const SceneObject& original, SceneObject* parent = nullptr);

/// Returns a copy that belongs to no scene yet; see Scenes::Place().
std::unique_ptr<SceneObject> CopyTemplate(const SceneObject& original);

/// Copies the object of a component, and returns the same component of the copy.
Component& CopyOf(const Component& original, SceneObject* parent = nullptr, const Pose* pose = nullptr);

template <class T>
    requires std::is_base_of_v<Component, T>
T& Copy(const T& original, SceneObject* parent = nullptr) {
    return static_cast<T&>(CopyOf(original, parent));
}

template <class T>
    requires std::is_base_of_v<Component, T>
T& CopyTo(const Pose& pose, const T& original, SceneObject* parent = nullptr) {
    return static_cast<T&>(CopyOf(original, parent, &pose));
}

} // namespace Engine
