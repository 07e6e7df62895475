#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

/// Returns the first T on or below the object, active or not; with a name, on or below the first descendant of that
/// name. Throws if there is none, so that an incomplete template does not crash the game.
template <class T>
T& PartOf(const SceneObject& object) {
    return *Ref<T>(object.GetBelow<T>(Inactive::Too));
}
template <class T>
T& PartOf(const SceneObject& object, std::string_view name) {
    return PartOf<T>(*Ref<SceneObject>(object.FindDescendant(name)));
}

} // namespace Engine
