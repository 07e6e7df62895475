#pragma once

#include <string>

namespace Engine {
class SceneObject;
}

namespace Dodi {

/// Shows an effect over an object: a copy of the template, which goes by itself.
void PlayEffect(const std::string& effect, Engine::SceneObject& where);

/// Something has arrived there: the place is glad of it, and it is heard.
void ShowArrival(Engine::SceneObject& where);

} // namespace Dodi
