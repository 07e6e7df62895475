#pragma once

#include "engine/scene/SceneObject.h"

namespace Engine {

/// Calls the first action of this name that a component of the object describes. Returns false if there is none.
/// Exceptions of the action are logged.
bool CallAction(const SceneObject& object, std::string_view name, const Base::ActionArgument& argument = {});
bool HasAction(const SceneObject& object, std::string_view name);

} // namespace Engine
