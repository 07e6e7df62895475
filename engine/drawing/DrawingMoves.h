#pragma once

#include "base/Math.h"
#include "engine/drawing/ShaderValues.h"
#include "engine/motion/Tween.h"

namespace Engine {

class Material;
class SpriteRenderer;

/// The alpha alone.
Tween FadeTo(SpriteRenderer& sprite, float alpha, float seconds);
/// The colour without its alpha.
Tween TintTo(SpriteRenderer& sprite, Base::Color color, float seconds);
/// The material stays for as long as the tween runs.
Tween ValueTo(std::shared_ptr<Material> material, ShaderName name, float value, float seconds);

} // namespace Engine
