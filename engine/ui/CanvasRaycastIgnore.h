#pragma once

#include "engine/scene/Component.h"

namespace Engine {

/// Marks a canvas that lies over the game without being a part of it, such as a tool of the developers. Tutorials
/// ignore touches on it.
class CanvasRaycastIgnore final : public Component {};

} // namespace Engine
