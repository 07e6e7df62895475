#pragma once

#include "engine/drawing/Painter.h"

namespace Engine {

class Sprite;

/// Vertices and triangles that are drawn together.
struct Shape {
    std::vector<Vertex> vertices;
    std::vector<std::uint16_t> triangles;

    void Clear();

    /// Adds a rectangle that shows this part of a texture.
    void AddRect(Base::Rect rect, Base::Rect uv, Base::Color color);
    /// Adds four corners in the order bottom left, top left, top right, bottom right.
    void AddQuad(const Vertex (&corners)[4]);

    /// Adds a sprite, stretched over a rectangle. The empty edges that its atlas has left out stay empty.
    void AddSprite(const Sprite& sprite, Base::Rect rect, Base::Color color);
    /// Adds a sprite whose middle is stretched, while its border keeps its size. `unitsPerPixel` is the scale of the
    /// border, which gets smaller if the rectangle is too small for it.
    void AddSliced(const Sprite& sprite, Base::Rect rect, float unitsPerPixel, Base::Color color,
                   bool withMiddle = true);

    /// Applies the matrix to all vertices from `firstVertex` on.
    void Place(const Base::Matrix& matrix, std::size_t firstVertex = 0);
};

} // namespace Engine
