/*
 * Draws a grid of sprites from prepared shapes. Changes to the tiles or their size only set
 * `isOld`, and the next Draw() then calls Build(), which gathers the tiles into parts with one
 * texture each. The parts stay in the object's own space, so moving the object needs no new
 * Build(). Changes within a shared Sprite do not set `isOld`.
 */
#include "engine/drawing/TileMap.h"

#include "engine/drawing/Sprite.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <span>

namespace Engine {

namespace {

/// Leaves out the outermost pixels of the sprite that was added last. Where it is drawn smaller, its neighbours in the
/// atlas would be visible at its edges.
void Trim(Shape& shape, Base::Vector2 pixels) {
    // With 2 pixels or fewer, nothing would be left between the edges. At 64 pixels the factor is
    // 1 - 2 / 64, which takes one pixel off each side.
    if (shape.vertices.size() < 4 || pixels.x <= 2 || pixels.y <= 2) return;
    const std::span corners = std::span(shape.vertices).last(4);
    const Base::Vector2 middle = (corners[0].uv + corners[2].uv) / 2;
    for (Vertex& corner : corners)
        corner.uv = middle + (corner.uv - middle) * Base::Vector2(1 - 2 / pixels.x, 1 - 2 / pixels.y);
}

} // namespace

void TileMap::Resize(int newWidth, int newHeight) {
    newWidth = std::max(newWidth, 0);
    newHeight = std::max(newHeight, 0);
    std::vector<Tile> newTiles(std::size_t(newWidth) * std::size_t(newHeight));
    for (int y = 0; y < std::min(height, newHeight); ++y)
        for (int x = 0; x < std::min(width, newWidth); ++x)
            newTiles[std::size_t(y) * std::size_t(newWidth) + std::size_t(x)] = std::move(tiles[IndexOf(x, y)]);
    tiles = std::move(newTiles);
    // Only now, because IndexOf() needs the old width while the tiles are moved.
    width = newWidth;
    height = newHeight;
    isOld = true;
}

void TileMap::SetTileSize(Base::Vector2 value) {
    tileSize = value;
    isOld = true;
}

void TileMap::Set(int x, int y, Tile tile) {
    if (!Has(x, y)) return;
    tiles[IndexOf(x, y)] = std::move(tile);
    isOld = true;
}

// The result points into `tiles`, so it must not be kept beyond the next Resize().
const TileMap::Tile* TileMap::Get(int x, int y) const {
    const Tile* tile = Has(x, y) ? &tiles[IndexOf(x, y)] : nullptr;
    return tile && tile->sprite ? tile : nullptr;
}

void TileMap::Clear() {
    std::ranges::fill(tiles, Tile());
    isOld = true;
}

void TileMap::Build() {
    constexpr std::size_t maxVertices = 60000; // 16-bit indices reach no further
    isOld = false;
    parts.clear();
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const Tile& tile = tiles[IndexOf(x, y)];
            if (!tile.sprite || !tile.sprite->texture) continue;
            // Only neighbours in the order of drawing share a part: the textures A, A, B, A give
            // three parts. The size is checked before a sprite adds its 4 vertices, so a part ends
            // at 60004 at most, within reach of the indices.
            if (parts.empty() || parts.back().texture != tile.sprite->texture ||
                parts.back().shape.vertices.size() > maxVertices)
                parts.push_back({tile.sprite->texture, {}});
            const Base::Vector2 size = tile.sprite->Size() * tile.scale;
            // Puts the pivot on the middle of the tile. For x = 2, a tile size of 1, a pivot of
            // 0.5 and a sprite 0.8 wide, the corner is at 2.5 - 0.4 = 2.1.
            const Base::Vector2 corner =
                tileSize * Base::Vector2(float(x) + 0.5f, float(y) + 0.5f) - tile.sprite->pivot * size;
            parts.back().shape.AddSprite(*tile.sprite, {corner.x, corner.y, size.x, size.y}, tile.color);
            Trim(parts.back().shape, tile.sprite->rectangle.Size());
        }
    }
}

void TileMap::Draw(Painter& painter) {
    if (isOld) Build();
    for (const Part& part : parts) {
        // Place() changes the vertices, so it works on a copy; otherwise the matrix would be
        // applied again in each frame.
        Shape placed = part.shape;
        placed.Place(Object().WorldMatrix());
        painter.Draw(placed.vertices, placed.triangles, part.texture.get(), *SharedMaterial(), OwnValuesOrNone());
    }
}

void TileMap::Describe(Base::Fields& f) {
    Renderer::Describe(f);
    FIELDS(f, tileSize);
}

void TileMap::CopiedFrom(const Component& original) {
    Renderer::CopiedFrom(original);
    auto& other = static_cast<const TileMap&>(original);
    width = other.width;
    height = other.height;
    tiles = other.tiles;
    // The parts are not copied, but built from the tiles at the next Draw().
    isOld = true;
}

} // namespace Engine
