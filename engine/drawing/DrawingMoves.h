#pragma once

#include "engine/motion/Tween.h"

namespace Engine {

class SpriteRenderer;

/// The alpha alone.
Tween FadeTo(SpriteRenderer& sprite, float alpha, float seconds);

} // namespace Engine
