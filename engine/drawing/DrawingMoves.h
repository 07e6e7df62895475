#pragma once

#include "engine/motion/Tween.h"

namespace Engine {

class SpriteRenderer;

/// Changes only the alpha.
Tween FadeTo(SpriteRenderer& sprite, float alpha, float seconds);

} // namespace Engine
