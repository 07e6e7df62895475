/*
 * Draws sprites and sprite masks. Both build a shape around the pivot in the object's own space,
 * move it into the world with the object's matrix, and give it to the painter. A mask wraps its
 * drawing in a function for Painter::AddSpriteMask().
 */
#include "engine/drawing/SpriteRenderer.h"

#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Shape.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteMask.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

using Base::Rect;
using Base::Vector2;

namespace {
// Puts the pivot at the origin: with a pivot of 0.5 and a size of 2, the rectangle goes from -1 to
// 1.
Rect PivotedRect(const Sprite& sprite, Vector2 size) {
    return {-sprite.pivot.x * size.x, -sprite.pivot.y * size.y, size.x, size.y};
}
} // namespace

void SpriteRenderer::Draw(Painter& painter) {
    if (color.a <= 0 || !sprite || !sprite->texture) return;
    Shape& shape = painter.NewShape();
    if (sliced)
        shape.AddSliced(*sprite, PivotedRect(*sprite, size), 1 / sprite->pixelsPerUnit, color);
    else
        shape.AddSprite(*sprite, PivotedRect(*sprite, sprite->Size()), color);
    // Must come before Place(), while the pivot is still at the origin, so that the sprite is
    // mirrored in place.
    if (flipX || flipY)
        for (Vertex& vertex : shape.vertices) {
            if (flipX) vertex.position.x = -vertex.position.x;
            if (flipY) vertex.position.y = -vertex.position.y;
        }
    shape.Place(Object().WorldMatrix());
    painter.SetSpriteMasks(masks);
    painter.Draw(shape.vertices, shape.triangles, sprite->texture.get(), *SharedMaterial(), OwnValuesOrNone());
}

void SpriteRenderer::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    FIELDS(f, sprite, color, flipX, flipY, sliced, size, masks);
}

void SpriteMask::Draw(Painter& painter) const {
    if (!sprite || !sprite->texture) return;
    Shape& shape = painter.NewShape();
    shape.AddSprite(*sprite, PivotedRect(*sprite, sprite->Size()), Base::Color::White);
    shape.Place(Object().WorldMatrix());
    // The function captures by reference, so it may only run while the shape and this mask exist.
    painter.AddSpriteMask(
        [&] {
            painter.Draw(shape.vertices, shape.triangles, sprite->texture.get(), *App().drawing.StandardMaterial());
        },
        alphaCutoff);
}

void SpriteMask::Describe(Base::Fields& f) {
    Sorted::Describe(f);
    FIELDS(f, sprite, alphaCutoff);
}

} // namespace Engine
