#pragma once

#include "base/Math.h"
#include "engine/motion/Tween.h"

namespace Engine {

class SpriteRenderer;

/// The alpha alone.
Tween FadeTo(SpriteRenderer& sprite, float alpha, float seconds);
/// The colour without its alpha.
Tween TintTo(SpriteRenderer& sprite, Base::Color color, float seconds);

} // namespace Engine
