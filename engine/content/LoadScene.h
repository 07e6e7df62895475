#pragma once

#include "base/Function.h"

#include <string>

namespace Engine {

class Scene;

/// Makes a scene beside those that are there, from the template "Scenes/<name>": what stands directly below the
/// template's root becomes the roots of the scene. The answer comes in a later frame; none when there is no such
/// template.
void LoadScene(const std::string& name, std::function<void(Scene*)> done = {});

} // namespace Engine
