#pragma once

#include "engine/scene/Component.h"

namespace Engine {

/// Marks a canvas that lies over the game and is no part of it: lessons don't count touches there.
class CanvasRaycastIgnore final : public Component {};

} // namespace Engine
