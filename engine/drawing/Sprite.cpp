/*
 * Makes sprites of whole textures, and maps points of a picture to its texture.
 */
#include "engine/drawing/Sprite.h"

#include "engine/drawing/Texture.h"

namespace Engine {

Sprite::Sprite(std::shared_ptr<Texture> newTexture, float pixelsPerUnit)
    : texture(std::move(newTexture)), pixelsPerUnit(pixelsPerUnit) {
    if (!texture) return;
    name = texture->name;
    pixelSize = texture->Size();
    rectangle = {0, 0, pixelSize.x, pixelSize.y};
}

Base::Vector2 Sprite::TexturePoint(Base::Vector2 pixel) const {
    if (!texture) return {};
    // With trimmed.x at 10 and rectangle.x at 200, pixel 10 of the picture is pixel 200 of the
    // texture.
    const Base::Vector2 point = rectangle.Min() + pixel - trimmed;
    return {point.x / float(texture->width), point.y / float(texture->height)};
}

} // namespace Engine
