#pragma once

#include "engine/drawing/Renderer.h"
#include "engine/drawing/Shape.h"

#include <vector>

namespace Engine {

class Sprite;

/// Grid of sprites. It begins at the object's position, and goes to the right and up.
class TileMap final : public Renderer {
public:
    struct Tile {
        std::shared_ptr<Sprite> sprite; // null: empty
        Base::Color color;
        /// Scale of the sprite around the middle of the tile.
        float scale = 1;
    };

    int Width() const { return width; }
    int Height() const { return height; }
    /// Keeps the tiles that are inside the new size.
    void Resize(int newWidth, int newHeight);
    void SetTileSize(Base::Vector2 value);

    /// Ignored outside the map.
    void Set(int x, int y, Tile tile);
    /// Returns null for an empty tile, and outside the map.
    const Tile* Get(int x, int y) const;
    void Clear();

    void Draw(Painter& painter) override;
    void Describe(Base::Fields& f) override;

protected:
    void CopiedFrom(const Component& original) override;

private:
    struct Part {
        std::shared_ptr<Texture> texture;
        Shape shape; // in the object's own space
    };

    bool Has(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
    std::size_t IndexOf(int x, int y) const { return std::size_t(y) * std::size_t(width) + std::size_t(x); }
    void Build();

    int width = 0, height = 0;
    Base::Vector2 tileSize{1, 1};
    std::vector<Tile> tiles;
    std::vector<Part> parts;
    bool isOld = false;
};

} // namespace Engine
