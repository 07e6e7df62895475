#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

/// Where a copy comes to stand, when not where its original stands.
struct Pose {
    Base::Vector3 position;
    Base::Quaternion rotation;
};

/// Copies a template or a live object with everything below it: the described fields are copied, all other state is
/// fresh, references inside the tree point into the copy and the others stay shared. "(Clone)" is appended to the name.
/// The copy stands under the parent with the original's local values, or at the top of the active scene.
SceneObject& Copy(const SceneObject& original, SceneObject* parent = nullptr);

/// At a place in the world.
SceneObject& CopyTo(const Pose& pose, const SceneObject& original, SceneObject* parent = nullptr);

/// A copy that belongs to no scene yet.
std::unique_ptr<SceneObject> CopyTemplate(const SceneObject& original);

/// Copies the whole object and answers the copy's counterpart of this component.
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
