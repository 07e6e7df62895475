#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

/// The first T on or below the object, or on or below the part of it that has this name. A template may lack it; then
/// this throws, and the game goes on.
template <class T>
T& PartOf(const SceneObject& object) {
    return *Ref<T>(object.GetBelow<T>(Inactive::Too));
}
template <class T>
T& PartOf(const SceneObject& object, std::string_view name) {
    return PartOf<T>(*Ref<SceneObject>(object.FindDescendant(name)));
}

} // namespace Engine
