#pragma once

#include "engine/scene/Component.h"

namespace Engine {

/// Marks a canvas that lies over the game without being a part of it, such as a tool of the developers. Code that waits
/// for a touch on the game, such as a tutorial, ignores touches on it.
class CanvasRaycastIgnore final : public Component {};

} // namespace Engine
