/*
 * Turns rectangles and sprites into vertices and triangles, which are appended to what the shape
 * already holds. AddSprite() and AddSliced() work out where a picture goes and which part of the
 * texture it shows, with the help of Sprite::TexturePoint(). They hand both to AddRect(), which
 * ends in AddQuad(). One shape can thus collect many pictures until Clear(), and Place()
 * transforms them afterwards.
 */
#include "engine/drawing/Shape.h"

#include "engine/drawing/Sprite.h"

#include <algorithm>

namespace Engine {

using Base::Color;
using Base::Rect;
using Base::Vector2;

void Shape::Clear() {
    vertices.clear();
    triangles.clear();
}

// The two triangles share the diagonal from corner 0 to corner 2. With 4 vertices present, the new
// indices are 4, 5, 6, 6, 7, 4. They have 16 bits, so callers must keep a shape within 65536
// vertices.
void Shape::AddQuad(const Vertex (&corners)[4]) {
    const auto first = static_cast<std::uint16_t>(vertices.size());
    vertices.insert(vertices.end(), std::begin(corners), std::end(corners));
    for (const int corner : {0, 1, 2, 2, 3, 0}) triangles.push_back(static_cast<std::uint16_t>(first + corner));
}

void Shape::AddRect(Rect rect, Rect uv, Color color) {
    const Vector2 a = rect.Min(), b = rect.Max(), s = uv.Min(), t = uv.Max();
    AddQuad({{{a.x, a.y}, {s.x, s.y}, color},
             {{a.x, b.y}, {s.x, t.y}, color},
             {{b.x, b.y}, {t.x, t.y}, color},
             {{b.x, a.y}, {t.x, s.y}, color}});
}

void Shape::AddSprite(const Sprite& sprite, Rect rect, Color color) {
    if (!sprite.texture || sprite.pixelSize.x <= 0 || sprite.pixelSize.y <= 0) return;
    const Vector2 scale{rect.width / sprite.pixelSize.x, rect.height / sprite.pixelSize.y};
    const Vector2 from = sprite.TexturePoint(sprite.trimmed);
    const Vector2 to = sprite.TexturePoint(sprite.trimmed + sprite.rectangle.Size());
    // If a picture 100 pixels wide goes on a rect 50 wide, the scale is 0.5. With trimmed.x at 10
    // and a rectangle 60 wide, the quad starts 5 after rect.x and is 30 wide.
    AddRect({rect.x + sprite.trimmed.x * scale.x, rect.y + sprite.trimmed.y * scale.y, sprite.rectangle.width * scale.x,
             sprite.rectangle.height * scale.y},
            {from.x, from.y, to.x - from.x, to.y - from.y}, color);
}

void Shape::AddSliced(const Sprite& sprite, Rect rect, float unitsPerPixel, Color color, bool withMiddle) {
    if (!sprite.IsSliced()) return AddSprite(sprite, rect, color);
    if (!sprite.texture) return;
    const auto& border = sprite.border;
    // Lines between the slices along one axis: their positions, and the pixels of the picture at them.
    struct Lines {
        float position[4], pixel[4];
    };
    const auto cut = [&](float start, float length, float low, float high, float pixels) {
        const float borders = (low + high) * unitsPerPixel;
        // Borders of 10 and 10 pixels at 1 unit per pixel need 20. In a length of 10 the scale
        // drops to 0.5, so both inner lines meet at 5 and no middle is left.
        const float scale = borders > length && borders > 0 ? unitsPerPixel * length / borders : unitsPerPixel;
        return Lines{{start, start + low * scale, start + length - high * scale, start + length},
                     {0, low, pixels - high, pixels}};
    };
    const Lines x = cut(rect.x, rect.width, border.left, border.right, sprite.pixelSize.x);
    const Lines y = cut(rect.y, rect.height, border.bottom, border.top, sprite.pixelSize.y);
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect part{x.position[column], y.position[row], x.position[column + 1] - x.position[column],
                            y.position[row + 1] - y.position[row]};
            if (part.width <= 0 || part.height <= 0 || (row == 1 && column == 1 && !withMiddle)) continue;
            const Vector2 from = sprite.TexturePoint({x.pixel[column], y.pixel[row]});
            const Vector2 to = sprite.TexturePoint({x.pixel[column + 1], y.pixel[row + 1]});
            AddRect(part, {from.x, from.y, to.x - from.x, to.y - from.y}, color);
        }
    }
}

void Shape::Place(const Base::Matrix& matrix, std::size_t firstVertex) {
    for (std::size_t i = firstVertex; i < vertices.size(); ++i)
        vertices[i].position = matrix.Point(vertices[i].position);
}

} // namespace Engine
