/*
 * Builds the triangles of pictures: whole, sliced, cut off at one side, or filled like a clock.
 * Setters compare or store a value and mark the graphic for rebuilding, and Graphic::Draw() calls
 * Build() when it next needs parts. Build() first finds the rectangle to fill, then adds the
 * shape, and at last clips it to the fill amount; a partly filled round image leaves this path
 * early for BuildRound(). TextureImage shows part of a texture without a sprite.
 */
#include "engine/ui/Image.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/Texture.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Engine {

using Base::Rect;
using Base::Vector2;

namespace {

/// Crops a shape of four corners to an area.
void Clip(Shape& shape, const Rect& area) {
    if (shape.vertices.size() != 4) return;
    // Corners 0 and 2 are opposite ones. They are copied, since the loop overwrites the vertices
    // from which they come.
    const Vertex low = shape.vertices[0], high = shape.vertices[2];
    const Vector2 size = (high.position - low.position).XY(), uvSize = high.uv - low.uv;
    if (size.x <= 0 || size.y <= 0) return;
    for (Vertex& corner : shape.vertices) {
        const float x = std::clamp(corner.position.x, area.x, area.x + area.width);
        const float y = std::clamp(corner.position.y, area.y, area.y + area.height);
        corner.position = {x, y};
        // Moves the texture coordinates by the same share as the corner, so the picture is cut and
        // not squeezed. If x goes from 100 to 40 in a shape that spans 0 to 100, a u of 1 becomes
        // 0.4.
        corner.uv = {low.uv.x + uvSize.x * (x - low.position.x) / size.x,
                     low.uv.y + uvSize.y * (y - low.position.y) / size.y};
    }
}

} // namespace

void ReadPicturesAhead(const SceneObject& object) {
    GraphicsDevice* const device = App().drawing.Device();
    if (!device) return;
    const auto inactive = object.IsLive() ? Inactive::LeaveOut : Inactive::Too; // templates are never live
    for (const Image* image : object.GetAllBelow<Image>(inactive))
        if (const Sprite* sprite = image->GetSprite().get(); sprite && sprite->texture)
            device->ReadAhead(*sprite->texture);
}

void Image::SetSprite(std::shared_ptr<Sprite> value) {
    if (value == sprite) return;
    sprite = std::move(value);
    // Wish() depends on this sprite, so the layout has to hear of the change, too. For the sprite
    // of a state, which Wish() ignores, Redraw() is enough.
    FieldsChanged();
}

void Image::SetStateSprite(std::shared_ptr<Sprite> value) {
    if (value == stateSprite) return;
    stateSprite = std::move(value);
    Redraw();
}

void Image::SetKind(Kind value) {
    kind = value;
    FieldsChanged();
}

void Image::SetFillAmount(float value) {
    // Clamped before the comparison, so that 1.5 on a full image counts as no change.
    value = Base::Clamp01(value);
    if (value == fillAmount) return;
    fillAmount = value;
    Redraw();
}

void Image::SetFill(Kind filledOrRound, FillFrom from, bool isClockwise) {
    kind = filledOrRound;
    fillFrom = from;
    clockwise = isClockwise;
    Redraw();
}

void Image::SetKeepsAspect(bool value) {
    keepsAspect = value;
    Redraw();
}

SizeWish Image::Wish(Axis axis) const {
    if (!sprite) return {0, 0, -1};
    const auto& border = sprite->border;
    const float edges = axis == Axis::Horizontal ? border.left + border.right : border.bottom + border.top;
    // A sliced image asks only for room for its borders: with 10 on the left and 12 on the right,
    // its horizontal wish is 22. Other kinds ask for the full size of the sprite.
    return {0, kind == Kind::Sliced ? edges : Along(axis, sprite->pixelSize), -1};
}

void Image::Describe(Base::Fields& f) {
    Graphic::Describe(f);
    FIELDS(f, sprite, kind, fillFrom, clockwise, fillAmount, keepsAspect);
}

void Image::Build(std::vector<Part>& parts) const {
    const Sprite* shown = Shown();
    // Adds no part while the texture is missing. Graphic::Draw() calls Build() again as long as
    // there are none, so the image appears once the texture is there.
    if (shown && !shown->texture) return;
    Rect rect = Rectangle().OwnRect();
    if (shown && keepsAspect && shown->pixelSize.x > 0 && shown->pixelSize.y > 0) {
        const Vector2 spriteSize = shown->pixelSize;
        // The smaller scale lets the whole sprite fit, and the pivot shares out the space left
        // over. A sprite of 50 x 50 in a rectangle of 200 x 100 gets scale 2 and size 100 x 100;
        // with a pivot of 0.5 it moves 50 to the right.
        const float scale = std::min(rect.width / spriteSize.x, rect.height / spriteSize.y);
        const Vector2 size = spriteSize * scale, offset = (rect.Size() - size) * Rectangle().Pivot();
        rect = {rect.x + offset.x, rect.y + offset.y, size.x, size.y};
    }

    Part& part = parts.emplace_back();
    if (shown) part.texture = shown->texture;
    if (kind == Kind::Round && fillAmount < 1) return BuildRound(part.shape, shown, rect);
    if (!shown)
        part.shape.AddRect(rect, {0, 0, 1, 1}, color);
    else if (kind == Kind::Sliced)
        part.shape.AddSliced(*shown, rect, 1, color);
    else
        part.shape.AddSprite(*shown, rect, color);
    if (kind != Kind::Filled || fillAmount >= 1) return;

    Rect filled = rect;
    const bool alongX = fillFrom == FillFrom::Left || fillFrom == FillFrom::Right;
    if (alongX)
        filled.width *= fillAmount;
    else
        filled.height *= fillAmount;
    // The reduced area starts at the left and bottom, so only the other two sides need a shift. A
    // quarter of a width of 200 from the right is 50 wide and moves by 150.
    if (fillFrom == FillFrom::Right) filled.x += rect.width - filled.width;
    if (fillFrom == FillFrom::Top) filled.y += rect.height - filled.height;
    Clip(part.shape, filled);
}

void Image::BuildRound(Shape& shape, const Sprite* shown, Rect rect) const {
    // The part already exists but stays without triangles, so an empty image is not built anew in
    // each frame.
    if (fillAmount <= 0) return;
    // Angles are eighths of a full turn, clockwise from the top; the corners of the rectangle are at the odd ones.
    constexpr float Eighths = 8;
    float start = 0;
    switch (fillFrom) {
    case FillFrom::Top: start = 0; break;
    case FillFrom::Right: start = 2; break;
    case FillFrom::Bottom: start = 4; break;
    case FillFrom::Left: start = 6; break;
    }
    const auto add = [&](Vector2 fromMiddle) { // -0.5 to 0.5
        const Vector2 point = fromMiddle + Vector2(0.5f, 0.5f);
        Vertex vertex{{rect.x + point.x * rect.width, rect.y + point.y * rect.height}, point, color};
        if (shown) {
            const Vector2 low = shown->trimmed, high = low + shown->rectangle.Size();
            const Vector2 pixel = point * shown->pixelSize;
            // Keeps the point within the trimmed area of the sprite and moves the vertex along
            // with it. If that area begins at pixel 10 of 100 and the rectangle is 200 wide, a
            // point at the left edge moves 20 inwards.
            const Vector2 clamped{std::clamp(pixel.x, low.x, high.x), std::clamp(pixel.y, low.y, high.y)};
            vertex.uv = shown->TexturePoint(clamped);
            vertex.position += Vector2((clamped.x - pixel.x) * rect.width / shown->pixelSize.x,
                                       (clamped.y - pixel.y) * rect.height / shown->pixelSize.y);
        }
        shape.vertices.push_back(vertex);
    };
    const auto addEdge = [&](float eighths) {
        const float angle = (clockwise ? start + eighths : start - eighths) * 2 * Base::Pi / Eighths;
        const Vector2 direction{std::sin(angle), std::cos(angle)};
        // Dividing by twice the larger component puts the point on the edge of the square from
        // -0.5 to 0.5. One eighth clockwise from the top gives equal components, and so the corner
        // (0.5, 0.5).
        add(direction / (2 * std::max(std::abs(direction.x), std::abs(direction.y))));
    };
    // The middle must be vertex 0, as all triangles start from it.
    add({});
    addEdge(0);
    const float end = fillAmount * Eighths;
    // Each corner that the sweep passes needs a vertex, or a triangle would cut it off. For a fill
    // amount of 0.5 `end` is 4, which gives edge points at 0, 1, 3 and 4. A corner exactly at
    // `end` is left to the last addEdge().
    for (float corner = 1; corner < end; corner += 2) addEdge(corner);
    addEdge(end);
    // Joins neighbouring edge points with the middle: (0, 1, 2), (0, 2, 3) and so on.
    for (std::uint16_t i = 2; i < shape.vertices.size(); ++i)
        shape.triangles.insert(shape.triangles.end(), {0, static_cast<std::uint16_t>(i - 1), i});
}

// --- TextureImage

void TextureImage::SetTexture(std::shared_ptr<Texture> value) {
    texture = std::move(value);
    Redraw();
}

void TextureImage::Describe(Base::Fields& f) {
    Graphic::Describe(f);
    FIELDS(f, area);
}

// Describe() does not name the texture, so it is taken over here. Both images then share it.
void TextureImage::CopiedFrom(const Component& original) {
    Graphic::CopiedFrom(original);
    texture = static_cast<const TextureImage&>(original).texture;
}

// Adds a part even if the texture is null, unlike Image::Build().
void TextureImage::Build(std::vector<Part>& parts) const {
    Part& part = parts.emplace_back();
    part.texture = texture;
    part.shape.AddRect(Rectangle().OwnRect(), area, color);
}

} // namespace Engine
