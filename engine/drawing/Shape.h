#pragma once

#include "engine/drawing/Painter.h"

namespace Engine {

class Sprite;

/// Vertices and triangles that are drawn together.
struct Shape {
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> triangles;

    void Clear();

    /// A rectangle that shows this part of a texture.
    void AddRect(Base::Rect rect, Base::Rect uv, Base::Color color);
    /// Four corners in the order bottom left, top left, top right, bottom right.
    void AddQuad(const Vertex (&corners)[4]);

    /// The sprite stretched over a rectangle, without the empty edges that its atlas has left out.
    void AddSprite(const Sprite& sprite, Base::Rect rect, Base::Color color);
    /// The sprite with its border as it is and its middle stretched. `unitsPerPixel` is the scale of the border, which
    /// shrinks where the rectangle is too small for it.
    void AddSliced(const Sprite& sprite, Base::Rect rect, float unitsPerPixel, Base::Color color,
                   bool withMiddle = true);

    /// Puts everything from this vertex on where the matrix says.
    void Place(const Base::Matrix& matrix, std::size_t firstVertex = 0);
};

} // namespace Engine
