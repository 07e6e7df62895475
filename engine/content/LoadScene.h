#pragma once

#include "base/Function.h"

#include <string>

namespace Engine {

class Scene;

/// Adds a scene to those that exist, from the template "Scenes/<name>": the children of the template's root become the
/// roots of the scene. `done` is called in a later frame, with null if there is no such template.
void LoadScene(const std::string& name, std::function<void(Scene*)> done = {});

} // namespace Engine
