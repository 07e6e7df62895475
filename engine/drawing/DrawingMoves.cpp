/*
 * Fades a sprite by giving Animate() one function that reads its alpha and one that writes nothing
 * else.
 */
#include "engine/drawing/DrawingMoves.h"

#include "engine/drawing/SpriteRenderer.h"

namespace Engine {

Tween FadeTo(SpriteRenderer& sprite, float alpha, float seconds) {
    const auto read = [](const SpriteRenderer& faded) { return faded.color.a; };
    const auto write = [](SpriteRenderer& faded, float value) { faded.color.a = value; };
    return Animate(sprite, read, write, alpha, seconds);
}

} // namespace Engine
