#include "engine/drawing/DrawingMoves.h"

#include "engine/drawing/SpriteRenderer.h"

namespace Engine {

Tween FadeTo(SpriteRenderer& sprite, float alpha, float seconds) {
    const auto read = [](const SpriteRenderer& faded) { return faded.color.a; };
    const auto write = [](SpriteRenderer& faded, float value) { faded.color.a = value; };
    return Animate(sprite, read, write, alpha, seconds);
}

Tween TintTo(SpriteRenderer& sprite, Base::Color color, float seconds) {
    const auto read = [](const SpriteRenderer& tinted) { return tinted.color; };
    const auto write = [](SpriteRenderer& tinted, Base::Color value) {
        tinted.color = value.WithAlpha(tinted.color.a);
    };
    return Animate(sprite, read, write, color, seconds);
}

} // namespace Engine
